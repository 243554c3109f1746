import { afterEach, expect, test } from 'vitest';
import { MONDAY_AT_5, testGarden } from '@fixtures/cloud-garden';
import { intervalPlan, oddEvenPlan, sevenDayPlan } from '../records.ts';
import { partsOf } from '../simulation/gateway-time.ts';
import { startWatering } from '../simulation/watering.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0 };
const byDuration = { action: true, ...eco, doBackSwitch: true, susFlag: false, wType: 'd' } as const;

test('an instant watering interrupts interval plans, and leads back to them', () => {
  const plans = { intervalMode: [intervalPlan(), intervalPlan({ act: true })] };
  const { at, send, wait, heard, othersHeard } = testGarden({ currentMode: 'I', ...plans });
  const address = { gId: at.gateway._id, tId: at.device.macaddr };
  send('activateManualMode', { ...address, ...byDuration, duration: 1.3 });
  expect(at.device).toMatchObject({
    currentMode: 'M',
    prevMode: 'I,1',
    intervalMode: [{ act: false }, { act: false }],
  });
  wait(120);
  const events = ['0 activateManualMode-res', '15 wateringOn', '20 flowMeterValue', '75 wateringOn', '105 wateringOff'];
  expect(heard().slice(0, 5)).toEqual(events);
  expect(othersHeard()).toEqual(heard());
  expect(heard()).toContain('105 activateIntervalMode-res');
  expect(at.device).toMatchObject({ currentMode: 'I', intervalMode: [{ act: false }, { act: true }] });
});

test('a plan that was ended long ago comes back neither after a stop nor after the next watering', () => {
  const { at, send, wait } = testGarden({ currentMode: 'N', prevMode: 'T' });
  const address = { gId: at.gateway._id, tId: at.device.macaddr };
  send('activateManualMode', { ...address, ...byDuration, action: false, duration: 0 });
  wait(60);
  expect(at.device).toMatchObject({ currentMode: 'M', prevMode: 'T' });
  send('activateManualMode', { ...address, ...byDuration, duration: 1 });
  wait(120);
  expect(at.device).toMatchObject({ currentMode: 'M', prevMode: 'M' });
});

test('a stop leads back to no plan that is deleted before the device has heard of it', () => {
  const { at, send, wait } = testGarden({ currentMode: 'O', oddEvenMode: [oddEvenPlan()] });
  const address = { gMacaddr: at.gateway.macaddr, tMacaddr: at.device.macaddr, userList: '', userId: '' };
  const off = { ...byDuration, action: false, duration: 0 };
  send('activateManualMode', { gId: at.gateway._id, tId: at.device.macaddr, ...off });
  send('deleteOddEvenTimer', { ...address, sendToGFlag: false, prevModeFlag: false });
  wait(60);
  expect(at.device).toMatchObject({ currentMode: 'M', oddEvenMode: [] });
});

type Tap = 'water' | 'pulses' | 'off' | 'plan' | 'batch' | 'button' | 'turn off';

test.each<[what: string, taps: Record<number, Tap>, ends: number[], returns: number[]]>([
  ['the plan is chosen while water flows', { 0: 'water', 60: 'plan' }, [75], [60]],
  ['the plan is chosen before a batch begins', { 0: 'batch', 60: 'plan' }, [], [60]],
  ['OFF twice while the device sleeps', { 0: 'water', 60: 'off', 65: 'off' }, [80], [80]],
  ['OFF and ON while the device sleeps', { 0: 'water', 60: 'off', 65: 'water' }, [80, 200], [200]],
  ['OFF and a batch while the device sleeps', { 0: 'water', 60: 'off', 65: 'batch' }, [80, 420], [420]],
  ['OFF and the plan while the device sleeps', { 0: 'button', 60: 'off', 65: 'plan' }, [80], [65]],
  ['OFF as the device has just returned', { 0: 'water', 136: 'off' }, [135, 151], [135, 151]],
  ['a batch waits while a watering ends', { 0: 'water', 20: 'batch' }, [135, 420], [420]],
  ['a batch waits while the button is overruled', { 0: 'button', 1: 'batch', 20: 'turn off' }, [35, 420], [420]],
  ['it is turned off like one of the button', { 0: 'water', 60: 'turn off' }, [75], [75]],
  ['ON between two pulses', { 0: 'pulses', 70: 'water' }, [205], [205]],
])('a watering ends once, and leads back to the plan: %s', (_, taps, ends, returns) => {
  const { at, send, wait, heard } = testGarden({ fms: 'off', currentMode: 'T', timerMode: [sevenDayPlan()] });
  const key = { gId: at.gateway._id, tId: at.device.macaddr };
  const water = { ...key, ...byDuration, duration: 2 };
  const actions: Record<Tap, () => void> = {
    water: () => send('activateManualMode', water),
    pulses: () => send('activateManualMode', { ...water, eco: true }),
    off: () => send('activateManualMode', { ...water, action: false, duration: 0 }),
    plan: () => send('activateTimerMode', { ...key, timerIndex: 0, volU: 'L' }),
    batch: () => send('activateManualMode', { ...water, ...partsOf(at.gateway, MONDAY_AT_5 + 300_000) }),
    button: () => startWatering(at, [{ seconds: 900, openEnded: true }], 'button'),
    'turn off': () => send('rmtManualOff', { gId: at.gateway.macaddr, tId: key.tId, userId: '' }),
  };
  for (const [second, tap] of Object.entries(taps)) {
    wait(Number(second) - (at.world.clock.now() - MONDAY_AT_5) / 1000);
    actions[tap]();
  }
  wait(600);
  const secondsOf = (end: string) => heard('isFakeOff').flatMap((line) => (line.endsWith(end) ? parseInt(line) : []));
  expect([secondsOf('wateringOff 0'), secondsOf('activateTimerMode-res')]).toEqual([ends, returns]);
});

test('several runs have pauses, and a stop ends them all', () => {
  const { at, send, wait, heard } = testGarden({ fms: 'off' });
  const address = { gId: at.gateway._id, tId: at.device.macaddr };
  const run = { dur: 1, off: 2, sTs: 0, eTs: 0, watering: false, waiting: false };
  send('activateMultiInstant', { ...address, duration: 3, multiInst: [run, run, run] });
  wait(200);
  send('activateManualMode', { ...address, ...byDuration, action: false, duration: 0 });
  wait(300);
  expect(heard('isFakeOff').filter((line) => line.includes('watering'))).toEqual([
    '15 wateringOn 0',
    '75 wateringOff 1',
    '195 wateringOn 0',
    '215 wateringOff 0',
  ]);
  expect(at.device).toMatchObject({ currentMode: 'M', manualMode: [{ action: false }] });
});

test('what a device can’t do, or can’t hear, is refused to the asker alone', () => {
  const { at, send, heard, othersHeard } = testGarden({ tType: 0 });
  const address = { gId: at.gateway._id, tId: at.device.macaddr };
  send('activateManualMode', { ...address, ...byDuration, duration: 0.3 });
  at.device.status = 'Not connected';
  send('activateManualMode', { ...address, ...byDuration, duration: 5 });
  at.gateway.status = 'Not connected';
  send('rmtManualOff', { gId: at.gateway.macaddr, tId: at.device.macaddr, userId: '' });
  expect(heard('result')).toEqual([
    '0 activateManualMode-res invalid',
    '0 activateManualMode-res tOffline',
    '0 rmtManualOff-res gOffline',
  ]);
  expect(othersHeard()).toEqual([]);
});
