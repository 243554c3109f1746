import { findDevice } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import { refuseEntry } from '@/app/input/refused-entry';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import {
  deviceOffline,
  gatewayOfflineOrUnsynced,
  ownerNotFollowed,
  phoneOffline,
  refused,
  refuseIf,
} from '@/app/link/guards';
import { errorCode } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { closePanel, goBack, openPanel } from '@/app/screen/panels';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import { roundVolume } from '@/app/values/rounding';
import { isWatering } from '@/devices/live/live-run';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { faultyPart } from '@/plans/rules/durations';
import { volumeFault } from '@/plans/rules/volumes';
import { ruleFields } from '@/protocol/alarm-fields';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { LAST_MINUTE_OF_DAY, tsdP, tsdS } from '@/protocol/limits';
import type { AdvFlowSettings, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { isRuleInForce, scenarios, type FlowRule, type RuleAmount, type RuleFlag } from './flow-rules';

/** What stands on the page; an empty field holds `null`. */
type Draft = Partial<Record<RuleAmount, number | null> & Record<RuleFlag, boolean>>;

export const advancedFlowDraft = mainState((): Draft => ({}));

/** Whether the page shows its whole explanation, or only the beginning. */
export const advancedFlowPage = mainState(() => ({ isExplained: false }));

export function openAdvancedFlow(device: EndDeviceRecord): void {
  change(advancedFlowDraft, settingsIn(device));
  openPanel('advancedFlow');
}

/** Checks and sends the page; without a change it is just left. */
export function saveAdvancedFlow(): void {
  const at = findDevice(shown.device);
  if (!at) return;
  const { gateway, device } = at;
  if (ruleFields.every((field) => (advancedFlowDraft[field] ?? false) === (device[field] ?? false)))
    return void goBack();
  const waters = refuseIf(isWatering(device), Lan.note, Lan.stopW);
  if (refused(deviceOffline(device), gatewayOfflineOrUnsynced(gateway), phoneOffline, waters)) return;
  const rules = scenarios
    .flatMap((scenario) => scenario.rules)
    .filter((rule) => isRuleInForce(rule, advancedFlowDraft));
  if (rules.some((rule) => !settleThreshold(rule, gateway)) || refused(ownerNotFollowed)) return;
  const payload = {
    ...addressOf(at),
    value: settingsIn(advancedFlowDraft),
    ...userFields(),
    volU: accountVolumeUnit(),
  };
  sendSocketCmd('editAdvFlow', payload, { about: device.macaddr });
}

export function onEditAdvFlowRes(reply: ServerEvents['editAdvFlow-res'], sent?: Sent<'editAdvFlow'>): void {
  if (reply.result !== 'Succeed') {
    if (sent) errorPopUp(Lan.errorTitle, `${Lan.msgFail1}${errorCode(reply)})`);
    return;
  }
  const { gMacaddr, tMacaddr, value } = reply;
  change(deviceOf(gMacaddr, tMacaddr), settingsIn(value));
  if (!sent) return;
  okPopUp(Lan.successTile, Lan.osucceed);
  if (sent.about === shown.device) closePanel('advancedFlow');
}

/** All 28 fields. Those that were never set, or were emptied, are undefined. */
const settingsIn = (record: Draft | AdvFlowSettings): AdvFlowSettings =>
  Object.fromEntries(ruleFields.map((field) => [field, record[field] ?? undefined]));

/**
 * Checks the threshold of a rule, and corrects it: missing parts of a time become 0, and volumes are rounded. False if
 * the threshold is wrong; the user has read why.
 */
function settleThreshold({ threshold }: FlowRule, { tsd }: GatewayRecord): boolean {
  if ('volume' in threshold) {
    const volume = advancedFlowDraft[threshold.volume] ?? null;
    if (refusesFault(volumeFault(volume, accountVolumeUnit()))) {
      refuseEntry(advancedFlowDraft, threshold.volume);
      return false;
    }
    advancedFlowDraft[threshold.volume] = roundVolume(volume!);
    return true;
  }
  const minutes = (advancedFlowDraft[threshold.minutes] ??= 0);
  const seconds = (advancedFlowDraft[threshold.seconds] ??= 0);
  const problem = durationProblem(minutes, seconds, tsd === 'P' ? tsdP : tsdS);
  if (!problem) return true;
  errorPopUp(Lan.note, problem);
  refuseEntry(advancedFlowDraft, threshold[faultyPart({ minutes, seconds })]);
  return false;
}

/** What is wrong with a time. A device can't measure times that are shorter than its sleep. */
function durationProblem(minutes: number, seconds: number, least: number): string | undefined {
  if (!minutes && !seconds) return Lan.adv1;
  if (minutes < 0 || minutes > LAST_MINUTE_OF_DAY) return Lan.adv2;
  if (seconds < 0 || seconds > 59) return Lan.adv3;
  return !minutes && seconds < least ? Lan.adv4 + least + Lan.adv5 : undefined;
}
