import { ADAYSECONDS, MINDURSEC } from '@/protocol/limits';
import type { Fault } from './fault';
import { pulseCount, spanOf, type Pulses } from './pulses';
import type { PlanLists, PlannedSlot, SlotList } from './slot-lists';

/** Whether all slots of a plan go together; `most` counts slots, or their pulses. */
export function planCheck(plan: PlanLists, most: number): Fault | undefined {
  return (
    firstFault(plan, pulseOverDuration) ??
    firstFault(plan, endsNextDay) ??
    (slotCount(plan) > most ? ['tooManySlots', most] : undefined) ??
    overlapCheck(plan) ??
    firstFault(plan, lastPulseTooShort)
  );
}

/** Whether a slot reaches into the next one of its list, with all its pauses. */
export function overlapCheck({ lists, pulses }: PlanLists): Fault | undefined {
  for (const { key, slots } of lists) {
    const hit = slots.find((slot, index) => slots[index + 1] && timeSlotOverlap(slot, slots[index + 1], pulses));
    if (hit) return ['slotsOverlap', undefined, { list: key, slot: hit.number }];
  }
  return undefined;
}

/** One slot may begin as the other ends. */
export const timeSlotOverlap = (a: Stretch, b: Stretch, pulses?: Pulses): boolean =>
  a.start < endOf(b, pulses) && b.start < endOf(a, pulses);

/** The slots of a plan; each of its pulses counts as one. */
export function slotCount({ lists, pulses }: PlanLists): number {
  const slots = lists.flatMap((list) => list.slots);
  return pulses ? slots.reduce((count, { length }) => count + pulseCount(length, pulses), 0) : slots.length;
}

type Stretch = Pick<PlannedSlot, 'start' | 'length'>;

const endOf = ({ start, length }: Stretch, pulses?: Pulses): number => start + spanOf(length, pulses);

export type SlotCheck = (slot: PlannedSlot, pulses?: Pulses) => Fault | undefined;

/** The first fault that a check finds, with its place. */
export function firstFault({ lists, pulses }: PlanLists, check: SlotCheck): Fault | undefined {
  const faultIn = ({ key, slots }: SlotList): Fault | undefined => {
    for (const slot of slots) {
      const fault = check(slot, pulses);
      if (fault) return [fault[0], fault[1], { list: key, slot: slot.number }];
    }
    return undefined;
  };
  return lists.reduce<Fault | undefined>((found, list) => found ?? faultIn(list), undefined);
}

export const pulseOverDuration: SlotCheck = ({ length }, pulses) =>
  pulses && pulses.on > length ? ['pulseOverDuration'] : undefined;

/** A valve doesn't open for a second or two. */
export const lastPulseTooShort: SlotCheck = ({ length }, pulses) => {
  const last = pulses ? length - (pulseCount(length, pulses) - 1) * pulses.on : MINDURSEC;
  return last < MINDURSEC ? ['lastPulseTooShort', last] : undefined;
};

const endsNextDay: SlotCheck = (slot, pulses) =>
  endOf(slot, pulses) > ADAYSECONDS ? [pulses ? 'pulsesEndNextDay' : 'endsNextDay'] : undefined;
