import { isPlanMode } from '@/devices/list/work-mode';
import { MOST_DAILY_PULSES, pulseCount, type Pulses } from '@/plans/rules/pulses';
import { chosenPlans, planLists, startDateOf, type AnyPlan, type PlannedSlot } from '@/plans/rules/slot-lists';
import { scaled } from '@/plans/rules/temperature';
import type { PlanMode } from '@/protocol/device-types';
import { months, weekdays } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { DAY, partsOf, wallTime, type WallTime } from '@/services/wall-time';

/** A stretch of water without a pause, in seconds; `start` counts from midnight. */
export interface PlanPiece {
  start: number;
  length: number;
  /** The watering ends with this volume, or after its length at the latest. */
  volume?: number;
}

/** When a device waters on each of these days, by the plans that it keeps to now. */
export function plannedPieces(device: EndDeviceRecord, days: readonly WallTime[]): PlanPiece[][] {
  const mode = device.currentMode;
  if (!isPlanMode(mode)) return days.map(() => []);
  const plans = chosenPlans(device, mode).map((plan) => ({
    plan,
    ...scaled(planLists(mode, plan), temperatureFactor(device)),
  }));
  return days.map((day) =>
    plans.flatMap(({ plan, lists, pulses }) => {
      const listKey = listOn(mode, plan, day);
      const slots = lists.find(({ key }) => key === listKey)?.slots ?? [];
      return slots.flatMap((slot) => piecesOf(slot, pulses));
    }),
  );
}

/** The key of the list by which a plan waters on a day; undefined on a day without water. */
function listOn(mode: PlanMode, plan: AnyPlan, day: WallTime): string | undefined {
  const { Y, X, Z, weekday } = partsOf(day);
  switch (mode) {
    case 'T':
      return weekdays[(weekday + 6) % 7];
    case 'Y':
      return months[X - 1];
    case 'D':
      return [Y, X, Z].join('-');
    case 'O':
      return (Z % 2 === 0) === !!plan.date ? '' : undefined;
    case 'I':
      return isIntervalDay(plan, day) ? '' : undefined;
  }
}

function isIntervalDay(plan: AnyPlan, day: WallTime): boolean {
  const start = startDateOf(plan);
  if (!start) return false;
  const passed = (day - wallTime(start)) / DAY;
  return passed >= 0 && passed % (plan.interval ?? 0) === 0;
}

/** The factor by which the running plan waters longer in the heat, or shorter in the cold, at present. */
function temperatureFactor({ tcwpf, tchp = 0, tclp = 0 }: EndDeviceRecord): number {
  if (tcwpf === 1 && tchp > 0) return 1 + tchp;
  return tcwpf === 2 && tclp > 0 ? 1 - tclp : 1;
}

/** The pulses of a watering. Without eco, or by volume, it runs in one piece. */
function piecesOf({ start, length, volume }: PlannedSlot, pulses?: Pulses): PlanPiece[] {
  if (!pulses || volume !== undefined) return [{ start, length, volume }];
  const { on, off } = pulses;
  // A plan that another program has saved may ask for any number, and would freeze the screen.
  const count = Math.min(pulseCount(length, pulses), MOST_DAILY_PULSES);
  return Array.from({ length: count }, (_, index) => ({
    start: start + index * (on + off),
    length: Math.min(on, length - index * on),
  }));
}
