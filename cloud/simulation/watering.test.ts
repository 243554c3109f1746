import { afterEach, expect, test } from 'vitest';
import { MONDAY_AT_5, testGarden } from '@fixtures/cloud-garden';
import { device, sevenDayPlan, slot } from '../records.ts';
import { endWorlds } from '../world.ts';
import { setDeviceOnline } from './contact.ts';
import { piecesOf } from './pieces.ts';
import { keepPlans } from './simulation.ts';
import { startWatering, stopWatering } from './watering.ts';

afterEach(endWorlds);

test('a timed run begins when the device wakes, reports every minute and ends in the history', () => {
  const { at, heard, wait } = testGarden();
  startWatering(at, piecesOf({ D: 2, S: 30 }, {}), 'app');
  wait(14);
  expect(heard()).toEqual([]);

  wait(300);
  expect(heard('onDuration', 'onDurSec', 'total', 'totalSec', 'vol', 'vel')).toEqual([
    '15 wateringOn 2 30 2 30 0 3200',
    '20 flowMeterValue 3200',
    '75 wateringOn 1 30 2 30 3200 3200',
    '135 wateringOn 0 30 2 30 6400 3200',
    '165 wateringOff 0 0 0 0 8000 0',
    '165 battery',
  ]);
  expect(at.world.history).toMatchObject([{ mac: at.device.macaddr, Y: 20260601, H: 5, M: 2, D: 2, S: 30, vol: 8000 }]);
  expect(at.device).toMatchObject({ onDuration: 0, total: 0, manualMode: [{ action: false }] });
});

test('an eco run pauses between its pulses and counts them as one watering', () => {
  const { at, heard, wait } = testGarden({ fms: 'off' });
  startWatering(at, piecesOf({ D: 3 }, { eco: true, ecoOn: 2, ecoOff: 1, ecoOffS: 5 }), 'app');
  wait(140);
  expect(Math.round(at.device.ecoW! / 1000)).toBe(MONDAY_AT_5 / 1000 + 200);
  wait(260);
  expect(heard('onDuration', 'isFakeOff', 'ecoFlag', 'ecoSuspend', 'ecoSuspendS')).toEqual([
    '15 wateringOn 2 0',
    '75 wateringOn 1 0',
    '135 wateringOff 0 1 1 1 5',
    '135 ecoWaitTimeStamp',
    '200 wateringOn 1 0',
    '260 wateringOff 0 0',
    '260 battery',
  ]);
  expect(at.world.history).toMatchObject([{ D: 3, S: 0 }]);
});

test('a run by volume ends with its last drop, or at its fail-safe time without a flow meter', () => {
  for (const [fms, end] of [
    ['on', 45],
    ['off', 75],
  ] as const) {
    const { at, heard, wait } = testGarden({ fms });
    startWatering(at, piecesOf({ volExp: 1.6, fsDur: 1 }, {}), 'app');
    wait(100);
    expect(heard('total', 'wFlag', 'volExp')[0]).toBe('15 wateringOn -1 1 1600');
    expect(heard()).toContain(`${end} wateringOff`);
  }
});

test('a plan waters at its time, and comes back after an instant watering that interrupted it', () => {
  const plan = sevenDayPlan({ Mo: [slot(5, 1, 1), slot(5, 30, 1)] });
  const { at, heard, wait } = testGarden({ currentMode: 'T', timerMode: [plan] });
  keepPlans(at.world);
  wait(90);
  expect(heard()).toContain('60 wateringOn');

  Object.assign(at.device, { currentMode: 'M', prevMode: 'T', doBack: true });
  startWatering(at, piecesOf({ D: 60 }, {}), 'app');
  wait(600);
  stopWatering(at);
  wait(15);
  expect(heard().slice(-2)).toEqual(['705 battery', '705 activateTimerMode-res']);
  wait(1200);
  expect(heard()).toContain('1800 wateringOn');
});

test('nobody hears of a device without contact, but its watering is known later', () => {
  const { at, heard, wait } = testGarden();
  startWatering(at, piecesOf({ D: 5 }, {}), 'plan');
  setDeviceOnline(at, at.device, false);
  wait(400);
  expect(heard()).toEqual(['0 wateringOn', '0 pendravelOffline']);
  expect(at.world.history).toHaveLength(1);
});

test('a master valve opens and closes with its zone valves', () => {
  const { at, heard, wait } = testGarden({ fms: 'off' });
  const [beds, main] = [device({ fms: 'off' }), device({ fms: 'off', currentMode: 'Z', opGap: 5, clGap: -5 })];
  main.slaveV = [at.device.macaddr, beds.macaddr];
  at.gateway.pendravel!.push(beds, main);
  const moves = () => heard('tId').filter((line) => line.includes('watering') && line.endsWith(main.macaddr));
  startWatering(at, [{ seconds: 50 }], 'plan');
  wait(30);
  startWatering({ ...at, device: beds }, [{ seconds: 300 }], 'plan');
  wait(60);
  expect(main.total).toBe(-1);
  stopWatering({ ...at, device: beds });
  wait(60);
  expect(moves().at(0)).toBe(`5 wateringOn ${main.macaddr}`);
  expect(moves().at(-1)).toBe(`105 wateringOff ${main.macaddr}`);
  expect(main.total).toBe(0);
});
