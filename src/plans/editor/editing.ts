import type { DeviceAt } from '@/app/garden/find-device';
import { phoneOffline, type Guard } from '@/app/link/guards';
import type { SlotEntry } from '@/plans/modes/mode-traits';
import type { AnyPlan } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';

interface Editing {
  /** The keys of the texts on the first and the last button. */
  cancelText: 'cancel' | 'discard';
  saveText: 'save' | 'activate';
  /** What the last button does in place of saving. */
  finish?: () => void;
  /** Keeps the editor of a seven-day or month plan closed while the plan couldn't be sent. */
  cutOff: Guard;
  /** Tells the user why a stored plan can't be edited, and answers true. */
  refusesPlan?: (mode: PlanMode, plan: AnyPlan) => boolean;
  /** Takes the place of the check that a mode has for its slots. */
  refusesSlot?: (mode: PlanMode, at: DeviceAt, entry: SlotEntry) => boolean;
  /** Whether slots without pulses may overlap. */
  mayOverlap?: (mode: PlanMode) => boolean;
  slotAdded?: () => void;
  /** The eco switch was turned, or one of its fields left. */
  ecoChanged?: () => void;
  /** A plan without slots has no eco watering either. */
  ecoEndsWithSlots: boolean;
  /** An eco slot is tested against the room in its gateway as soon as it is added. */
  testsRoom: boolean;
}

/** How the editors of all modes work; a page whose plans don't go to the server sets its own. */
export const editing: Editing = {
  cancelText: 'cancel',
  saveText: 'save',
  cutOff: phoneOffline,
  ecoEndsWithSlots: true,
  testsRoom: true,
};
