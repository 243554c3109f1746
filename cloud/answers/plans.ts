import type { Commands } from '../../src/protocol/commands.ts';
import { secondsCapable, type PlanMode } from '../../src/protocol/device-types.ts';
import { MOST_INTERVAL_PLANS } from '../../src/protocol/limits.ts';
import type { DeviceAddress, DeviceKey } from '../../src/protocol/messages.ts';
import { ALL_PLANS, INTERRUPTED_PLANS, months, PAUSED_PLANS, weekdays } from '../../src/protocol/plans.ts';
import type { CalendarSlot, EndDeviceRecord, WateringSlot } from '../../src/protocol/records.ts';
import { findDevice, needOnline, type DeviceAt } from '../find.ts';
import { onGateway, unsharedPlans } from '../home-network/unshared-plans.ts';
import { toAll, toAllButLess, type Caller } from '../server/phones.ts';
import { firstOfReturned, hasMode } from '../simulation/return-to-plan.ts';
import { endInstantWatering, endWatering } from '../simulation/watering.ts';
import { done, need, Refusal, type Answers } from './answer.ts';
import { reachableDevice } from './instant.ts';

/** Saving, activating, stopping and deleting plans. */
export const plans = {
  addOrEditTimer({ operation, timerIndex, timerSlots, timerName, ...address }, who) {
    const at = findDevice(who, address);
    const plan = { ...timerSlots, name: timerName };
    for (const day of weekdays) needSoundSlots(at, plan[day]);
    const { timerMode } = at.device;
    if (operation === 'edit' && !timerMode[timerIndex]) throw new Refusal('gUpdateError', 'There is no such plan.');
    timerMode.splice(operation === 'add' ? timerMode.length : timerIndex, operation === 'add' ? 0 : 1, plan);
    const saved = { ...done(at), operation, timerIndex, timerName, tempSlot: plan };
    toAllButLess(who, 'addOrEditTimer-res', saved, ['result', 'operation', 'timerIndex', 'timerName', 'tempSlot']);
  },

  removeTimer({ index, newTimerIndex, flag, prevModeFlag, ...address }, who) {
    const at = findDevice(who, address);
    const { device } = at;
    if (!device.timerMode[index]) throw new Refusal('gUpdateError', 'There is no such plan.');
    const isPaused = device.pausedMode === 'T';
    const delPausedFlag = isPaused && device.timerIndex === index;
    device.timerMode.splice(index, 1);
    const isSuspended = device.susFlag && device.susMode === 'T';
    if (isSuspended && device.timerIndex === index) device.susFlag = false;
    const comesBack = isPaused || isSuspended || (device.currentMode === 'M' && device.prevMode === 'T');
    device.timerIndex = comesBack && device.timerIndex > index ? device.timerIndex - 1 : newTimerIndex;
    if (flag || delPausedFlag) stop(at);
    if (prevModeFlag) device.prevMode = 'N';
    toAll(who, 'removeTimer-res', { ...done(at), removedTimerIndex: index, flag, prevModeFlag, delPausedFlag });
  },

  /** Stops a plan that `removeTimer` has already deleted from the list. */
  deleteActivatedTimer({ gMacaddr, tMacaddr }, who) {
    const at = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(at.gateway);
    stop(at);
    toAllButLess(who, 'deleteActivatedTimer-res', done(at), ['result', 'gMacaddr']);
  },

  activateTimerMode(order, who) {
    const { timerIndex } = order;
    toAll(who, 'activateTimerMode-res', {
      ...activate(who, order, 'T', ({ timerMode }) => !!timerMode[timerIndex], { timerIndex }),
      timerIndex: String(timerIndex),
    });
  },
  deactTimer(order, who) {
    const { result, gMacaddr, tMacaddr } = deactivate(who, order);
    toAllButLess(who, 'deleteActivatedTimer-res', { result, gMacaddr, tMacaddr }, ['result', 'gMacaddr']);
  },

  saveTimerCalendar({ tempCalendar, dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType, ...address }, who) {
    const at = findDevice(who, address);
    needSoundSlots(at, tempCalendar);
    const settings = { dEco, dEcoOn, dEcoOff, dEcoOnS, dEcoOffS, dwType };
    Object.assign(at.device, settings, { delayMode: tempCalendar, dAdjDur: 0, dAdjPer: 0 });
    toAllButLess(who, 'saveTimerCalendar-res', { ...done(at), ...settings, tempSlot: tempCalendar }, [
      'result',
      'dwType',
    ]);
  },
  activateDelayMode: (order, who) =>
    toAll(
      who,
      'activateDelayMode-res',
      activate(who, order, 'D', ({ delayMode }) => delayMode.length > 0),
    ),
  deactCalendarTimer: (order, who) => toAllButLess(who, 'deleteCalendarTimer-res', deactivate(who, order), stopFields),
  deleteCalendarTimer: (order, who) =>
    toAllButLess(who, 'deleteCalendarTimer-res', remove(who, order, 'D', 'delayMode'), stopFields),

  saveOddEvenSlot({ tempSlot, ...address }, who) {
    const at = findDevice(who, address);
    needSoundSlots(at, tempSlot.slot);
    at.device.oddEvenMode = [tempSlot];
    toAll(who, 'saveOddEvenSlot-res', { ...done(at), tempSlot });
  },
  activateOddEvenMode: (order, who) =>
    toAll(
      who,
      'activateOddEvenMode-res',
      activate(who, order, 'O', ({ oddEvenMode }) => oddEvenMode.length > 0),
    ),
  deactOddEvenTimer: (order, who) => toAll(who, 'deleteOddEvenTimer-res', deactivate(who, order)),
  deleteOddEvenTimer: (order, who) => toAll(who, 'deleteOddEvenTimer-res', remove(who, order, 'O', 'oddEvenMode')),

  saveIntervalSlot(order, who) {
    const { tempSlot, action } = order;
    const at = findDevice(who, order);
    const { intervalMode } = at.device;
    const planIndex = order.action === 'Edit' ? order.planIndex : action ? intervalMode.length : 0;
    needSoundSlots(at, tempSlot.slot);
    need(tempSlot.interval >= 1 && planIndex < MOST_INTERVAL_PLANS && (action !== 'Edit' || !!intervalMode[planIndex]));
    const { Y, X, Z } = intervalMode[planIndex] ?? {};
    intervalMode[planIndex] = { ...tempSlot, ...(action === 'Edit' && Y && { Y, X, Z }) };
    const saved = { ...done(at), action, tempSlot, ...(action === 'Edit' && { planIndex }) };
    toAllButLess(who, 'saveIntervalSlot-res', saved, ['result']);
  },
  activateIntervalMode({ planIndex, Y, X, Z, ...key }, who) {
    const at = reachableDevice(who, key);
    const { device } = at;
    const positions = planIndex === INTERRUPTED_PLANS ? device.prevMode.split(',').slice(1).map(Number) : [planIndex];
    if (planIndex === PAUSED_PLANS) need(device.pausedMode === 'I');
    else need(positions.every((position) => device.intervalMode[position]) && (planIndex < 0 || !!Y));
    keepToMode(at, 'I');
    if (planIndex !== PAUSED_PLANS) for (const position of positions) device.intervalMode[position].act = true;
    if (planIndex >= 0) Object.assign(device.intervalMode[planIndex], { Y, X, Z });
    const named = planIndex === INTERRUPTED_PLANS ? firstOfReturned(device) : { planIndex, Y, X, Z };
    const told = { ...named, updateIntervalFlag: false, delFlag: false };
    toAll(who, 'activateIntervalMode-res', { ...done(at), ...told, tcwpf: device.tcwpf ?? 0 });
  },
  updateIntervalMode({ planIndex, delFlag, ...key }, who) {
    const at = reachableDevice(who, key);
    takeOut(at, planIndex, delFlag);
    const told = { planIndex, updateIntervalFlag: true, delFlag, tcwpf: at.device.tcwpf ?? 0 };
    toAll(who, 'activateIntervalMode-res', { ...done(at), ...told });
  },
  deactIntervalTimer({ planIndex, ...address }, who) {
    const at = findDevice(who, address);
    needOnline(at.gateway);
    takeOut(at, planIndex, false);
    // The gateway may have a plan that the server doesn't know: that one is stopped, too.
    const flag = stopWithoutInterval(at, onGateway(at.device).currentMode);
    toAll(who, 'deleteIntervalTimer-res', { ...done(at), planIndex, flag, deleteFlag: false });
  },
  deleteIntervalTimer({ planIndex, prevModeFlag, prevModeNew, ...address }, who) {
    const at = findDevice(who, address);
    needOnline(at.gateway);
    takeOut(at, planIndex, true);
    if (at.device.susMode?.startsWith('I')) at.device.susFlag = false;
    const flag = stopWithoutInterval(at);
    if (prevModeFlag) at.device.prevMode = prevModeNew || 'N';
    const told = { planIndex, flag, deleteFlag: true, prevModeFlag, prevModeNew };
    toAll(who, 'deleteIntervalTimer-res', { ...done(at), ...told });
  },

  saveMonthTimer({ timerSlots, ...address }, who) {
    const at = findDevice(who, address);
    for (const month of months) needSoundSlots(at, timerSlots[month]);
    at.device.monthMode = [timerSlots];
    toAll(who, 'saveMonthTimer-res', { ...done(at), tempSlot: timerSlots });
  },
  activateMonthMode: (order, who) =>
    toAll(
      who,
      'activateMonthMode-res',
      activate(who, order, 'Y', ({ monthMode }) => !!monthMode?.length),
    ),
  deactMonthTimer: (order, who) =>
    toAllButLess(who, 'deleteMonthTimer-res', deactivate(who, order), [...stopFields, 'tMacaddr']),
  deleteMonthTimer: (order, who) =>
    toAllButLess(who, 'deleteMonthTimer-res', remove(who, order, 'Y', 'monthMode'), [...stopFields, 'tMacaddr']),
} satisfies Answers;

