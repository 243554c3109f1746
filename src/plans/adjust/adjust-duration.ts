import { computed } from 'vue';
import { selectDevice } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel, type Panel } from '@/app/screen/panels';
import { plainCopy } from '@/app/values/plain-copy';
import { takesSeconds } from '@/plans/checks/limits';
import {
  listKeys,
  planAt,
  plannedSlot,
  slotsIn,
  type AnyPlan,
  type AnySlot,
  type PlannedSlot,
} from '@/plans/rules/slot-lists';
import { planHandle, type PlanHandle } from '@/plans/stored/plan-handle';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { adjustedLength, baseLength, offsetLimits, type Adjustment } from './adjust-rules';

/** A plan whose waterings are made longer or shorter all at once. */
interface Adjuster extends Adjustment {
  handle: PlanHandle;
  mode: PlanMode;
  /** The plan as it was stored, and the adjustment that it contains: each change starts from here. */
  stored: AnyPlan;
  contained: Adjustment;
  /** Each plan that this page has sent, and what the server made of it: the device's record may hold any of them. */
  sentAs: AnyPlan[];
  inSeconds: boolean;
}

const state = mainState((): { open?: Adjuster } => ({}));

export const adjuster = computed(() => state.open);

/** The plan as it would be saved now. */
export const adjustedPlan = computed<AnyPlan>(() => {
  const { mode, stored, contained, adjTy, offset, inSeconds } = state.open!;
  const isSameType = adjTy === contained.adjTy;
  if (isSameType && offset === contained.offset) return stored;
  // By minutes, only the difference is added to the stored plan. The plan without any adjustment could be wrong, as the
  // record may hold an old offset that doesn't belong to its slots.
  const [from, by] = isSameType && !adjTy ? [stored, offset - contained.offset] : [basePlan.value, offset];
  return withLengths(mode, from, (slot) => adjustedLength(slot, { adjTy, offset: by }, inSeconds));
});

/** The smallest and the largest offset. The present one is always allowed. */
export const adjustLimits = computed(() => {
  const { mode, contained, adjTy, inSeconds } = state.open!;
  const slots = listKeys[mode].flatMap((key) => slotsIn(basePlan.value, key)).filter(takesPart);
  const { floor, ceil } = offsetLimits(slots.map(plannedSlot), adjTy, inSeconds);
  const present = adjTy === contained.adjTy ? contained.offset : 0;
  return { floor: Math.min(floor, present), ceil: Math.max(ceil, present) };
});

/** The plan without any adjustment. */
const basePlan = computed<AnyPlan>(() => {
  const { mode, stored, contained, inSeconds } = state.open!;
  return contained.offset
    ? withLengths(mode, stored, ({ length }) => baseLength(length, contained, inSeconds))
    : stored;
});

/** Where the plans of a mode are adjusted. */
export const adjustPanels: Record<PlanMode, Panel> = {
  T: 'adjustSevenDayDuration',
  D: 'adjustCalendarDuration',
  O: 'adjustOddEvenDuration',
  I: 'adjustIntervalDuration',
  Y: 'adjustMonthDuration',
};

export function openAdjuster(mode: PlanMode, device: EndDeviceRecord, index: number): void {
  const stored = plainCopy(planAt(device, mode, index));
  if (!stored) return;
  const adjTy = !!device.adjTy;
  const contained = { adjTy, offset: offsetOf(stored, adjTy) };
  state.open = {
    handle: planHandle(device, mode, index),
    mode,
    stored,
    contained,
    sentAs: [],
    inSeconds: takesSeconds(device),
    ...contained,
  };
  selectDevice(device);
  openPanel(adjustPanels[mode]);
}

export function setOffset(offset: number): void {
  const { floor, ceil } = adjustLimits.value;
  state.open!.offset = Math.min(ceil, Math.max(floor, offset));
}

/** The other type starts without any adjustment. */
export const changeAdjustType = (adjTy: boolean): void => void change(state.open, { adjTy, offset: 0 });

export function closeAdjuster(): void {
  if (state.open) closePanel(adjustPanels[state.open.mode]);
}

/** A plan with other durations, in seconds. */
function withLengths(mode: PlanMode, plan: AnyPlan, lengthOf: (slot: PlannedSlot) => number): AnyPlan {
  const withLength = (slot: AnySlot): AnySlot => {
    if (!takesPart(slot)) return slot;
    const length = lengthOf(plannedSlot(slot, 0));
    const seconds = slot.S === undefined && !(length % 60) ? {} : { S: length % 60 };
    return { ...slot, D: Math.floor(length / 60), ...seconds } as AnySlot;
  };
  return { ...plan, ...Object.fromEntries(listKeys[mode].map((key) => [key, slotsIn(plan, key).map(withLength)])) };
}

/** Waterings that are over, and those by volume, are not adjusted. */
const takesPart = ({ e, volExp }: AnySlot): boolean => !e && volExp === undefined;

/** 0 if a record has no number, or a percentage that would leave nothing of its waterings. */
function offsetOf({ adjDur, adjPer }: AnyPlan, adjTy: boolean): number {
  const offset = Math.trunc(Number(adjTy ? adjPer : adjDur)) || 0;
  return adjTy && offset <= -100 ? 0 : offset;
}
