import { computed } from 'vue';
import { mainState } from '@/app/main-state';
import { closePanel, openPanel, type Panel } from '@/app/panels';
import { selectDevice } from '@/app/shown';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { adjustedLength, baseLength, offsetLimits, type Adjustment } from './adjust-rules';
import { takesSeconds } from './limits';
import { listKeys, planAt, plannedSlot, slotsIn, type AnyPlan, type AnySlot } from './rules/slot-lists';

/** A plan whose waterings are made longer or shorter all at once. */
interface Adjuster extends Adjustment {
  device: string;
  mode: PlanMode;
  index: number;
  /** The plan as it was stored. */
  stored: AnyPlan;
  /** The same without any adjustment: each change starts from here, so that none adds to the one before. */
  base: AnyPlan;
  inSeconds: boolean;
}

const state = mainState((): { open?: Adjuster } => ({}));

export const adjustDuration = computed(() => state.open);

/** The plan as it would be saved now. */
export const adjustedPlan = computed<AnyPlan>(() => {
  const { mode, base, inSeconds } = state.open!;
  return adjusted(mode, base, state.open!, inSeconds);
});

/** The smallest and the largest offset. */
export const adjustLimits = computed(() => {
  const { mode, base, adjTy, inSeconds } = state.open!;
  const slots = listKeys[mode].flatMap((key) => slotsIn(base, key)).filter(takesPart);
  return offsetLimits(slots.map(plannedSlot), adjTy, inSeconds);
});

/** Where the plans of a mode are adjusted. */
export const adjustPanels: Record<PlanMode, Panel> = {
  T: 'adjustSevenDayDuration',
  D: 'adjustCalendarDuration',
  O: 'adjustOddEvenDuration',
  I: 'adjustIntervalDuration',
  Y: 'adjustMonthDuration',
};

export function adjustTimer(mode: PlanMode, device: EndDeviceRecord, index: number): void {
  const found = planAt(device, mode, index);
  if (!found) return;
  const stored = JSON.parse(JSON.stringify(found)) as AnyPlan;
  const [inSeconds, adjTy] = [takesSeconds(device), !!device.adjTy];
  const adjustment = { adjTy, offset: offsetOf(stored, adjTy) };
  const base = baseOf({ device: device.macaddr, mode, index, stored, inSeconds, ...adjustment });
  state.open = { device: device.macaddr, mode, index, stored, base, inSeconds, ...adjustment };
  selectDevice(device);
  openPanel(adjustPanels[mode]);
}

export function setOffset(offset: number): void {
  const { floor, ceil } = adjustLimits.value;
  state.open!.offset = Math.min(ceil, Math.max(floor, offset));
}

/** The other type starts without any adjustment. */
export const changeAdjustType = (adjTy: boolean): void => void Object.assign(state.open!, { adjTy, offset: 0 });

export function discardAdjustDuration(): void {
  if (state.open) closePanel(adjustPanels[state.open.mode]);
}

/** Rounded durations don't tell what they were made from: this phone keeps that, for the next adjustment. */
export function rememberBase({ device, mode, index, base }: Adjuster): void {
  localStorage.setItem(baseKey(device, mode, index), lengthsOf(mode, base).join());
}

const baseKey = (device: string, mode: PlanMode, index: number): string => `baseDurations${device}${mode}${index}`;

/** The remembered durations, if the stored ones come from them; else what the stored ones tell. */
function baseOf({ device, mode, index, stored, inSeconds, adjTy, offset }: Omit<Adjuster, 'base'>): AnyPlan {
  if (!offset) return stored;
  const adjustment = { adjTy, offset };
  const kept = (localStorage.getItem(baseKey(device, mode, index)) ?? '').split(',').map(Number);
  const remembered = withLengths(mode, stored, (slot, number) => kept[number] || slot.length);
  const again = adjusted(mode, remembered, adjustment, inSeconds);
  const isOrigin = String(lengthsOf(mode, again)) === String(lengthsOf(mode, stored));
  return isOrigin ? remembered : withLengths(mode, stored, ({ length }) => baseLength(length, adjustment, inSeconds));
}

const adjusted = (mode: PlanMode, base: AnyPlan, adjustment: Adjustment, inSeconds: boolean): AnyPlan =>
  withLengths(mode, base, (slot) => adjustedLength(slot, adjustment, inSeconds));

const lengthsOf = (mode: PlanMode, plan: AnyPlan): number[] =>
  listKeys[mode].flatMap((key) => slotsIn(plan, key).map((slot, index) => plannedSlot(slot, index).length));

/** A plan with other durations, in seconds; `number` counts all its slots. */
function withLengths(
  mode: PlanMode,
  plan: AnyPlan,
  lengthOf: (slot: { start: number; length: number }, number: number) => number,
): AnyPlan {
  let number = 0;
  const change = (slot: AnySlot): AnySlot => {
    const length = lengthOf(plannedSlot(slot, 0), number++);
    if (!takesPart(slot)) return slot;
    const seconds = slot.S === undefined && !(length % 60) ? {} : { S: length % 60 };
    return { ...slot, D: Math.floor(length / 60), ...seconds } as AnySlot;
  };
  return { ...plan, ...Object.fromEntries(listKeys[mode].map((key) => [key, slotsIn(plan, key).map(change)])) };
}

/** What is over stays as it was. */
const takesPart = ({ e, volExp }: AnySlot): boolean => !e && volExp === undefined;

/** None where a record has no number, or one that leaves nothing. */
function offsetOf({ adjDur, adjPer }: AnyPlan, adjTy: boolean): number {
  const offset = Math.trunc(Number(adjTy ? adjPer : adjDur)) || 0;
  return adjTy && offset <= -100 ? 0 : offset;
}
