import type { VolumeUnit } from '@/protocol/users';
import type { Fault } from './fault';
import {
  firstFault,
  lastPulseTooShort,
  overlapCheck,
  planCheck,
  pulseOverDuration,
  type SlotCheck,
} from './plan-check';
import type { PlanLists, PlannedSlot } from './slot-lists';
import { checkVolExp } from './volumes';

/** Whether a plan still goes together on a hot day, when the gateway makes its waterings longer by a factor. */
export function tchSlotCheck(plan: PlanLists, factor: number, most: number): Fault | undefined {
  if (plan.lists.some(({ slots }) => slots.some(isByVolume))) return undefined;
  const hot = scaled(plan, factor);
  // Pauses may let a slot run on that counts as elapsed.
  return planCheck(toCome(hot), most) ?? (hot.pulses ? overlapCheck(hot) : undefined);
}

/** Whether each watering is still long enough on a cold day, when the gateway makes it shorter; `shortest` in seconds. */
export function tclSlotCheck(plan: PlanLists, factor: number, shortest: number, unit: VolumeUnit): Fault | undefined {
  const tooShort: SlotCheck = (slot, pulses) => {
    if (isByVolume(slot)) return checkVolExp(slot.volume! * factor, unit);
    if (pulses) return pulseOverDuration(slot, pulses) ?? lastPulseTooShort(slot, pulses);
    return slot.length < shortest ? ['durationTooShort', shortest] : undefined;
  };
  return firstFault(toCome(scaled(plan, factor)), tooShort);
}

const isByVolume = ({ volume }: PlannedSlot): boolean => volume !== undefined;

const eachSlot = (plan: PlanLists, change: (slots: PlannedSlot[]) => PlannedSlot[]): PlanLists => ({
  ...plan,
  lists: plan.lists.map((list) => ({ ...list, slots: change(list.slots) })),
});

/** A plan with longer or shorter waterings; the fail-safe time of a watering by volume stays. */
export const scaled = (plan: PlanLists, factor: number): PlanLists =>
  eachSlot(plan, (slots) =>
    slots.map((slot) => (isByVolume(slot) ? slot : { ...slot, length: Math.round(slot.length * factor) })),
  );

const toCome = (plan: PlanLists): PlanLists => eachSlot(plan, (slots) => slots.filter(({ elapsed }) => !elapsed));
