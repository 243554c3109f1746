/*
 * Checks how a gateway deals with plans that a phone sends it on the home network, and which ports
 * the bridge opens to a browser. The plan tests call `answerAtHome` directly and move the garden's
 * clock with `wait`, in seconds. They compare two views: `at.device` holds what the server has
 * stored, while `onGateway` gives what the gateway goes by, and a `secretive` gateway keeps the
 * two apart. The bridge test uses real sockets instead.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import io from 'socket.io-client';
import { afterAll, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { BRIDGE_PATH, type HomeSlot } from '../../src/protocol/local.ts';
import { ALL_PLANS } from '../../src/protocol/plans.ts';
import { intervalPlan } from '../records.ts';
import { keepPlans } from '../simulation/simulation.ts';
import { isValveOpen } from '../simulation/watering.ts';
import { endWorlds } from '../world.ts';
import { openBridge } from './bridge.ts';
import { answerAtHome } from './home-answers.ts';
import { closeHomeNetwork, HOME_ADDRESS, homeGateway, putOnHomeNetwork } from './home-network.ts';
import { onGateway } from './unshared-plans.ts';

// The home network is kept in module-level state, so its listeners and connections outlive a test
// until they are closed here.
afterAll(() => {
  closeHomeNetwork();
  endWorlds();
});

// Firmware from 30080 on reads slots as text, and 30079 still wants numbers. A slot that can't be
// read throws before the plan is kept, so the answer is 'Failed' and the mode stays 'N'. In the
// last row the gateway takes the plan, yet the server's record stays at 'N'.
test.each<[what: string, gVer: string, slot: HomeSlot, secretive: boolean, result: string, mode: string]>([
  ['text', 'G030080', '5,2,1', false, 'Succeed', 'O'],
  ['numbers on older firmware', 'G030079', [5, 2, 1], false, 'Succeed', 'O'],
  ['text on older firmware', 'G030079', '5,2,1', false, 'Failed', 'N'],
  ['a slot without a duration', 'G030080', '5,2,', false, 'Failed', 'N'],
  ['kept from the server', 'G030080', '5,2,1', true, 'Succeed', 'N'],
])('a device waters by the plan that its gateway could read: %s', (_, gVer, slot, secretive, result, mode) => {
  const { at, wait, heard } = testGarden();
  at.gateway.gVer = gVer;
  keepPlans(at.world);
  const sch = { mode: 'O' as const, macaddr: at.device.macaddr, oddEvenMode: { date: false, slot: [slot] } };
  const answer = answerAtHome(at, { secretive }, { sch, head: 'setPnWkMode', gMacAddr: at.gateway.macaddr });
  // The garden's clock starts at 5:00, so the slot at 5:02 opens the valve after 120 seconds. The
  // second in which the server hears of the plan is long over by then.
  wait(121);
  expect([answer, at.device.currentMode]).toEqual([{ result }, mode]);
  expect(heard().includes('120 wateringOn')).toBe(result === 'Succeed');
});

test('a watering that the server has not heard of ends on the gateway, and brings back no plan', () => {
  const { at, wait } = testGarden();
  // With `doBack` and `prevMode` set, the end of a stored instant watering could bring back mode
  // 'O'; the one sent below must not.
  const { macaddr } = Object.assign(at.device, { currentMode: 'M', doBack: true, prevMode: 'O' });
  const manualMode = { action: true, duration: 1, Y: 2024, X: 3, Z: 5, H: 5, M: 0 };
  const sch = { mode: 'M' as const, macaddr, manualMode };
  answerAtHome(at, { secretive: true }, { sch, head: 'setPnWkMode', gMacAddr: at.gateway.macaddr });
  // Twice the single minute that the watering lasts.
  wait(120);
  const told = answerAtHome(at, {}, { head: 'getEDInfo', tId: [macaddr] });
  expect(told).toMatchObject({ dev: [{ sch: { mode: 'M', manualMode: { action: false } } }] });
  expect(at.device.currentMode).toBe('M');
});

test.each([
  ['on the home network', false],
  ['by the server', true],
])('a plan that only its gateway knows waters no more once it is deleted %s', (_, byServer) => {
  const { at, send, wait } = testGarden({ currentMode: 'M' });
  keepPlans(at.world);
  const address = { gMacaddr: at.gateway.macaddr, tMacaddr: at.device.macaddr };
  const sch = { mode: 'Y' as const, macaddr: at.device.macaddr, monthMode: { month: 6, slot: ['5,2,30'] } };
  answerAtHome(at, { secretive: true }, { sch, head: 'setPnWkMode', gMacAddr: at.gateway.macaddr });
  // One minute into a watering that began at 5:02 and would go on until 5:32, so only the deletion
  // can explain a closed valve 15 seconds later.
  wait(180);
  expect(isValveOpen(at.device)).toBe(true);
  // The server's record never showed the month plan, yet its command has to end that plan on the
  // gateway, too.
  if (byServer) send('deactMonthTimer', { ...address, userList: '', userId: '' });
  else answerAtHome(at, { secretive: true }, { head: 'delPnWkMode', ...address });
  wait(15);
  expect(isValveOpen(at.device)).toBe(false);
});

test('an interval plan that the server has not heard of outlasts a stored one, and ends when it is stopped', () => {
  const { at, send } = testGarden({ intervalMode: [intervalPlan()] });
  const [gMacaddr, macaddr] = [at.gateway.macaddr, at.device.macaddr];
  const sch = { mode: 'I' as const, macaddr, intervalMode: { interval: 2, Y: 2026, X: 6, Z: 1, slot: ['6,0,10'] } };
  answerAtHome(at, { secretive: true }, { sch, head: 'setPnWkMode', gMacAddr: gMacaddr });
  const address = { gMacaddr, tMacaddr: macaddr, userList: '', userId: '' };
  // Reads the gateway's view, as the stored record isn't told of the plan under test.
  const modeAfter = () => onGateway(at.device).currentMode;
  // Index 0 is the stored plan, so deleting it must leave the phone's plan running; stopping with
  // `ALL_PLANS` covers that one as well.
  send('deleteIntervalTimer', { ...address, planIndex: 0, sendToGFlag: false, prevModeFlag: false, prevModeNew: '' });
  expect(modeAfter()).toBe('I');
  send('deactIntervalTimer', { ...address, planIndex: ALL_PLANS });
  expect(modeAfter()).toBe('N');
});

test('the bridge leads to the gateways, and to no other port', async () => {
  const { at } = testGarden();
  const server = createServer();
  openBridge(server);
  await putOnHomeNetwork(at);
  await new Promise<void>((listening) => server.listen(0, listening));
  // Something does listen on this port, so a 'disconnect' shows that the bridge turned the address
  // down, not that the connection failed.
  const own = (server.address() as AddressInfo).port;
  const firstNews = (port: number) =>
    new Promise((resolve) => {
      const query = { address: HOME_ADDRESS, port };
      // Each call needs a connection of its own, because the bridge reads the port from the
      // handshake's query.
      const socket = io(`http://localhost:${own}`, {
        path: BRIDGE_PATH,
        forceNew: true,
        transports: ['websocket'],
        query,
      });
      // Whichever event comes first decides. Closing after 'opened' sets off 'disconnect' as well,
      // but a settled promise ignores the second `resolve`.
      for (const event of ['opened', 'disconnect']) socket.once(event, () => (resolve(event), socket.close()));
    });
  expect([await firstNews(homeGateway(at.gateway.macaddr).port), await firstNews(own)]).toEqual([
    'opened',
    'disconnect',
  ]);
  server.close();
});