/** The fields that are reset when a device gets a plan to keep to. */
export const uninterrupted = { pausedMode: '', mqId: '', susFlag: false, doBack: false, ecoW: 0 } as const;

/** From now on the device keeps to a plan, or serves zone valves. */
export function keepToMode(at: DeviceAt, currentMode: PlanMode | 'Z'): void {
  unsharedPlans.delete(at.device);
  endInstantWatering(at);
  Object.assign(at.device, { currentMode }, uninterrupted);
}

/** The fields that are sent to the phone that has stopped a plan. */
const stopFields = ['result', 'gMacaddr', 'flag', 'prevModeFlag'] as const;

/** Deactivates an interval plan, or deletes it. */
function takeOut({ device: { intervalMode } }: DeviceAt, index: number, isDeleted: boolean): void {
  need(index === ALL_PLANS || !!intervalMode[index]);
  if (isDeleted) return void intervalMode.splice(index, 1);
  for (const plan of index === ALL_PLANS ? intervalMode : [intervalMode[index]]) plan.act = false;
}

/** Stops the device if none of its interval plans is active any more. Returns whether it did. */
function stopWithoutInterval(at: DeviceAt, modeToStop = at.device.currentMode): boolean {
  const { currentMode, pausedMode, intervalMode } = at.device;
  const isOver = [currentMode, pausedMode, modeToStop].includes('I') && !intervalMode.some(({ act }) => act);
  if (isOver) stop(at);
  return isOver;
}

