import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import { device, intervalPlan, sevenDayPlan, slot } from '../records.ts';
import { keepPlans } from '../simulation/simulation.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

const who = { userList: '', userId: '' };
const week = sevenDayPlan({ name: 'Week', Mo: [slot(5, 30, 1), slot(6, 30, 1)] });
const inForce: Partial<EndDeviceRecord> = { currentMode: 'T', timerMode: [week], timerIndex: 0 };

test('a paused plan doesn’t water, and comes back by itself', () => {
  const { at, send, wait, heard } = testGarden(inForce);
  const { _id: gId } = at.gateway;
  keepPlans(at.world);
  const length = { pauseDur: 1, selfPauseDur: 72, pdType: 0 } as const;
  const pause = { gId, tId: at.device.macaddr, tIndex: 0, ...length, allPn: false, st: [], mqId: '07-x', ...who };
  send('pausePlan', pause);
  expect(at.device).toMatchObject({ currentMode: 'N', pausedMode: 'T', pauseDur: 1 });
  wait(2 * 3600);
  send('pausePlan', { ...pause, pauseDur: 241 });
  expect(heard('result', 'pDur', 'mqId').filter((line) => !/flow|battery/.test(line))).toEqual([
    '0 reqWorkModeSync-res Succeed 10 07-x',
    '3600 resumeWorkMode 07-x',
    '5400 wateringOn',
    '5460 wateringOff',
    '7200 pausePlan-res invalid',
  ]);
});

test('a pause of several devices ends for those that nobody has resumed', () => {
  const { at, send, wait, heard } = testGarden(inForce);
  const { gateway } = at;
  gateway.pendravel!.push(device(), device({ ...inForce }));
  const [first, idle, last] = gateway.pendravel!;
  const length = { pauseDur: 6, selfPauseDur: 72, pdType: 0 } as const;
  const order = { gId: gateway._id, tId: first.macaddr, tIndex: 0, ...length, allPn: true, mqId: '07-x', ...who };
  send('pausePlan', { ...order, st: [0, 1] });
  send('pausePlan', { ...order, st: [0, 2] });
  send('activateTimerMode', { gId: gateway._id, tId: last.macaddr, timerIndex: 0, volU: 'L' });
  wait(6 * 3600);
  expect([first, idle, last].map(({ currentMode }) => currentMode)).toEqual(['T', 'N', 'T']);
  expect(heard('result', 'st')).toEqual([
    '0 pausePlan-res invalid',
    '0 reqWorkModeSync-res Succeed 0,2',
    '0 activateTimerMode-res Succeed',
    '21600 resumeWorkMode',
  ]);
});

test('a copy replaces all plans, and puts none into force', () => {
  const { at, send, heard } = testGarden(inForce);
  const active = device({ currentMode: 'I', intervalMode: [intervalPlan({ act: true })] });
  at.gateway.pendravel!.push(active);
  const places = { sourceGindex: 0, targetGindex: 0, sourceTindex: 1, targetTindex: 0 };
  const order = { sourceGId: at.gateway.macaddr, targetGId: '', ...places, ...who };
  send('copyPlan', order);
  at.device.currentMode = 'N';
  send('copyPlan', order);
  expect(heard('result')).toEqual(['0 copyPlan-res invalid', '0 copyPlan-res Succeed']);
  expect(at.device).toMatchObject({ currentMode: 'N', timerMode: [], intervalMode: [{ act: false }] });
  expect(active.intervalMode[0].act).toBe(true);
});
