import { MINDURSEC } from '@/protocol/limits';
import type { VolumeUnit } from '@/protocol/users';
import type { Fault } from './fault';
import {
  eachList,
  firstFault,
  limitFault,
  nextSlotFault,
  overlapFault,
  slotOrPulseCount,
  toCome,
  type SlotCheck,
} from './plan-check';
import { lastPulseFault, nextDayFault, pulseCount, pulseLengthFault } from './pulses';
import type { PlanLists, PlannedSlot } from './slot-lists';
import { volumeFault } from './volumes';

/** Checks whether a plan still goes together on a hot day, when the gateway makes its waterings longer by a factor. */
export function heatFault(plan: PlanLists, factor: number, most: number): Fault | undefined {
  if (plan.wType === 'v') return undefined;
  return (plan.mode === 'D' ? hotDatesFault : hotDaysFault)(scaled(plan, factor), most);
}

/**
 * Checks whether each watering is still long enough on a cold day, when the gateway makes it shorter; `shortest` in
 * seconds.
 */
export function coldFault(plan: PlanLists, factor: number, shortest: number, unit: VolumeUnit): Fault | undefined {
  const tooShort: SlotCheck = (slot, pulses) => {
    if (isByVolume(slot)) return volumeFault(times(slot.volume!, factor), unit);
    if (pulses) return pulseLengthFault(slot, pulses) ?? lastPulseFault(slot, pulses);
    return slot.length < shortest ? ['durationTooShort', shortest] : undefined;
  };
  const round = shortest > MINDURSEC ? downToMinutes : Math.round;
  return firstFault(toCome(scaled(plan, factor, round)), tooShort);
}

/** A plan with longer or shorter waterings; the fail-safe time of a watering by volume stays. */
export const scaled = (plan: PlanLists, factor: number, round = Math.round): PlanLists =>
  eachList(plan, (slots) =>
    slots.map((slot) => (isByVolume(slot) ? slot : { ...slot, length: round(times(slot.length, factor)) })),
  );

/** Checks each day, or each month, by itself. The days of a week also count together. */
function hotDaysFault(plan: PlanLists, most: number): Fault | undefined {
  const slotFault: SlotCheck = (slot, pulses, next) =>
    (next ? nextSlotFault(slot, pulses, next) : nextDayFault(slot, pulses)) ?? lastPulseFault(slot, pulses);
  let total = 0;
  for (const list of plan.lists) {
    const day = { ...plan, lists: [list] };
    const count = slotOrPulseCount(day);
    total += count;
    const fault: Fault | undefined =
      firstFault(day, slotFault) ??
      (plan.pulses && count > most ? ['tooManySlots', most, { list: list.key }] : undefined) ??
      (plan.mode === 'T' ? limitFault(total, most) : undefined);
    if (fault) return fault;
  }
  return undefined;
}

/** Checks those slots of a calendar plan that are still to come, one after the other. */
function hotDatesFault(plan: PlanLists, most: number): Fault | undefined {
  let total = 0;
  const slotFault: SlotCheck = (slot, pulses) => {
    if (pulses) total += pulseCount(slot.length, pulses);
    return nextDayFault(slot, pulses) ?? limitFault(total, most) ?? lastPulseFault(slot, pulses);
  };
  return firstFault(toCome(plan), slotFault) ?? overlapFault(plan);
}

const isByVolume = ({ volume }: PlannedSlot): boolean => volume !== undefined;

/** Multiplies without the error of binary fractions: a tenth of ten minutes must not come out just short of one. */
const times = (amount: number, factor: number): number => Number((amount * factor).toFixed(6));

const downToMinutes = (seconds: number): number => seconds - (seconds % 60);
