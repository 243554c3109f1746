import { afterEach, expect, test } from 'vitest';
import { MONDAY_AT_5, testGarden } from '@fixtures/cloud-garden';
import type { EndDeviceRecord, TemperatureSkip } from '../../src/protocol/records.ts';
import { intervalPlan, oddEvenPlan, slot } from '../records.ts';
import { endWorlds } from '../world.ts';
import { keepPlans } from './simulation.ts';
import { rainBetween, weatherOn } from './weather.ts';

afterEach(endWorlds);

const DAY = 86_400_000;
const today = Math.floor(MONDAY_AT_5 / DAY);
const highest = weatherOn(today).temperatureMax;
/** The mm of rain that fell in the day before the watering. */
const rain = rainBetween(MONDAY_AT_5 + 60_000 - DAY, MONDAY_AT_5 + 60_000);
const atOnce = { oddEvenMode: [oddEvenPlan({ date: false, slot: [slot(5, 1, 10)] })] };

function waterWith(rules: Partial<EndDeviceRecord>) {
  const garden = testGarden({ currentMode: 'O', ...atOnce, ...rules });
  keepPlans(garden.at.world);
  garden.wait(12 * 60);
  const [entry] = garden.at.world.history;
  return { entry, heard: garden.heard().map((line) => line.split(' ')[1]) };
}

test.each<[string, Partial<EndDeviceRecord>, string, object]>([
  ['waters when no rule speaks against it', { wc: true, rainP: rain, rainF: 150 }, 'wateringOn', { D: 10 }],
  ['leaves out for rain', { wc: true, rainP: rain - 0.1, rainF: 150 }, 'rainSkip', { D: -10, fl: 'p', x: rain }],
  ['… unless rain skip is off', { wc: false, rainP: 0, rainF: 0 }, 'wateringOn', { D: 10 }],
  [
    '… or heat overrules it',
    { wc: true, rainP: 0, rainF: 0, thisM: true, thisthM: highest - 1 },
    'wateringOn',
    { D: 10 },
  ],
  ['leaves out on a cold day', { tlsM: true, tlsthM: highest + 1 }, 'lowTempSkip', { D: 10, st: 1, x: highest }],
  ['leaves out for a cold start', { tls: true, tlsth: highest }, 'lowTempSkip', { D: 10, st: 1 }],
  ['waters longer in heat', { tch: true, tchth: 0, tchp: 0.1 }, 'updateWpFlag', { D: 11 }],
  ['waters less on a cool day', { tcl: true, tclth: 200, tclp: 0.25 }, 'updateWpFlag', { D: 7, S: 30 }],
])('a plan %s', (_, rules, event, record) => {
  const { entry, heard } = waterWith(rules);
  expect(heard).toContain(event);
  expect(entry).toMatchObject(record);
});

test('further interval plans have rules of their own', () => {
  const cold: TemperatureSkip = { tlsM: true, tlsthM: 50 };
  const date = { Y: 2026, X: 6, Z: 1 };
  const plan = (minute: number, rules = {}) =>
    intervalPlan({ act: true, slot: [slot(5, minute, 1)], ...date, ...rules });
  const { heard } = waterWith({ currentMode: 'I', intervalMode: [plan(1, cold), plan(4, cold)] });
  expect(heard.filter((event) => event === 'lowTempSkip')).toHaveLength(1);
});
