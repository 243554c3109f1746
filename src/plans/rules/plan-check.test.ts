/*
 * Tries the rules on whether the slots of a plan go together, as stored, on hot and cold days, and
 * behind a master valve. Small helpers build a plan in its stored form and pass it through
 * `planLists`, so the change to seconds is exercised along with the rules. Faults are compared as
 * short strings of name, value, list and slot number. Many cases come in pairs around a limit, one
 * that just fits and one that just doesn't.
 */
import { expect, test } from 'vitest';
import type { EndDeviceRecord, WateringSlot } from '@/protocol/records';
import { device, slot } from '../../../cloud/records';
import type { Fault } from './fault';
import { areOverlapping, calendarFault, overlapFault, planFault, slotOrPulseCount } from './plan-check';
import { planAt, planLists, plannedSlot, type AnyPlan } from './slot-lists';
import { coldFault, heatFault } from './temperature';
import { shortestZoneWatering, zoneValveFault } from './zone-valve';

/**
 * The times go into the seconds fields with the minutes at 0, so both arguments are seconds.
 */
const eco = (on: number, off: number) => ({ eco: true, ecoOn: 0, ecoOnS: on, ecoOff: 0, ecoOffS: off });
const day = (slots: WateringSlot[], settings: AnyPlan = {}) =>
  planLists('O', { slot: slots, wType: 'd', ...settings } as AnyPlan);
/**
 * Falsy parts drop out, among them the empty list key of plans whose days are all alike:
 * `slotsOverlap,1` names slot 1 without a list.
 */
const told = (fault?: Fault) =>
  fault && [fault[0], fault[1], fault[2]?.list, fault[2]?.slot].filter((one) => one).join();

const eight = slot(8, 0, 30);
test.each([
  [slot(7, 30, 30), false],
  [slot(7, 31, 30), true],
  [slot(8, 0, 1), true],
  [slot(8, 29, 1), true],
  [slot(8, 30, 1), false],
  [slot(7, 59, 0, 59), false],
  [slot(7, 59, 1, 1), true],
])('a slot %o overlaps 08:00 for 30 min: %s', (other, result) => {
  const [a, b] = [eight, other].map(plannedSlot);
  // Both orders are tried, as overlapping must not depend on which slot comes first.
  expect([areOverlapping(a, b), areOverlapping(b, a)]).toEqual([result, result]);
});

// With pulses of 180 s and pauses of 120 s, 600 s become four pulses and three pauses, 960 s in
// all, so the slot from 08:00 ends at 08:16, past 08:10. For the count, 60 + 41 pulses exceed 100,
// while 60 + 40 are just allowed.
test.each([
  ['fits', [slot(8, 0, 10), slot(8, 10, 5)], {}, undefined],
  ['reaches into the next with its pauses', [slot(8, 0, 10), slot(8, 10, 5)], eco(180, 120), 'slotsOverlap,1'],
  ['waters less than one pulse', [slot(8, 0, 10), slot(9, 0, 2)], eco(180, 120), 'pulseOverDuration,2'],
  ['ends on the next day with its pauses', [slot(23, 50, 8)], eco(120, 120), 'pulsesEndNextDay,1'],
  ['ends with too short a pulse', [slot(8, 0, 10), slot(9, 0, 1, 2)], eco(60, 60), 'lastPulseTooShort,2,2'],
  ['holds too many pulses', [slot(8, 0, 60), slot(12, 0, 41)], eco(60, 1), 'tooManySlots,100'],
  ['holds just enough', [slot(8, 0, 60), slot(12, 0, 40)], eco(60, 1), undefined],
  ['waters by volume', [{ H: 8, M: 0, volExp: 5, fsDur: 30 }], { wType: 'v', ...eco(7200, 60) }, undefined],
] as [string, WateringSlot[], AnyPlan, string | undefined][])('a plan that %s', (_, slots, settings, fault) => {
  expect(told(planFault(day(slots, settings), 100))).toBe(fault);
});

const date = { Y: 2026, X: 6, e: false };
const calendar = (first: object, fields: Partial<EndDeviceRecord> = {}) => {
  // `first` is spread last so that a test can override any field of the first slot. That slot ends
  // at 23:59, and the other two touch at 00:10 on the next date.
  const delayMode = [
    { ...date, Z: 1, ...slot(23, 0, 59), ...first },
    { ...date, Z: 2, ...slot(0, 0, 10) },
    { ...date, Z: 2, ...slot(0, 10, 50) },
  ];
  const stored = device({ delayMode, dwType: 'd', ...fields });
  return planLists('D', planAt(stored, 'D', 0)!);
};

test('only slots of one date are compared, and are counted through the whole calendar', () => {
  expect(planFault(calendar({}), 100)).toBeUndefined();
  const pulses = { dEco: true, dEcoOn: 5, dEcoOff: 1 };
  // `overlapFault` is called directly because `planFault` would stop earlier: with 11 pauses the
  // 59 minutes from 23:00 pass midnight. The slot at 00:00 gets one pause, ends at 00:11 and meets
  // the third.
  expect(told(overlapFault(calendar({}, pulses)))).toBe('slotsOverlap,2026-6-2,2');
});

test('a slot that has run out must be sound to be stored, but keeps no plan from being adjusted', () => {
  const plan = calendar({ e: true }, { dEco: true, dEcoOn: 10, dEcoOff: 1 });
  // The elapsed slot takes 59 + 5 minutes and ends at 00:04. `calendarFault` looks at it, while
  // `planFault` leaves elapsed slots out of its midnight check.
  expect([told(calendarFault(plan, 100)), planFault(plan, 100)]).toEqual(['pulsesEndNextDay,2026-6-1,1', undefined]);
});

