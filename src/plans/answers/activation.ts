import { unmarkIntervalPlans } from '@/app/garden/interval-plans';
import { shown } from '@/app/garden/shown';
import { hasUserWaited, type Sent } from '@/app/link/commands';
import { changeByPosition, fetchTree } from '@/app/link/link';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { closePanel } from '@/app/screen/panels';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { endEcoPause } from '@/devices/live/eco-pause';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { isAnyInstantOn, leadsBack } from '@/devices/live/work-ahead';
import { adjustPanels } from '@/plans/adjust/adjust-duration';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import { positionIn } from '@/protocol/echoes';
import type { ServerEvents } from '@/protocol/events';
import { ALL_PLANS, INTERRUPTED_PLANS, PAUSED_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord, IntervalPlanRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';

type Reply = ServerEvents['activateDelayMode-res'];
type IntervalReply = ServerEvents['activateIntervalMode-res'];
type IntervalCommand = 'activateIntervalMode' | 'updateIntervalMode' | 'adjustIntervalDuration';
type Asked = Pick<IntervalPlanRecord, 'Y' | 'X' | 'Z'> & { planIndex?: number };

// A device keeps to a plan from now on: somebody activated it, or an instant watering that had interrupted it is over.

export const onActivateDelayModeRes = (reply: Reply, sent?: Sent): void => void switchToMode(reply, 'D', sent);
export const onActivateOddEvenModeRes = (reply: Reply, sent?: Sent): void => void switchToMode(reply, 'O', sent);
export const onActivateMonthModeRes = (reply: Reply, sent?: Sent): void => void switchToMode(reply, 'Y', sent);

/**
 * Some gateways write the plan's position as a text, and older ones leave it out. Then the position comes from this
 * phone's own command. If this phone has sent none, or if the answer is late and may be another phone's, the app asks
 * for the device list.
 */
export function onActivateTimerModeRes(reply: ServerEvents['activateTimerMode-res'], sent?: Sent): void {
  const index = positionIn(reply.timerIndex);
  const device = switchToMode(reply, 'T', sent);
  if (device && index !== undefined) device.timerIndex = index;
  if (device && (sent ? sent.late : index === undefined)) fetchTree();
}

/** Several interval plans may be in force: an answer is about one of them, or about all that were interrupted. */
export function onActivateIntervalModeRes(reply: IntervalReply, sent?: Sent<IntervalCommand>): void {
  if (reply.result !== 'Succeed') return void (sent && !sent.quiet && tellGatewayRefusal(reply, sent));
  if (hasUserWaited(sent) && !reply.updateIntervalFlag) leavePages('I', reply.tMacaddr);
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (!device) return;
  if (device.currentMode !== 'I') endEcoPause(device);
  const wasPaused = !!device.pausedMode;
  change(device, { pausedMode: '', mqId: '', tcwpf: reply.tcwpf });
  if (!reply.updateIntervalFlag) keepToPlans(device, reply, sent);
  // `updateIntervalFlag` may belong to the adjusted plan, or to one that another phone has just stopped: the device
  // list tells.
  else if (sent?.command === 'adjustIntervalDuration') fetchTree();
  else changeByPosition(sent, () => updatePlans(device, reply));
  // When one of several plans was stopped, the answer doesn't tell whether the others are still paused.
  if (reply.updateIntervalFlag && wasPaused) fetchTree();
  if (reply.gMacaddr === shown.gateway) warnOfWrongDates(shown.gateway);
}

/**
 * If no command of this phone waits for the message, it may name one plan although others come back with it. So the
 * device list has to tell.
 */
function keepToPlans(device: EndDeviceRecord, reply: IntervalReply, sent?: Sent<IntervalCommand>): void {
  noteInstantRunCalledOff(device);
  if (isReturn(device, sent)) resumePlans(device, device.prevMode);
  else takeActivation(device, reply);
  takeStart(device, reply, sent?.payload);
  if ((!sent || sent.late) && device.intervalMode.length > 1) fetchTree();
}

/**
 * Whether the device returns to all plans that an instant watering has interrupted; the message may name only one. It
 * doesn't if this phone has just activated one plan.
 */
function isReturn(device: EndDeviceRecord, sent?: Sent<IntervalCommand>): boolean {
  if (sent?.command === 'activateIntervalMode') return sent.payload.planIndex === INTERRUPTED_PLANS;
  return leadsBack(device) && !!device.prevMode?.startsWith('I');
}

/** Notes that a device keeps to a plan of this mode from now on, and leaves the pages where the user activated it. */
function switchToMode(reply: Reply, mode: PlanMode, sent?: Sent): EndDeviceRecord | undefined {
  if (reply.result !== 'Succeed') return void (sent && !sent.quiet && tellGatewayRefusal(reply, sent));
  if (hasUserWaited(sent)) leavePages(mode, reply.tMacaddr);
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (!device) return undefined;
  noteInstantRunCalledOff(device);
  change(device, { currentMode: mode, pausedMode: '', mqId: '', tcwpf: reply.tcwpf });
  change(device, { susFlag: false, doBack: false });
  endEcoPause(device);
  unmarkIntervalPlans(device);
  return device;
}

/** An activation ends an instant watering, but not a run of the plan itself: the plan may only have been adjusted. */
function noteInstantRunCalledOff(device: EndDeviceRecord): void {
  if (isAnyInstantOn(device)) noteRunCalledOff(device);
}

/** Goes back to the device list from the page where the plan was adjusted or activated. */
function leavePages(mode: PlanMode, deviceId: string): void {
  if (deviceId !== shown.device) return;
  closePanel(adjustPanels[mode]);
  closePanel('device');
}

/** Puts the plans of a text such as "I,0,2" into force. */
function resumePlans(device: EndDeviceRecord, modeWithPlans = ''): void {
  change(device, { currentMode: 'I', susFlag: false, doBack: false });
  const [, ...positions] = modeWithPlans.split(',');
  for (const position of positions) setActive(device, Number(position));
}

/** Updates the record when one of several plans was stopped or deleted, or when all come back after a suspension. */
function updatePlans(device: EndDeviceRecord, { planIndex = 0, delFlag }: IntervalReply): void {
  if (delFlag) device.intervalMode.splice(planIndex, 1);
  else if (planIndex === ALL_PLANS) resumePlans(device, device.susMode);
  else setActive(device, planIndex, false);
}

function takeActivation(device: EndDeviceRecord, { planIndex = 0 }: IntervalReply): void {
  change(device, { currentMode: 'I', doBack: false });
  if (planIndex === PAUSED_PLANS) return;
  device.susFlag = false;
  setActive(device, planIndex);
}

/** Takes over the first day of a plan. A year of 0 is no date. */
function takeStart({ intervalMode }: EndDeviceRecord, reply: IntervalReply, asked: Asked = {}): void {
  const { Y, X, Z } = reply.Y ? reply : asked;
  const plan = intervalMode[reply.planIndex ?? 0];
  if (plan && Y) change(plan, { Y, X, Z });
}

function setActive(device: EndDeviceRecord, position: number, act = true): void {
  const plan = device.intervalMode[position];
  if (plan) plan.act = act;
}