/** Makes the device keep to one of its plans, and to no other. */
function activate(
  who: Caller,
  order: DeviceKey,
  mode: PlanMode,
  has: (device: EndDeviceRecord) => boolean,
  more: Partial<EndDeviceRecord> = {},
) {
  const at = reachableDevice(who, order);
  const { device } = at;
  need(has(device));
  keepToMode(at, mode);
  Object.assign(device, more);
  for (const plan of device.intervalMode) plan.act = false;
  return { ...done(at), tcwpf: device.tcwpf ?? 0 };
}

/** Stops the plan in force, which stays stored. */
function deactivate(who: Caller, address: DeviceAddress) {
  const at = findDevice(who, address);
  needOnline(at.gateway);
  const flag = hasMode(at.device);
  stop(at);
  return { ...done(at), flag, deleteFlag: false };
}

/** Deletes the only plan of a mode. */
function remove(
  who: Caller,
  { sendToGFlag, prevModeFlag, ...address }: Commands['deleteCalendarTimer'],
  mode: PlanMode,
  field: 'delayMode' | 'oddEvenMode' | 'monthMode',
) {
  const at = findDevice(who, address);
  const { device } = at;
  needOnline(at.gateway);
  const flag = device.currentMode === mode;
  device[field] = [];
  if (device.susMode === mode) device.susFlag = false;
  if (mode === 'D') device.dEco = false;
  if (flag || sendToGFlag || device.pausedMode === mode) stop(at);
  if (prevModeFlag) device.prevMode = 'N';
  return { ...done(at), flag, deleteFlag: true, prevModeFlag };
}

/** Ends a plan and its watering. An instant watering that has interrupted the plan goes on. */
function stop(at: DeviceAt): void {
  const { device } = at;
  // The gateway may know better than the server what the device does.
  if (onGateway(device).currentMode !== 'M') {
    endWatering(at);
    unsharedPlans.delete(device);
  }
  const currentMode = device.currentMode === 'M' ? 'M' : 'N';
  Object.assign(device, { currentMode, pausedMode: '', mqId: '', tch: false, tcl: false, tcwpf: 0 });
}

/** Refuses slots that overlap, or are not in the order of their starts, and amounts that the device can't water. */
export function needSoundSlots({ device }: DeviceAt, slots: (WateringSlot | CalendarSlot)[]): void {
  let end = 0;
  for (const slot of slots) {
    const [Y, X, Z] = 'Y' in slot ? [slot.Y, slot.X, slot.Z] : [1970, 1, 1];
    const start = Date.UTC(Y, X - 1, Z, slot.H, slot.M) / 1000;
    const length = (slot.fsDur ?? slot.D ?? 0) * 60 + (slot.S ?? 0);
    const canWater = slot.volExp === undefined ? !slot.S || secondsCapable.has(device.tType ?? 0) : slot.volExp > 0;
    need(start >= end && length > 0 && canWater);
    end = start + length;
  }
}