test('a week counts as a whole', () => {
  const [Mo, We] = [[slot(8, 0, 2, 30)], [slot(8, 0, 1), slot(9, 0, 1)]];
  expect(slotOrPulseCount(planLists('T', { Mo, We } as AnyPlan))).toBe(3);
  // Monday's 150 s round up to three pulses, and Wednesday adds one for each of its two slots.
  expect(slotOrPulseCount(planLists('T', { Mo, We, ...eco(60, 60) } as AnyPlan))).toBe(5);
});

// 50 minutes times 1.2 are exactly an hour: that may touch a slot at 11:00, but from 23:00 it
// already counts as the next day. 120 s times 1.01 round to 121 s, leaving a third pulse of 1 s.
test.each([
  ['ends as the next begins', [slot(10, 0, 50), slot(11, 0, 5)], {}, 1.2, undefined],
  ['reaches into the next', [slot(10, 0, 50), slot(11, 0, 5)], {}, 1.21, 'slotsOverlap,1'],
  ['passes midnight', [slot(23, 0, 50)], {}, 1.2, 'endsNextDay,1'],
  ['gets a pulse of a second', [slot(8, 0, 2)], eco(60, 60), 1.01, 'lastPulseTooShort,1,1'],
  ['waters by volume', [{ H: 23, M: 0, volExp: 5, fsDur: 50 }], { wType: 'v' }, 11, undefined],
] as [string, WateringSlot[], AnyPlan, number, string | undefined][])(
  'on a hot day a plan that %s',
  (_, slots, settings, factor, fault) => {
    expect(told(heatFault(day(slots, settings), factor, 100))).toBe(fault);
  },
);

// The shortest time also decides the rounding: 540 s times 0.89 are 480.6 s, cut to 480 at a
// minimum of 60, but rounded to 481 at 3, which leaves a pulse of 1 s. `1 - 0.9` falls just short
// of a tenth, so ten minutes would lose their last whole minute without the correction in `times`.
test.each([
  [slot(8, 0, 1), {}, 0.5, 60, 'durationTooShort,60,1'],
  [slot(8, 0, 0, 5), {}, 0.5, 3, undefined],
  [slot(8, 0, 0, 5), {}, 0.4, 3, 'durationTooShort,3,1'],
  [slot(8, 0, 9), eco(120, 60), 0.89, 60, undefined],
  [slot(8, 0, 9), eco(120, 60), 0.89, 3, 'lastPulseTooShort,1,1'],
  [slot(8, 0, 10), {}, 1 - 0.9, 60, undefined],
  [slot(8, 0, 2), eco(90, 60), 0.5, 3, 'pulseOverDuration,1'],
  [{ H: 8, M: 0, volExp: 1, fsDur: 5 }, { wType: 'v' }, 0.5, 3, 'volumeTooSmall,1,1'],
] as [WateringSlot, AnyPlan, number, number, string | undefined][])(
  'on a cold day %o with %o, times %d',
  (one, settings, factor, shortest, fault) => {
    expect(told(coldFault(day([one], settings), factor, shortest, 'L'))).toBe(fault);
  },
);

test('what has run out of a calendar plan counts no more, but its pauses may last', () => {
  const over = { ...date, Z: 1, ...slot(8, 0, 10), e: true };
  const plan = (settings?: AnyPlan) =>
    planLists('D', { slot: [over, { ...date, Z: 1, ...slot(8, 10, 5) }], ...settings } as AnyPlan);
  expect(heatFault(plan(), 1.5, 100)).toBeUndefined();
  // 660 s make 11 pulses and 10 pauses of 15 s, so the elapsed slot still runs until 08:13:30.
  expect(told(heatFault(plan(eco(60, 15)), 1.1, 100))).toBe('slotsOverlap,2026-6-1,1');
  // The fault names slot 2 although slot 1 was filtered out, because numbers are given before
  // filtering.
  expect(told(coldFault(plan(), 0.1, 60, 'L'))).toBe('durationTooShort,60,2026-6-1,2');
});

test.each([
  [15, -15, 34],
  [5, -5, 14],
  [30, -30, 64],
  [-10, -5, 19],
  [5, 10, 9],
  [undefined, -5, 24],
])('a master valve that opens %d s and closes %d s off needs waterings of %i s', (opGap, clGap, least) => {
  expect(shortestZoneWatering({ opGap, clGap })).toBe(least);
});

test('a zone valve waters, and pulses, long enough for its master valve', () => {
  const gaps = { opGap: 15, clGap: -15 };
  const check = (one: WateringSlot, settings?: AnyPlan) => zoneValveFault(day([one], settings), gaps)?.[1];
  // The gaps ask for 34 s. The last case waters for five minutes but fails because its pulses last
  // only 10 s.
  expect([check(slot(8, 0, 0, 33)), check(slot(8, 0, 0, 34)), check(slot(8, 0, 5), eco(10, 15))]).toEqual([
    34,
    undefined,
    34,
  ]);
  expect(check({ H: 8, M: 0, volExp: 1, fsDur: 0 }, { wType: 'v' })).toBeUndefined();
  expect(check(slot(8, 0, 0, 3), { wType: undefined })).toBeUndefined();
  expect(zoneValveFault(day([slot(8, 0, 0, 3)]), { opGap: -15, clGap: 15 })).toBeUndefined();
  expect(zoneValveFault(calendar({ D: 0, e: true }), gaps)).toBeUndefined();
});
