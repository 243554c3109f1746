/*
 * Checks when two interval plans water on one day and which of their slots then collide, with
 * cases on both sides of the limit.
 */
import { expect, test } from 'vitest';
import type { IntervalPlanRecord } from '@/protocol/records';
import { intervalPlan, slot } from '../../../cloud/records';
import { haveCommonDay, meetingSlots } from './interval-overlap';

const on = (interval: number, Z?: number) => intervalPlan({ interval, ...(Z && { Y: 2026, X: 3, Z }) });

// Starts must differ by a multiple of the intervals' common divisor: 2 and 4 share 2, so starts
// one day apart never meet.
test.each([
  [on(3, 1), on(5, 2), true],
  [on(2, 1), on(4, 2), false],
  [on(2, 1), on(4, 3), true],
  [on(4, 3), on(2, 1), true],
  [on(4), on(2, 1), false],
])('plans every so many days meet if their days do: %#', (a, b, meet) => {
  expect(haveCommonDay(a, b)).toBe(meet);
});

const eco = { eco: true, ecoOn: 3, ecoOff: 2 };
const tenMinutes = { slot: [slot(10, 0, 10)] };

// Ten minutes in pulses of 3 make four pulses and three pauses of 2, so they end at 10:16. The
// factor 1.25 moves 10:10 to 10:12:30, but leaves a fail-safe time alone.
test.each<[Partial<IntervalPlanRecord>, [hour: number, minute: number], number, [number, number] | undefined]>([
  [tenMinutes, [10, 10], 1, undefined],
  [tenMinutes, [10, 9], 1, [0, 0]],
  [{ ...tenMinutes, ...eco }, [10, 15], 1, [0, 0]],
  [{ ...tenMinutes, ...eco }, [10, 16], 1, undefined],
  [tenMinutes, [10, 12], 1.25, [0, 0]],
  [{ slot: [slot(9, 0, 1), { H: 10, M: 0, volExp: 5, fsDur: 10 }], wType: 'v' }, [10, 9], 1.25, [1, 0]],
  [{ slot: [{ H: 10, M: 0, volExp: 5, fsDur: 10 }], wType: 'v' }, [10, 12], 1.25, undefined],
])('%o and a slot at %o, with longer waterings by the factor %d, meet at %o', (plan, [H, M], factor, hit) => {
  const other = intervalPlan({ slot: [slot(H, M, 5)] });
  expect(meetingSlots(intervalPlan(plan), other, factor)).toEqual(hit);
});
