/*
 * Plays flow alarms and a flow meter calibration through a simulated garden. Each test sends a
 * command, lets time pass and compares what the phones heard, where each entry starts with the
 * seconds elapsed.
 */
import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

// The watering is ordered for 5 minutes, so an end at 60 seconds can only be the shut-off.
test('too much water is told, and shut off where that is wanted, once the flow has settled', () => {
  const { at, send, wait, heard } = testGarden({ pbFlagAF: true, cvf: true, pbThrd: 3000, pDelay: 30_000 });
  const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0 };
  const order = { action: true, duration: 5, ...eco, doBackSwitch: true, susFlag: false, wType: 'd' } as const;
  send('activateManualMode', { gId: at.gateway._id, tId: at.device.macaddr, ...order });
  wait(90);
  expect(heard('status')).toEqual(expect.arrayContaining(['45 pnCondition pbFlag', '60 wateringOff']));
  expect(at.device.pbFlag).toBe(true);
});

// Watering starts at 15 seconds and runs 2 minutes, hence the end at 15 + 120 = 135. The other
// phones must hear the same.
test('a calibration waters for its time, and has a result', () => {
  const { at, send, wait, heard, othersHeard } = testGarden({ fmt: 1 });
  const { _id: gId, macaddr: gMacaddr } = at.gateway;
  const order = { gId, gMacaddr, tId: at.device.macaddr, duration: 2, userList: '', userId: '' };
  send('calibrateFlowMeter', order);
  wait(140);
  expect(heard('code')).toEqual(expect.arrayContaining(['15 wateringOn', '135 wateringOff', '135 fmCalResult 0']));
  expect(othersHeard()).toEqual(heard());
});
