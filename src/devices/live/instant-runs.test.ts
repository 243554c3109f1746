import { expect, it } from 'vitest';
import { device } from '@fixtures/garden';
import { plus, wallTime } from '@/services/wall-time';
import { minutesToStart } from './instant-runs';

const start = { Y: 2026, X: 6, Z: 1, H: 8, M: 0 };
const waiting = device({ currentMode: 'M', manualMode: [{ action: true, duration: 5, ...start }] });

it.each([
  [270, 5],
  [30, 1],
  [0, undefined],
  [-30, undefined],
])('a start %i s ahead is told in minutes: %s', (seconds, minutes) => {
  expect(minutesToStart(waiting, plus(wallTime(start), -seconds * 1000))).toBe(minutes);
});

it('there is no countdown to a start without a clock, or while water runs already', () => {
  const time = plus(wallTime(start), -270_000);
  expect(minutesToStart(waiting, undefined)).toBeUndefined();
  expect(minutesToStart({ ...waiting, total: -1 }, time)).toBeUndefined();
});
