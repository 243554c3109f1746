import type { Fault } from './fault';
import {
  lastPulseFault,
  nextDayFault,
  pulseCount,
  pulseLengthFault,
  stretchEnd,
  type Pulses,
  type Stretch,
} from './pulses';
import type { PlanLists, PlannedSlot } from './slot-lists';

/** Checks whether all slots of a plan go together; `most` counts slots, or their pulses. */
export function planFault(plan: PlanLists, most: number): Fault | undefined {
  // Except in a calendar plan, only a day's last slot is checked for midnight: any other would first meet the next one.
  const lastOfDay = eachList(plan, (slots) => (plan.mode === 'D' ? slots : slots.slice(-1)));
  return (
    firstFault(plan, pulseLengthFault) ??
    firstFault(toCome(lastOfDay), nextDayFault) ??
    countFault(plan, most) ??
    overlapFault(plan) ??
    firstFault(toCome(plan), lastPulseFault)
  );
}

/** A calendar plan is stored with its elapsed slots, so all have to be sound. */
export const calendarFault = (plan: PlanLists, most: number): Fault | undefined =>
  firstFault(plan, pulseLengthFault) ??
  firstFault(plan, (slot, pulses) => nextDayFault(slot, pulses) ?? lastPulseFault(slot, pulses)) ??
  countFault(plan, most) ??
  overlapFault(plan);

/**
 * Whether a slot reaches into the next one of its list. With pauses a slot may still run although it counts as elapsed,
 * so then all slots are checked.
 */
export const overlapFault = (plan: PlanLists): Fault | undefined =>
  firstFault(plan.pulses ? plan : toCome(plan), nextSlotFault);

export const nextSlotFault: SlotCheck = (slot, pulses, next) =>
  next && areOverlapping(slot, next, pulses) ? ['slotsOverlap'] : undefined;

/** Whether two slots overlap. One may begin at the moment when the other ends. */
export const areOverlapping = (a: Stretch, b: Stretch, pulses?: Pulses): boolean =>
  a.start < stretchEnd(b, pulses) && b.start < stretchEnd(a, pulses);

/** The slots of a plan; each of its pulses counts as one. */
export function slotOrPulseCount({ lists, pulses }: Pick<PlanLists, 'lists' | 'pulses'>): number {
  const slots = lists.flatMap((list) => list.slots);
  return pulses ? slots.reduce((count, { length }) => count + pulseCount(length, pulses), 0) : slots.length;
}

export const limitFault = (count: number, most: number): Fault | undefined =>
  count > most ? ['tooManySlots', most] : undefined;

/** Each month of a month plan has room for as many slots as a whole plan of another mode. */
export function countFault(plan: PlanLists, most: number): Fault | undefined {
  if (plan.mode !== 'Y') return limitFault(slotOrPulseCount(plan), most);
  const full = plan.lists.find((list) => slotOrPulseCount({ ...plan, lists: [list] }) > most);
  return full && ['tooManySlots', most, { list: full.key }];
}

/** Checks a plan for a device that takes whole minutes only: nothing would be left of a shorter watering or pulse. */
export const wholeMinutesFault = (plan: PlanLists): Fault | undefined =>
  (plan.pulses && Math.min(plan.pulses.on, plan.pulses.off) < 60 ? ['ecoTimeMissing', 60] : undefined) ??
  firstFault(toCome(plan), ({ length }) => (length < 60 ? ['durationTooShort', 60] : undefined));

/** `next` is the following slot on the same day. */
export type SlotCheck = (slot: PlannedSlot, pulses?: Pulses, next?: PlannedSlot) => Fault | undefined;

/** The first fault that a check finds, with its place. */
export function firstFault({ lists, pulses }: PlanLists, check: SlotCheck): Fault | undefined {
  for (const { key, slots } of lists) {
    for (const [index, slot] of slots.entries()) {
      const fault = check(slot, pulses, slots[index + 1]);
      if (fault) return [fault[0], fault[1], { list: key, slot: slot.number }];
    }
  }
  return undefined;
}

export const eachList = (plan: PlanLists, change: (slots: PlannedSlot[]) => PlannedSlot[]): PlanLists => ({
  ...plan,
  lists: plan.lists.map((list) => ({ ...list, slots: change(list.slots) })),
});

/** A plan without its elapsed slots, which only a calendar plan has. */
export const toCome = (plan: PlanLists): PlanLists =>
  eachList(plan, (slots) => slots.filter(({ elapsed }) => !elapsed));
