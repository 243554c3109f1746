import { expect, test } from 'vitest';
import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import { device, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../records.ts';
import { dueSlots } from './due-slots.ts';

const atSix = slot(6, 0, 10);
const start = { Y: 2026, X: 5, Z: 30 };
const every3Days = intervalPlan({ interval: 3, act: true, slot: [atSix], ...start });

test.each<[string, Partial<EndDeviceRecord>, string, number]>([
  ['a seven-day plan on its day', { currentMode: 'T', timerMode: [sevenDayPlan({ Tu: [atSix] })] }, '06-02T06:00', 1],
  ['… not a minute later', { currentMode: 'T', timerMode: [sevenDayPlan({ Tu: [atSix] })] }, '06-02T06:01', 0],
  ['… not on another day', { currentMode: 'T', timerMode: [sevenDayPlan({ Tu: [atSix] })] }, '06-03T06:00', 0],
  [
    'a calendar plan on its date',
    { currentMode: 'D', delayMode: [{ ...atSix, ...start, e: false }] },
    '05-30T06:00',
    1,
  ],
  ['an even-days plan', { currentMode: 'O', oddEvenMode: [oddEvenPlan({ slot: [atSix] })] }, '06-02T06:00', 1],
  ['… not on odd days', { currentMode: 'O', oddEvenMode: [oddEvenPlan({ slot: [atSix] })] }, '06-03T06:00', 0],
  ['an interval plan every third day', { currentMode: 'I', intervalMode: [every3Days] }, '06-02T06:00', 1],
  ['… not between', { currentMode: 'I', intervalMode: [every3Days] }, '06-03T06:00', 0],
  ['… not before its start', { currentMode: 'I', intervalMode: [every3Days] }, '05-27T06:00', 0],
  ['two active interval plans', { currentMode: 'I', intervalMode: [every3Days, every3Days] }, '05-30T06:00', 2],
  ['a month plan in its month', { currentMode: 'Y', monthMode: [monthPlan({ Jun: [atSix] })] }, '06-17T06:00', 1],
  ['no plan that is paused', { currentMode: 'N', pausedMode: 'I', intervalMode: [every3Days] }, '06-02T06:00', 0],
])('due: %s', (_, fields, time, count) => {
  expect(dueSlots(device(fields), new Date(`2026-${time}Z`))).toHaveLength(count);
});
