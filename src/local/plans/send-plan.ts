import { gatewayFirmware } from '@/app/garden/capabilities';
import { refused, refuseIf } from '@/app/link/guards';
import { askToRemove, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { sentence } from '@/app/values/sentence';
import { isInstantOn, isPlanMode } from '@/devices/list/work-mode';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { modeAfterInstant } from '@/devices/live/work-ahead';
import { localDevice, localGateway, reachedGatewayTime } from '@/local/link/gateway';
import { askGateway } from '@/local/link/link';
import { remember } from '@/phone/memory';
import { forgetLeftDraft } from '@/plans/editor/draft';
import { change } from '@/protocol/change';
import type { HomePlan, LocalMode, LocalRequest } from '@/protocol/local';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { partsOf } from '@/services/wall-time';
import { directPlans, doubtPlans, isIdle, keepDirectPlan } from './direct-plans';
import { fetchStoredPlans } from './follow-server';
import { encodePlan, withSoundPulses } from './plan-encoding';
import { noPlans, planFields, type LocalPlanFields, type LocalPlans } from './plan-records';
import { inForceText, instantText } from './plan-texts';
import { noteTypedPlan } from './typed-plans';

type Order = Exclude<LocalRequest, { head: 'getGwInfo' | 'getEDInfo' }>;

/**
 * Makes a plan the only one of a device, or waters at once (mode "M"). True once the gateway has taken it and the user
 * has closed the message that says so.
 */
export async function sendPlan<Mode extends LocalMode>(
  deviceId: string,
  mode: Mode,
  draft: LocalPlans[Mode],
  { isEdited = false, timerIndex = 0 } = {},
): Promise<boolean> {
  const { macaddr: gMacAddr, gVer } = localGateway.value!;
  const { name, currentMode } = localDevice(deviceId) ?? {};
  // With another mode the valve would no longer open for its zone valves.
  if (refused(refuseIf(currentMode === 'Z', Lan.errorTitle, `${name}: ${Lan.testErr9}`))) return false;
  // An editor may change its draft while the plan is on its way.
  const plan = withSoundPulses(plainCopy(draft));
  if ('name' in plan) plan.name = plan.name?.trim();
  // The next new plan starts with the same choice of days.
  if ('date' in plan) remember('OEDate', plan.date ? 'even' : 'odd');

  const body = encodePlan(mode, plan, {
    firmware: gatewayFirmware(gVer),
    month: partsOf(reachedGatewayTime()).X,
    timerIndex,
  });
  // Read before sending: by the time of the gateway's answer, the server may have changed the record.
  const hadPlan = hasPlan(localDevice(deviceId));
  const sch: HomePlan = { mode, macaddr: deviceId, ...body };
  if (!(await sendToGateway(gMacAddr, { sch, head: 'setPnWkMode', gMacAddr }))) return false;
  keep(deviceId, planFields(mode, plan));
  fetchStoredPlans(localGateway.value, true);
  const isCutOff = localDevice(deviceId)?.status === 'Not connected';
  const notice = isCutOff
    ? errorPopUp(Lan.note, Lan.pnOffline)
    : okPopUp(Lan.successTile, successText(mode, plan, { isEdited, hadPlan }));
  await notice.closed;
  return true;
}

/** Deletes a device's month plan, if the user really wants to; true when the gateway has done it. */
export async function deleteMonthPlan(deviceId: string): Promise<boolean> {
  const gMacaddr = localGateway.value!.macaddr;
  if (!(await askToRemove(Lan.note, Lan.deletePlan)) || (await refusesOtherPlan(gMacaddr, deviceId))) return false;
  if (!(await sendToGateway(gMacaddr, { head: 'delPnWkMode', gMacaddr, tMacaddr: deviceId }))) return false;
  // A direct plan may have hidden one that the server stores: a new list brings that back. After a stored plan no list
  // is asked for yet, as it might still contain the deleted plan.
  const wasDirect = directPlans.get(deviceId)?.currentMode === 'Y';
  if (!wasDirect) change(localDevice(deviceId), { monthMode: [] });
  keep(deviceId, noPlans());
  if (wasDirect) fetchStoredPlans(localGateway.value, true);
  forgetLeftDraft('Y', deviceId);
  return true;
}

/** The gateway would delete whichever plan it has, and another phone may have given it a new one. */
async function refusesOtherPlan(gatewayId: string, deviceId: string): Promise<boolean> {
  const told = await askGateway([gatewayId], (send) => send({ head: 'getEDInfo', tId: [deviceId] }));
  if (!told) return true;
  const { mode = 'Y' } = told.dev?.[0]?.sch ?? {};
  const isGone = mode !== 'Y';
  if (isGone) doubtPlans();
  return refused(refuseIf(isGone, Lan.note, words.planGone));
}

/** Finds the device by its ID, as a new list may have replaced its record while the gateway was asked. */
function keep(macaddr: string, plan: LocalPlanFields): void {
  const device = localDevice(macaddr);
  if (!device) return;
  noteTypedPlan(device, plan);
  keepDirectPlan(device, plan);
  if (isIdle(plan)) noteRunCalledOff(device);
}

/**
 * Sends an order to a gateway; true if the gateway has accepted it. A gateway that didn't answer may have obeyed all
 * the same, so the app asks it later which plans it holds.
 */
async function sendToGateway(gatewayId: string, order: Order): Promise<boolean> {
  const answer = await askGateway([gatewayId], (send) => send(order));
  if (!answer) doubtPlans();
  else if (answer.result !== 'Succeed') errorPopUp(Lan.errorTitle, Lan.ofailtry);
  return answer?.result === 'Succeed';
}

/** Also tells what is lost: the plan that an instant watering ends, or all months but this one of a month plan. */
function successText(
  mode: LocalMode,
  plan: LocalPlans[LocalMode],
  { isEdited, hadPlan }: { isEdited: boolean; hadPlan: boolean | undefined },
): string {
  if (mode === 'M') {
    const lost = hadPlan === undefined ? words.planMayBeOff : hadPlan && words.planIsOff;
    return sentence(instantText('action' in plan && plan.action), lost || '');
  }
  return sentence(inForceText(mode, plan, isEdited), mode === 'Y' ? words.thisMonthOnly : '');
}

/**
 * Whether a plan is in force, or comes back after the present watering. Only the server tells of that return: undefined
 * if it hasn't been heard yet.
 */
function hasPlan(device: EndDeviceRecord | undefined): boolean | undefined {
  if (!device) return false;
  if (isInstantOn(device) && !localGateway.value?._id) return undefined;
  return isPlanMode(modeAfterInstant(device));
}
