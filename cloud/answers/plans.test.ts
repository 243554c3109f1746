import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { intervalPlan, sevenDayPlan, slot } from '../records.ts';
import { keepPlans } from '../simulation/simulation.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

test('a plan is kept once it is activated, and its watering ends with it', () => {
  const { at, send, wait, heard, othersHeard } = testGarden({ timerMode: [sevenDayPlan({ Mo: [slot(5, 10, 30)] })] });
  keepPlans(at.world);
  const key = { gId: at.gateway._id, tId: at.device.macaddr };
  const address = { gMacaddr: at.gateway.macaddr, tMacaddr: at.device.macaddr, userList: '', userId: '' };
  send('activateTimerMode', { ...key, timerIndex: 0, volU: 'L' });
  wait(11 * 60);
  expect(heard('timerIndex', 'total').slice(0, 2)).toEqual(['0 activateTimerMode-res 0', '600 wateringOn 30']);
  send('deactTimer', address);
  wait(60);
  expect(othersHeard()).toContain('675 wateringOff');
  expect(at.device).toMatchObject({ currentMode: 'N', timerMode: [{}] });
});

test('one of two interval plans is stopped, and the device keeps to the other', () => {
  const plans = [intervalPlan({ act: true }), intervalPlan({ act: true })];
  const { at, send, heard } = testGarden({ currentMode: 'I', intervalMode: plans });
  const address = { gMacaddr: at.gateway.macaddr, tMacaddr: at.device.macaddr, userList: '', userId: '' };
  send('deactIntervalTimer', { ...address, planIndex: 0 });
  expect(at.device).toMatchObject({ currentMode: 'I', intervalMode: [{ act: false }, { act: true }] });
  send('deleteIntervalTimer', { ...address, planIndex: 1, sendToGFlag: true, prevModeFlag: false, prevModeNew: '' });
  expect(at.device).toMatchObject({ currentMode: 'N', intervalMode: [{ act: false }] });
  expect(heard('flag')).toEqual(['0 deleteIntervalTimer-res false', '0 deleteIntervalTimer-res true']);
});

test('slots that meet, and plans that are not there, are refused to the asker alone', () => {
  const { at, send, heard, othersHeard } = testGarden();
  const address = { gMacaddr: at.gateway.macaddr, tMacaddr: at.device.macaddr, userList: '', userId: '' };
  const timerSlots = sevenDayPlan({ Mo: [slot(5, 0, 30), slot(5, 29, 5)] });
  const saved = { timerIndex: 0, timerSlots, timerName: 'A', volU: 'L', wpVerFlag: 0 } as const;
  send('addOrEditTimer', { ...address, ...saved, operation: 'add' });
  send('activateDelayMode', { gId: at.gateway._id, tId: at.device.macaddr, delayModeIndex: 0, volU: 'L' });
  expect(heard('result')).toEqual(['0 addOrEditTimer-res invalid', '0 activateDelayMode-res invalid']);
  expect([othersHeard(), at.device.timerMode, at.device.currentMode]).toEqual([[], [], 'N']);
});
