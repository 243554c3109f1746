import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { intervalPlan } from '../records.ts';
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
