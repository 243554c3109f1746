import type { DeviceAt } from '@/app/garden/find-device';
import { markDone } from '@/app/screen/done-mark';
import { openPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import { plainCopy } from '@/app/values/plain-copy';
import { roundVolume } from '@/app/values/rounding';
import { remember } from '@/phone/memory';
import { mostPulses, mostSlots } from '@/plans/checks/limits';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { refusesPulses } from '@/plans/checks/refuse-pulses';
import type { SlotEntry } from '@/plans/modes/mode-traits';
import { modes } from '@/plans/modes/modes';
import { durationFault, toSeconds } from '@/plans/rules/durations';
import type { Fault } from '@/plans/rules/fault';
import { areOverlapping, slotOrPulseCount } from '@/plans/rules/plan-check';
import { nextDayFault, type Pulses } from '@/plans/rules/pulses';
import { plannedSlot, type AnySlot } from '@/plans/rules/slot-lists';
import { failSafeFault, volumeFault } from '@/plans/rules/volumes';
import { planColumns, planRows, type PlanViewRow, type SlotPosition } from '@/plans/stored/plan-view';
import { change } from '@/protocol/change';
import type { WateringType } from '@/protocol/records';
import { countSlots, draft, draftAt, type PlanDraft } from './draft';
import { ecoPulses } from './eco-settings';
import { editing } from './editing';

export interface EditSlotProps {
  slot: SlotPosition;
  /** The user has tapped on the slot's amount, so the cursor goes there. */
  isAmountTapped: boolean;
  close: () => void;
}

export interface OverlapNoticeProps {
  byVolume: boolean;
  columns: string[];
  row: PlanViewRow;
  close: () => void;
}

/** Puts the entered slot into the plan. False if the slot was refused; the user has read why. */
export function addSlot(): boolean {
  const plan = draft.value;
  if (!plan || !putSlot(plan.entry)) return false;
  plan.entryBefore = JSON.stringify(plan.entry);
  return true;
}

/** Puts the entry in the place of a slot of the plan. False if it was refused; the user has read why. */
export const changeSlot = (entry: SlotEntry, index: number): boolean => putSlot(entry, index);

export const editSlot = (slot: SlotPosition, isAmountTapped: boolean): void =>
  void openPopUp('edit-slot', { slot, isAmountTapped });

/** The entry for a slot of the plan. The slot may lack the seconds that its device takes by now. */
export function entryOf({ list, index }: SlotPosition): SlotEntry {
  const { entry, lists } = draft.value!;
  const { H, M, D = null, S = 0, volExp = null, fsDur = null } = lists[list][index];
  const time = entry.time.seconds === undefined ? { minutes: D } : { minutes: D, seconds: S };
  return { list, start: { hour: H, min: M }, time, volExp, fsDur };
}

export function removeSlot({ list, index }: SlotPosition): void {
  draft.value?.lists[list].splice(index, 1);
  afterChange();
  markDone('removeSlot');
}

/** Copies the slots of one day, or month, to others, in place of theirs. */
export function copySlots(from: string, to: string[]): void {
  const { lists } = draft.value!;
  for (const list of to) lists[list] = plainCopy(lists[from]);
  afterChange();
}

export function clearSlots(): void {
  if (!draft.value) return;
  emptyLists(draft.value);
  markDone('clearSlots');
}

/** A plan waters either by time or by volume, so slots of the other type are removed. */
export function changeWateringType(wType: WateringType): void {
  draft.value!.wType = wType;
  emptyLists(draft.value!);
}

function emptyLists(plan: PlanDraft): void {
  for (const slots of Object.values(plan.lists)) slots.length = 0;
  if (editing.ecoEndsWithSlots) plan.eco.status = false;
  change(plan.ownFields, modes[plan.mode].clearedFields?.());
}

function putSlot(entry: SlotEntry, replaced?: number): boolean {
  const [plan, at] = [draft.value, draftAt.value];
  if (!plan || !at || refusesSlot(plan, at, entry, replaced)) return false;
  const [slots, slot] = [plan.lists[entry.list], slotOf(plan, entry)];
  slots.splice(replaced ?? slots.length, replaced === undefined ? 0 : 1, slot);
  slots.sort(compareSlots);
  rememberAmounts(plan, slot);
  editing.slotAdded?.();
  afterChange();
  return true;
}

/** Tells the user the first thing that keeps a slot out of the plan, and answers true. */
function refusesSlot(plan: PlanDraft, at: DeviceAt, entry: SlotEntry, replaced?: number): boolean {
  const { mode, eco, lists } = plan;
  const start = entry.start.hour * 3600 + entry.start.min * 60;
  const refusesWhenFull = () => replaced === undefined && refusesFault(planFullFault(plan, at, lists[entry.list]));
  const refusesByMode = editing.refusesSlot ?? (() => !!modes[mode].refusesSlot?.(at, entry));
  return (
    refusesByMode(mode, at, entry) ||
    refusesFault(amountFault(plan, entry, start), entry) ||
    (mode !== 'T' && refusesWhenFull()) ||
    (!!draftPulses(plan) && refusesPulses(at, mode, eco, toSeconds(entry.time), start)) ||
    refusesOverlap(plan, entry, replaced) ||
    // In a seven-day plan each pulse counts as a slot, so the pulses have to be sound first.
    (mode === 'T' && refusesWhenFull())
  );
}

function amountFault({ wType }: PlanDraft, { time, fsDur, volExp }: SlotEntry, start: number): Fault | undefined {
  if (wType !== 'v') return durationFault(time) ?? nextDayFault({ start, length: toSeconds(time) });
  const fault = failSafeFault(fsDur) ?? volumeFault(volExp, accountVolumeUnit());
  return fault ?? (nextDayFault({ start, length: fsDur! * 60 }) && ['failSafeEndsNextDay']);
}

function refusesOverlap(plan: PlanDraft, entry: SlotEntry, replaced?: number): boolean {
  if (editing.mayOverlap?.(plan.mode) && !draftPulses(plan)) return false;
  const [slots, slot] = [plan.lists[entry.list], slotOf(plan, entry)];
  const hit = slots.find((other, index) => index !== replaced && areTogether(slot, other, draftPulses(plan)));
  if (hit) openOverlapNotice(plan, entry.list, hit);
  return !!hit;
}

/**
 * Checks whether there is room for one more slot. In a seven-day plan all days count together, and each pulse as a
 * slot.
 */
function planFullFault(plan: PlanDraft, { gateway, device }: DeviceAt, slots: AnySlot[]): Fault | undefined {
  const isWeek = plan.mode === 'T';
  const pulses = isWeek ? draftPulses(plan) : undefined;
  const counted = isWeek ? Object.values(plan.lists).flat() : slots;
  const most = pulses ? mostPulses(gateway, device, plan.mode) : mostSlots(device, plan.mode);
  const count = slotOrPulseCount({ lists: [{ key: '', slots: counted.map(plannedSlot) }], pulses });
  return count >= most ? ['planFull', most] : undefined;
}

function slotOf({ wType, mode }: PlanDraft, { date, start, time, volExp, fsDur }: SlotEntry): AnySlot {
  const begin = { ...date, H: start.hour, M: start.min };
  const elapsed = mode === 'D' && { e: false };
  if (wType === 'v') return { ...begin, ...elapsed, volExp: roundVolume(volExp!), fsDur: fsDur! };
  const seconds = time.seconds === undefined ? {} : { S: time.seconds! };
  return { ...begin, D: time.minutes!, ...seconds, ...elapsed };
}

const draftPulses = ({ wType, eco }: PlanDraft): Pulses | undefined => (wType === 'd' ? ecoPulses(eco) : undefined);

const isSameDay = (a: AnySlot, b: AnySlot): boolean => a.Y === b.Y && a.X === b.X && a.Z === b.Z;

const areTogether = (a: AnySlot, b: AnySlot, pulses?: Pulses): boolean =>
  isSameDay(a, b) && areOverlapping(plannedSlot(a, 0), plannedSlot(b, 0), pulses);

/** Sorts slots by their start; those of a calendar plan first by their date. */
function compareSlots(a: AnySlot, b: AnySlot): number {
  const field = (['Y', 'X', 'Z', 'H', 'M'] as const).find((name) => a[name] !== b[name]);
  return field ? a[field]! - b[field]! : 0;
}

function afterChange(): void {
  const plan = draft.value!;
  plan.touched = true;
  if (editing.ecoEndsWithSlots && !countSlots(plan)) plan.eco.status = false;
}

/** The next slot of a plan in this mode starts with these amounts. */
function rememberAmounts({ mode }: PlanDraft, { D, S, volExp, fsDur }: AnySlot): void {
  const { duration, volume, failSafe } = modes[mode].memoryKeys;
  const amounts = { [duration]: D, [`${duration}sec`]: S, [volume]: volExp, [failSafe]: fsDur };
  for (const [key, amount] of Object.entries(amounts)) {
    if (amount !== undefined) remember(key, String(amount));
  }
}

function openOverlapNotice({ mode, wType }: PlanDraft, list: string, hit: AnySlot): void {
  const byVolume = wType === 'v';
  const row = planRows(mode, { [list]: [hit] }).find(({ slot }) => slot)!;
  openPopUp('overlap-notice', { byVolume, columns: planColumns(mode, byVolume), row });
}
