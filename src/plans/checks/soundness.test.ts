import { beforeEach, expect, test } from 'vitest';
import { gateway } from '@fixtures/garden';
import { popUps } from '@/app/screen/pop-ups';
import { planLists } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { preferences } from '@/services/preferences';
import { device, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { refusesToActivate, refusesToKeepInForce, refusesToStore } from './soundness';

const eco = { eco: true, ecoOn: 2, ecoOff: 2 };
const planOf = (mode: PlanMode, fields: object) => planLists(mode, { wType: 'd', ...fields });
const told = () => popUps.map(({ props }) => `${String(props.title)}: ${String(props.text)}`).join();

function among(fields: Partial<EndDeviceRecord>, ...others: EndDeviceRecord[]) {
  const one = device(fields);
  return { device: one, gateway: gateway([one, ...others], { gVer: 'S060945' }) };
}

beforeEach(() => {
  preferences.fDay = '0';
});

test('an instant watering whose device makes the pulses takes up a slot when a plan is activated', () => {
  const busy = device({ currentMode: 'T', timerMode: [sevenDayPlan({ Mo: Array(1498).fill(slot(5, 0, 5)) })] });
  const watering = device({ tType: 28, currentMode: 'M' });
  watering.manualMode = [{ ...watering.manualMode[0], action: true }];
  const [at, plan] = [among({}, busy, watering), planOf('O', { slot: [slot(5, 0, 5)] })];
  expect([refusesToKeepInForce(at, plan), refusesToActivate(at, plan)]).toEqual([false, true]);
});

const late = [slot(23, 50, 8)];
const close = [slot(8, 0, 10), slot(8, 11, 5)];
const dated = close.map((one) => ({ Y: 2026, X: 6, Z: 1, ...one }));
test.each([
  [refusesToStore, 'T', { Mo: late, Su: late, ...eco }, /start time\. Please check the last time slot \(Sun\)$/],
  [refusesToStore, 'Y', { Jan: close, Mar: [slot(1, 0, 202)], ...eco }, /\(100\)\. Please .*\. \(Mar\)$/],
  [refusesToActivate, 'T', { Mo: close, Su: close }, /^Error \(Sun\): Temp.*Time slot 1 will overlap/],
  [refusesToActivate, 'Y', { Feb: late }, /^Error \(February\): Temp.*start time\.$/],
  [refusesToActivate, 'D', { slot: dated }, /^Error: Temp.*Time slot 1 has overlapped with time slot 2\. Please/],
] as const)('the user is told where a plan fails: %#', (check, mode, fields, text) => {
  expect(check(among({ tType: 0, tch: true, tchp: 0.5 }), planOf(mode, fields))).toBe(true);
  expect(told()).toMatch(text);
});
