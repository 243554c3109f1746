import { pulseCount, type Pulses } from '@/plans/rules/pulses';
import { months, planAt, planLists, weekdays, type AnyPlan, type PlannedSlot } from '@/plans/rules/slot-lists';
import { scaled } from '@/plans/rules/temperature';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { DAY, partsOf, wallTime, type WallTime } from '@/services/wall-time';

/** Water runs without a pause: seconds since midnight, and how long. */
export interface PlanPiece {
  start: number;
  length: number;
  /** It ends with this volume, after its length at the latest. */
  volume?: number;
}

/** When a device waters on each of these days, by the plans that it keeps to now. */
export function plannedPieces(device: EndDeviceRecord, days: readonly WallTime[]): PlanPiece[][] {
  const mode = device.currentMode;
  if (mode === 'N' || mode === 'M' || mode === 'Z') return days.map(() => []);
  const plans = plansKept(device, mode).map((plan) => ({
    plan,
    ...scaled(planLists(mode, plan), temperatureFactor(device)),
  }));
  return days.map((day) =>
    plans.flatMap(({ plan, lists, pulses }) => {
      const today = listOn(mode, plan, day);
      const slots = lists.find(({ key }) => key === today)?.slots ?? [];
      return slots.flatMap((slot) => extraEcoSlotsForOneDay(slot, pulses));
    }),
  );
}

/** The key of the list by which a plan waters on a day; none on a day without water. */
export function listOn(mode: PlanMode, plan: AnyPlan, day: WallTime): string | undefined {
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
      return isInterval(plan, day) ? '' : undefined;
  }
}

/** A plan without a start date was never activated. */
function isInterval({ Y = 0, X = 0, Z = 0, interval = 0 }: AnyPlan, day: WallTime): boolean {
  const passed = (day - wallTime({ Y, X, Z })) / DAY;
  return Y > 2000 && passed >= 0 && passed % interval === 0;
}

/** Only interval plans go side by side; older gateways know one, and don't mark it. */
function plansKept(device: EndDeviceRecord, mode: PlanMode): AnyPlan[] {
  const { intervalMode } = device;
  if (mode === 'I') return intervalMode.filter(({ act }) => act || intervalMode.length === 1);
  return [planAt(device, mode, mode === 'T' ? device.timerIndex : 0) ?? []].flat();
}

/** More water in the heat, less when it is cool: as the running plan does now. */
function temperatureFactor({ tcwpf, tchp = 0, tclp = 0 }: EndDeviceRecord): number {
  if (tcwpf === 1 && tchp > 0) return 1 + tchp;
  return tcwpf === 2 && tclp > 0 ? 1 - tclp : 1;
}

/** The pulses of a watering, which runs in one piece without eco and by volume. */
function extraEcoSlotsForOneDay({ start, length, volume }: PlannedSlot, pulses?: Pulses): PlanPiece[] {
  if (!pulses || volume !== undefined) return [{ start, length, volume }];
  const { on, off } = pulses;
  return Array.from({ length: pulseCount(length, pulses) }, (_, index) => ({
    start: start + index * (on + off),
    length: Math.min(on, length - index * on),
  }));
}
