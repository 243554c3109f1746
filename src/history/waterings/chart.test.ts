/*
 * Checks the labels, bands and scale marks of the history chart with worked values; the functions
 * are pure, so nothing is mocked.
 */
import { expect, it } from 'vitest';
import { DAY, plus, wallTime } from '@/services/wall-time';
import { dayLabel, durationLabel, isInBand, minuteMarks } from './chart';

it.each([
  [9 * 3600 + 5 * 60 + 7, '09:05', '09:05′07'],
  [45 * 60, '00:45', '00:45′00'],
  [360_000, '100:00', '100:00′00'],
])('%d seconds are told in hours and minutes', (seconds, minutes, full) => {
  expect([durationLabel(seconds, false), durationLabel(seconds, true)]).toEqual([minutes, full]);
});

// `edges` holds pairs of first and last slot, where slot 29 is today. On Sunday the 27th the
// present week is over and shaded, 23 to 29; on Saturday the 26th the latest Sunday is slot 23, so
// the band is 17 to 23.
it.each([
  ['Sunday', 27, [23, 29, 9, 15, 0, 1]],
  ['Saturday', 26, [17, 23, 3, 9]],
])('on a %s every second week lies on a band, back from the latest that is over', (_name, Z, edges) => {
  const today = wallTime({ Y: 2026, X: 12, Z });
  const isShaded = Array.from({ length: 30 }, (_, slot) => isInBand(plus(today, (slot - 29) * DAY), today));
  const shaded = isShaded.flatMap((is, slot) => (is ? slot : []));
  const expected = edges.flatMap((from, index) =>
    index % 2 ? [] : Array.from({ length: edges[index + 1] - from + 1 }, (_, slot) => from + slot),
  );
  expect(shaded).toEqual(expected.sort((a, b) => a - b));
});

it('the scale has whole minutes, and room for the longest day', () => {
  // For 26 minutes five steps of 5 reach only 25, so the step becomes 10. From 100 minutes on
  // there are three parts: 217 needs steps of 120.
  expect([0, 24 * 60, 26 * 60, 217 * 60, 90_000 * 60].map(minuteMarks)).toEqual([
    [0, 1],
    [0, 5, 10, 15, 20, 25],
    [0, 10, 20, 30],
    [0, 120, 240],
    [0, 30_000, 60_000, 90_000],
  ]);
});

it('a day is written in the order that the user chose', () => {
  const date = wallTime({ Y: 2026, X: 12, Z: 5 });
  expect(['D', 'M', 'Y'].map((pattern) => dayLabel(date, pattern))).toEqual(['05-12', '12-05', '12-05']);
});
