import { gatewayFirmware } from '@/app/garden/capabilities';
import { ask, askToRemove, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { sentence } from '@/app/values/sentence';
import { isMasterValve, questionOfDuty, zoneValvesOf } from '@/devices/list/master-valves';
import { isIdle, isPlanMode } from '@/devices/list/work-mode';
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
import { directPlans, doubtPlans, keepSentPlan, keepsTo, mayLeadBack } from './direct-plans';
import { fetchStoredPlans } from './follow-server';
import { decodePlan } from './plan-decoding';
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
  const before = localDevice(deviceId);
  if (before && isMasterValve(before) && !(await mayEndDuty(before, draft))) return false;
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
  const lost = lossText(mode, hadPlan);
  const notice = isCutOff(deviceId)
    ? errorPopUp(Lan.note, sentence(Lan.pnOffline, lost))
    : okPopUp(Lan.successTile, sentence(successText(mode, plan, isEdited), lost));
  await notice.closed;
  return true;
}

/** Deletes a device's month plan, if the user really wants to; true when the gateway has done it. */
export async function deleteMonthPlan(deviceId: string): Promise<boolean> {
  const gMacaddr = localGateway.value!.macaddr;
  if (!(await askToRemove(Lan.note, Lan.deletePlan)) || !(await keepsToMonthPlan(gMacaddr, deviceId))) return false;
  if (!(await sendToGateway(gMacaddr, { head: 'delPnWkMode', gMacaddr, tMacaddr: deviceId }))) return false;
  // A direct plan may have hidden one that the server stores: a new list brings that back. After a stored plan no list
  // is asked for yet, as it might still contain the deleted plan.
  const wasDirect = directPlans.get(deviceId)?.currentMode === 'Y';
  if (!wasDirect) change(localDevice(deviceId), { monthMode: [] });
  keep(deviceId, noPlans());
  if (wasDirect) fetchStoredPlans(localGateway.value, true);
  forgetLeftDraft('Y', deviceId);
  if (isCutOff(deviceId)) errorPopUp(Lan.note, Lan.pnOffline);
  return true;
}

/**
 * With any order of its own a master valve no longer opens for its zone valves. So it takes no plan and no watering. But a
 * valve can always be closed, if the user agrees to what that ends.
 */
async function mayEndDuty(master: EndDeviceRecord, order: object): Promise<boolean> {
  if ('action' in order && !order.action) {
    const question = questionOfDuty(master, zoneValvesOf(master, localGateway.value!));
    // Only the server tells the zone valves: without it, the question can't name them.
    return ask(Lan.note, question.join('\n\n') || Lan.setMaster18);
  }
  errorPopUp(Lan.errorTitle, `${master.name}: ${Lan.testErr9}`);
  return false;
}

/**
 * Asks the gateway whether a device still keeps to the month plan on the screen; if not, the user reads why. The gateway
 * would delete whichever plan it has, and another phone may have given it a new one.
 */
async function keepsToMonthPlan(gatewayId: string, macaddr: string): Promise<boolean> {
  // This answer doesn't count after the time-out: what the user has read to have failed must not be deleted later.
  const told = await askGateway([gatewayId], (_, { send }) => send({ head: 'getEDInfo', tId: [macaddr] }));
  const device = localDevice(macaddr);
  if (!told || !device) return false;
  const sch = told.dev?.[0]?.sch;
  const plan = decodePlan(sch);
  const isMonthPlan = plan.currentMode === 'Y';
  if (!sch?.mode || (isMonthPlan && keepsTo(device, plan, localGateway.value!))) return true;
  doubtPlans();
  const isOther = isPlanMode(plan.currentMode);
  errorPopUp(Lan.note, isMonthPlan ? words.planChanged : isOther ? words.otherPlanActive : words.planGone);
  return false;
}

/** Whether a gateway has taken an order that its device can't hear now. */
const isCutOff = (macaddr: string): boolean => (localDevice(macaddr)?.status ?? 'Connected') !== 'Connected';

/** Finds the device by its ID, as a new list may have replaced its record while the gateway was asked. */
function keep(macaddr: string, plan: LocalPlanFields): void {
  const device = localDevice(macaddr);
  if (!device) return;
  noteTypedPlan(device, plan);
  keepSentPlan(device, plan);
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

const successText = (mode: LocalMode, plan: LocalPlans[LocalMode], isEdited: boolean): string =>
  mode === 'M' ? instantText('action' in plan && plan.action) : inForceText(mode, plan, isEdited);

/** Tells what is lost: the plan that an instant watering ends, or all months but this one of a month plan. */
function lossText(mode: LocalMode, hadPlan: boolean | undefined): string {
  if (mode === 'Y') return words.thisMonthOnly;
  if (mode !== 'M' || hadPlan === false) return '';
  return hadPlan ? words.planIsOff : words.planMayBeOff;
}

/** Whether a plan is in force, or comes back after the present watering; `undefined` if this page can't know. */
function hasPlan(device: EndDeviceRecord | undefined): boolean | undefined {
  if (!device) return false;
  return mayLeadBack(device) ? undefined : isPlanMode(modeAfterInstant(device));
}
