/*
 * Lengthens or shortens the waterings of a stored plan, with one answer for each kind of plan. An
 * answer finds the reachable device and hands the new slots to adjust, which checks them, stores
 * them with their offsets and switches the device to that mode. All phones then hear two events,
 * first the changed durations and then the mode that is now in force. As adjust throws on a bad
 * order, neither event goes out in that case.
 */
import type { Commands } from '../../src/protocol/commands.ts';
import type { PlanMode } from '../../src/protocol/device-types.ts';
import { months, weekdays } from '../../src/protocol/plans.ts';
import type { PlanSettings, WateringSlot } from '../../src/protocol/records.ts';
import type { DeviceAt } from '../find.ts';
import { toAll } from '../server/phones.ts';
import { done, need, type Answers } from './answer.ts';
import { reachableDevice } from './instant.ts';
import { keepToMode, needSoundSlots } from './plans.ts';

/** Longer and shorter waterings: the plan is stored, then the device keeps to it. */
export const adjusting = {
  adjustSevenDayDuration(order, who) {
    const at = reachableDevice(who, order);
    const { timerMode, timerIndex } = at.device;
    const lists = weekdays.map((day) => order.slot[day]);
    adjust(at, 'T', order, lists, timerMode[timerIndex]);
    toAll(who, 'adjustSevenDayDuration-res', { ...done(at), ...told(order), slot: order.slot });
    toAll(who, 'activateTimerMode-res', inForce(at));
  },
  adjustMonthDuration(order, who) {
    const at = reachableDevice(who, order);
    const lists = months.map((month) => order.slot[month]);
    adjust(at, 'Y', order, lists, at.device.monthMode?.[0]);
    toAll(who, 'adjustMonthDuration-res', { ...done(at), ...told(order), slot: order.slot });
    toAll(who, 'activateMonthMode-res', inForce(at));
  },
  adjustOddEvenDuration(order, who) {
    const at = reachableDevice(who, order);
    adjust(at, 'O', order, [order.slot], at.device.oddEvenMode[0]);
    toAll(who, 'adjustOddEvenDuration-res', { ...done(at), ...told(order), slot: order.slot });
    toAll(who, 'activateOddEvenMode-res', inForce(at));
  },
  adjustIntervalDuration(order, who) {
    const at = reachableDevice(who, order);
    const { planIndex } = order;
    const { intervalMode, doBack, prevMode } = at.device;
    const plan = intervalMode[planIndex];
    // An instant watering takes the marks off the plans that it interrupts.
    const interrupted = doBack ? prevMode.split(',').slice(1) : [];
    // Has to be noted before adjust, which takes act off all interval plans. With doBack set and a
    // prevMode of "I,0,2", the first part is dropped, and plans 0 and 2 count as active beside
    // those still marked.
    const wasActive = intervalMode.filter(({ act }, index) => act || interrupted.includes(`${index}`));
    adjust(at, 'I', order, [order.slot], plan);
    // The adjusted plan becomes active too, even if it was not before. It exists here, as adjust
    // refuses a missing one.
    for (const active of [plan, ...wasActive]) active.act = true;
    toAll(who, 'adjustIntervalDuration-res', { ...done(at), ...told(order), slot: order.slot, planIndex });
    toAll(who, 'activateIntervalMode-res', { ...inForce(at), planIndex });
  },
  adjustCalendarDuration(order, who) {
    const at = reachableDevice(who, order);
    const { device } = at;
    need(device.delayMode.length > 0 && !!order.slot[order.delayModeIndex]);
    // The calendar plan lies in fields of the device itself, so adjust gets an empty object to
    // fill, which is then dropped. The call still checks the slots and sets the mode; the next
    // lines store the values under the device's own names.
    adjust(at, 'D', order, [order.slot], {});
    const { adjDur, adjPer } = told(order);
    Object.assign(device, { delayMode: order.slot, dAdjDur: adjDur, dAdjPer: adjPer });
    toAll(who, 'adjustCalendarDuration-res', { ...done(at), ...told(order), slot: order.slot });
    toAll(who, 'activateDelayMode-res', inForce(at));
  },
} satisfies Answers;

type Order = Commands[
  | 'adjustSevenDayDuration'
  | 'adjustMonthDuration'
  | 'adjustOddEvenDuration'
  | 'adjustIntervalDuration'
  | 'adjustCalendarDuration'];

const told = ({ adjTy, adjDur = 0, adjPer = 0 }: Order) => ({ adjTy, adjDur, adjPer });

const inForce = (at: DeviceAt) => ({ ...done(at), tcwpf: at.device.tcwpf ?? 0 });

/** Changes a plan that the device has, and makes the device keep to it. */
function adjust(
  at: DeviceAt,
  mode: PlanMode,
  order: Order,
  lists: WateringSlot[][],
  plan: Partial<PlanSettings> | undefined,
): void {
  // A plan that was never stored arrives as undefined, for instance when monthMode is missing, and
  // is refused here.
  need(!!plan);
  // All lists are checked before the plan is touched, so one bad day or month leaves the old plan
  // whole.
  for (const slots of lists) needSoundSlots(at, slots);
  const { adjTy, ...offsets } = told(order);
  // An array is stored under slot. An object holds one list for each weekday or month, and these
  // go into the plan under their own keys.
  Object.assign(plan!, Array.isArray(order.slot) ? { slot: order.slot } : order.slot, offsets);
  keepToMode(at, mode);
  at.device.adjTy = adjTy;
  // This covers the other modes, where no interval plan may stay active; adjustIntervalDuration
  // puts its marks back afterwards.
  for (const other of at.device.intervalMode) other.act = false;
}
