import type { IntervalPlanRecord } from '@/protocol/records';
import { DAY, wallTime } from '@/services/wall-time';
import { areOverlapping } from './plan-check';
import { spanOf } from './pulses';
import { planLists, type PlanLists } from './slot-lists';
import { scaled } from './temperature';

const gcd = (a: number, b: number): number => (b ? gcd(b, a % b) : a);

/**
 * Whether two interval plans ever water on the same day. If a plan has no start date yet, the answer is true only if
 * they do so whatever date it gets.
 */
export function haveCommonDay(a: IntervalPlanRecord, b: IntervalPlanRecord): boolean {
  const common = gcd(a.interval, b.interval);
  const [start, otherStart] = [startDay(a), startDay(b)];
  return common === 1 || (start - otherStart) % common === 0;
}

/**
 * The positions of the first slots of two plans that meet on a common day; heat makes waterings longer by the factor.
 */
export function meetingSlots(
  plan: IntervalPlanRecord,
  other: IntervalPlanRecord,
  factor = 1,
): [slot: number, otherSlot: number] | undefined {
  const [slots, otherSlots] = [plan, other].map((one) => stretches(scaled(planLists('I', one), factor)));
  for (const [index, slot] of slots.entries()) {
    const hit = otherSlots.findIndex((otherSlot) => areOverlapping(slot, otherSlot));
    if (hit >= 0) return [index, hit];
  }
  return undefined;
}

/** `NaN` for a plan that was never activated. */
const startDay = ({ Y = NaN, X = NaN, Z = NaN }: IntervalPlanRecord): number => wallTime({ Y, X, Z }) / DAY;

/** The slots with their pauses included, as each plan has pulses of its own. */
const stretches = ({ lists, pulses }: PlanLists) =>
  lists[0].slots.map(({ start, length }) => ({ start, length: spanOf(length, pulses) }));
