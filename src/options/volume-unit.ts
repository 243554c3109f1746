import { computed } from 'vue';
import { isRuleInForce, scenarios } from '@/alarms/flow/flow-rules';
import { markedPlans } from '@/app/garden/interval-plans';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { userList } from '@/app/link/user-fields';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import { fillIn } from '@/i18n/fill-in';
import { planAt } from '@/plans/rules/slot-lists';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, VolumeUnit } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';

/** The unit of all volumes. A change shows as soon as it is sent. */
export const chosenVolumeUnit = computed<VolumeUnit>(
  () => awaitedPayloads('changeVolU')[0]?.volU ?? accountVolumeUnit(),
);

export function changeVolumeUnit(unit: VolumeUnit): void {
  if (refused(phoneOffline) || unit === accountVolumeUnit() || refused(ownerNotFollowed)) return;
  sendSocketCmd('changeVolU', { userId: session.get('ownerId'), volU: unit, userList: userList() });
}

/** The numbers in plans and alarms stay the same, but now mean other amounts: the user is told to check them. */
export function onChangeVolURes(reply: ServerEvents['changeVolU-res'], sent?: Sent<'changeVolU'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.timeout));
  if (reply.volU !== 'L' && reply.volU !== 'G') return;
  if (account.value) account.value.volU = reply.volU;
  const devices = gateways.value.flatMap(({ pendravel = [] }) => pendravel);
  const notes = [
    devices.some(watersByVolume) && Lan.changeVolAlert,
    devices.some(isWatchedByVolume) && fillIn(words.volumesInNewUnit, { page: Lan.adv6 }),
  ].filter(Boolean);
  if (sent && notes.length) okPopUp(Lan.note, notes.join('\n\n'));
}

const isWatchedByVolume = (device: EndDeviceRecord): boolean =>
  scenarios.some(({ rules }) => rules.some((rule) => 'volume' in rule.threshold && isRuleInForce(rule, device)));

function watersByVolume(device: EndDeviceRecord): boolean {
  const { currentMode: mode, manualMode, timerIndex } = device;
  if (mode === 'N' || mode === 'Z') return false;
  if (mode === 'M') return !!manualMode?.[0]?.action && manualMode[0].wType === 'v';
  if (mode === 'I') return markedPlans(device).some(({ wType }) => wType === 'v');
  return planAt(device, mode, timerIndex)?.wType === 'v';
}
