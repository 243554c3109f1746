import { beforeEach, expect, it, test } from 'vitest';
import { device, gateway, GATEWAY, keepTree, LAWN, lawn } from '@fixtures/garden';
import { texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import { planHandle, type PlanHandle } from '@/plans/stored/plan-handle';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { preferences } from '@/services/preferences';
import { Lan, words } from '@/services/texts';
import { intervalPlan, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { editTemperatureRules, knownRules, rulesOf, saveRules } from './temperature';
import { ruleFaults, storedRules, typedRules, type Rule, type TypedRules } from './temperature-rules';

const all: Rule[] = ['tch', 'thisM', 'tcl', 'tls', 'tlsM'];

beforeEach(() => void (preferences.tUnit = 'C'));

it('shows thresholds in the unit of the user and stores them in their own', () => {
  const typed = typedRules({ tchth: 95, tchp: 0.25, tlsth: 3 });
  expect(typed).toMatchObject({ tchth: 35, tchp: 25, tlsth: 3, tclth: null });
  expect(storedRules({ ...typed, tchth: 32, tchp: 12.5, tlsth: -11 }, {})).toMatchObject({ tchth: 89.6, tchp: 0.13 });
  expect(storedRules({ ...typed, tlsth: -11 }, {}).tlsth).toBeUndefined();
  preferences.tUnit = 'F';
  expect(typedRules({ tchth: 95, tlsth: 3 })).toMatchObject({ tchth: 95, tlsth: 37 });
});

// 90 °F reads 32 °C, and 3 °C reads 37 °F: neither may wander when it is saved again.
test.each(['C', 'F'] as const)('nothing drifts when a user of °%s saves what is shown', (scale) => {
  preferences.tUnit = scale;
  for (let degrees = -10; degrees <= 200; degrees += 0.7) {
    const stored = { tchth: degrees, tclth: degrees, tlsth: degrees, tlsthM: degrees, thisthM: degrees };
    expect(storedRules(typedRules(stored), stored)).toMatchObject(stored);
  }
});

test.each(['C', 'F'] as const)('whole degrees of °%s read the same after they were stored', (scale) => {
  preferences.tUnit = scale;
  for (let degrees = 0; degrees <= 200; degrees++) {
    const typed = { ...typedRules({}), tchth: degrees, tlsth: degrees };
    expect(typedRules(storedRules(typed, {}))).toMatchObject({ tchth: degrees, tlsth: degrees });
  }
});

const hot = { tch: true, tchth: 30, tchp: 20 };
const cool = { tcl: true, tclth: 20, tclp: 20 };

test.each<[Partial<TypedRules>, Partial<Record<Rule, string>>]>([
  [{ ...hot, ...cool, tls: true, tlsth: 0 }, {}],
  [{ ...hot, tchp: 0.5 }, { tch: 'tcErr1' }],
  [{ ...hot, tchp: 1000 }, {}],
  [{ ...hot, tchth: 0, tchp: null }, { tch: 'tcErr2' }],
  [{ ...cool, tclp: 100 }, { tcl: 'tcErr1' }],
  [{ ...hot, ...cool, tclth: 30 }, { tcl: 'tcErr3' }],
  [{ ...hot, tlsM: true, tlsthM: 30 }, { tlsM: 'tcErr4' }],
  [{ ...hot, ...cool, tls: true, tlsth: 30 }, { tls: 'tcErr5' }],
  [{ tls: true, tlsth: null }, { tls: 'tcErr2' }],
  [{ thisM: true, thisthM: 201 }, { thisM: 'tcErr2' }],
  [{ tch: false, tchth: null, tls: false, tlsth: 999 }, {}],
])('the rules %o have the faults %o', (rules, faults) => {
  const found = ruleFaults({ ...typedRules({}), ...rules }, all);
  expect(Object.fromEntries(Object.entries(found).filter(([, fault]) => fault))).toEqual(faults);
});

test('a rule that the gateway does not know keeps no one from saving the others', () => {
  const known = knownRules(gateway([], { gVer: 'S060810' }));
  expect(known).toEqual(['tch', 'tcl', 'tls']);
  expect(ruleFaults({ ...typedRules({}), thisM: true }, known)).toEqual({});
});

const keep = (fields: Partial<EndDeviceRecord> = {}, home: Partial<GatewayRecord> = {}) =>
  keepTree(gateway([device({ ...fields })], home));
const save = (change: Partial<TypedRules>, plan?: PlanHandle) => {
  const owner = { device: LAWN, plan };
  return saveRules(owner, { ...typedRules(rulesOf(owner)?.settings ?? {}), ...change });
};

it('sends changes once, and keeps the form until they are taken', () => {
  keep({ tlsth: 5 });
  editTemperatureRules(lawn());
  expect(save({})).toBe(true);
  expect(sent).toEqual([]);
  expect(save({ ...hot, tlsth: null })).toBe(false);
  expect(sent).toMatchObject([
    { command: 'editTempTH', payload: { gMacaddr: GATEWAY, tMacaddr: LAWN, tchth: 86, tchp: 0.2 } },
  ]);
  const reply = { gMacaddr: GATEWAY, tMacaddr: LAWN, errMsg: 'Try later' };
  hear('editTempTH-res', { ...reply, result: 'gOffline' });
  expect(texts()).toEqual([undefined, `${Lan.add_pn_err_5}gOffline. Try later`]);
  expect(lawn().tlsth).toBe(5);

  save({ ...hot, tlsth: null });
  hear('editTempTH-res', { ...reply, ...sent[1].payload, result: 'Succeed' });
  expect(lawn()).toMatchObject({ tch: true, tchth: 86, tlsth: 5 });
  expect(popUps.map(({ page }) => page)).toEqual(['notice']);
});

test.each<[Partial<EndDeviceRecord>, Partial<TypedRules>, boolean]>([
  [{ tcwpf: 1 }, { tchp: 30 }, true],
  [{ tcwpf: 1 }, { tch: false }, false],
  [{ tcwpf: 0 }, { tchp: 30 }, false],
  [{ tcwpf: 2, tcl: true, tclth: 50, tclp: 0.1 }, { tclp: 20 }, true],
])('with %o a change of %o renews the running plan: %s', (fields, change, updateWpVer) => {
  keep({ tch: true, tchth: 86, tchp: 0.2, ...fields });
  save(change);
  expect(sent[0].payload).toMatchObject({ updateWpVer });
});

const noon = (minutes: number, at = 12) => ({ slot: [slot(at, 0, minutes)] });
const together = { act: true, interval: 2, Y: 2026, X: 6, Z: 1 };

test.each<[string, Partial<EndDeviceRecord>, Partial<TypedRules>, string | undefined]>([
  ['reaches into the next slot', { currentMode: 'T' }, hot, Lan.planOverlap3],
  ['still fits', { currentMode: 'T' }, { ...hot, tchp: 10 }, undefined],
  ['gets too short', { currentMode: 'T' }, { ...cool, tclp: 99 }, Lan.invalidDur3s],
  ['comes back after a pause', { currentMode: 'N', pausedMode: 'T' }, hot, Lan.planOverlap3],
  ['is off', { currentMode: 'N' }, hot, undefined],
  ['collides with another one', { currentMode: 'I' }, hot, Lan.planOverlap4],
])('rules are checked against the plan that the device waters by: it %s', (_, fields, rules, text) => {
  const timerMode = [sevenDayPlan({ Mo: [slot(10, 0, 50), slot(10, 59, 30)], Tu: [slot(6, 0, 1)] })];
  const intervalMode = [intervalPlan({ ...noon(55), ...together }), intervalPlan({ ...noon(5, 13), ...together })];
  keep({ timerMode, timerIndex: 0, intervalMode, ...fields });
  save(rules);
  expect(sent).toHaveLength(text ? 0 : 1);
  if (text) expect(told()).toContain(text);
});

it('names the interval plan that would not fit', () => {
  const late = intervalPlan({ name: 'Late', ...together, ...noon(55, 23) });
  keep({ currentMode: 'I', intervalMode: [intervalPlan({ ...together, ...noon(5) }), late] });
  save(hot);
  expect(popUps.at(-1)?.props).toMatchObject({ title: `${Lan.errorTitle} (Late)`, text: Lan.TCW + Lan.invalidDur4 });
});

it('finds an interval plan again, whatever was deleted before it', () => {
  const [deep, light] = ['Deep', 'Light'].map((name) => intervalPlan({ name, ...noon(5), ...together }));
  keep({ currentMode: 'I', intervalMode: [deep, light] });
  const [first, second] = [0, 1].map((index) => planHandle(lawn(), 'I', index));
  keep({ currentMode: 'I', intervalMode: [structuredClone(light)] });
  save({ tls: true, tlsth: 4 }, second);
  expect(sent).toMatchObject([
    { command: 'editTempTH2', payload: { planIndex: 0, tls: true, tlsth: 4, updateWpVer: false } },
  ]);
  hear('editTempTH2-res', { ...sent[0].payload, result: 'Succeed' });
  expect(lawn().intervalMode[0]).toMatchObject({ tls: true, tlsth: 4 });
  expect(save({ tls: true }, first)).toBe(true);
  expect(told()).toBe(words.planGone);
});
