/*
 * Checks how raw records become days and totals. `daysOf` fills in what a test leaves out and uses
 * a period of three days, 31 May to 2 June. A record without a date falls on 1 June, the middle
 * day, which is why several tests take the second element of the result.
 */
import { expect, it } from 'vitest';
import type { HistoryRecord } from '@/protocol/history';
import { wallTime } from '@/services/wall-time';
import { historyDays, totalsOf, type HistoryDay } from './days';

const first = wallTime({ Y: 2026, X: 5, Z: 31 });
const today = wallTime({ Y: 2026, X: 6, Z: 2 });

const record = (fields: Partial<HistoryRecord>): HistoryRecord => ({
  mac: 'A',
  Y: 20260601,
  H: 5,
  M: 0,
  D: 0,
  ...fields,
});
const daysOf = (...records: Partial<HistoryRecord>[]) => historyDays(records.map(record), first, today);
const sums = ({ seconds, volume }: HistoryDay) => [seconds.watering, seconds.rainSkip, seconds.tempSkip, volume];

it('a history has every day of its period, and tomorrow if that has begun at the gateway', () => {
  // The index serves as the minute, so the two records of 1 June are not taken for copies and add
  // up to 1200 s. Those of 30 May and 4 June lie outside the period and are dropped.
  const records = [20260530, 20260601, 20260601, 20260604].map((Y, M) => ({ Y, M, D: 10 }));
  expect(daysOf(...records).map(sums)).toEqual([
    [0, 0, 0, 0],
    [1200, 0, 0, 0],
    [0, 0, 0, 0],
  ]);
  expect(
    daysOf(...records, { Y: 20260603, D: 1 })
      .map(sums)
      .at(-1),
  ).toEqual([60, 0, 0, 0]);
});

it('the same date a year ago is another day', () => {
  const lastYear = wallTime({ Y: 2025, X: 6, Z: 3 });
  // From 3 June 2025 to 2 June 2026 there are 365 days; the record of 3 June 2026 adds tomorrow as
  // the 366th, at index 365.
  const days = historyDays([record({ Y: 20250603, D: 1 }), record({ Y: 20260603, D: 2 })], lastYear, today);
  expect([days.length, days[0].entries.length, days[365].entries.length]).toEqual([366, 1, 1]);
});

// The columns are name, fields, the expected kind with minutes and seconds, and the sums in the
// order of `sums`. A negative length marks a rain skip and is counted without its sign: -10 min
// -30 s gives 630.
it.each<[string, Partial<HistoryRecord>, (string | number)[], number[]]>([
  ['a watering', { D: 2, S: 30, vol: 8000 }, ['watering', 2, 30], [150, 0, 0, 8000]],
  ['one of seconds', { D: 0, S: 40 }, ['watering', 0, 40], [40, 0, 0, 0]],
  ['one too short to have a length', { D: 0 }, ['watering', 0, 0], [0, 0, 0, 0]],
  ['one known by its volume alone', { D: 0, vol: 500 }, ['watering', 0, 0], [0, 0, 0, 500]],
  ['a rain skip', { D: -10, S: -30, x: 4.5, fl: 'f' }, ['rainSkip', 10, 30], [0, 630, 0, 0]],
  ['a rain skip by volume', { D: 0, fl: 'p' }, ['rainSkip', 0, 0], [0, 0, 0, 0]],
  ['a low temperature skip', { D: 10, st: 1, x: -2 }, ['tempSkip', 10, 0], [0, 0, 600, 0]],
  ['damaged numbers', { D: null as never, S: 'x' as never, vol: -1 }, ['watering', 0, 0], [0, 0, 0, 0]],
])('%s counts as what it is', (_name, fields, entry, expected) => {
  const [, day] = daysOf(fields);
  expect([day.entries.map(({ kind, D, S }) => [kind, D, S]), sums(day)]).toEqual([[entry], expected]);
});

it('a watering that the server holds twice counts once, even with that of another device between', () => {
  // Only the third record is a copy: its volume differs, but volumes are not compared, and the
  // first one's 100 stays. Device B and the other `ss` make separate waterings, so 3 * 300 s
  // remain.
  const [, day] = daysOf({ D: 5, vol: 100 }, { mac: 'B', D: 5 }, { D: 5, vol: 90 }, { D: 5, ss: 1 });
  expect(sums(day)).toEqual([900, 0, 0, 100]);
});

it('a skipped watering has saved what an average one uses, if there was any', () => {
  const skipped = [
    { D: -5, fl: 'p' as const },
    { M: 1, D: 20, st: 1 },
  ];
  // The average flow is 30,000 mL in 600 s, or 50 mL a second: 300 s skipped save 15,000 mL, and
  // 1200 s save 60,000.
  expect(totalsOf(daysOf({ M: 2, D: 10, vol: 30_000 }, ...skipped))).toEqual({
    watering: { seconds: 600, volume: 30_000 },
    rainSkip: { seconds: 300, volume: 15_000 },
    tempSkip: { seconds: 1200, volume: 60_000 },
  });
  // Without any watering there is no average to divide by, so the saved volume is 0 and not NaN.
  expect(totalsOf(daysOf(...skipped)).rainSkip).toEqual({ seconds: 300, volume: 0 });
});
