import { beforeEach, expect, it } from 'vitest';
import { device, gateway, home, keepTree } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent, sentPayloads } from '@fixtures/socket';
import type { TextQuestion } from '@/app/input/ask-for-text';
import { isAwaited } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import {
  batteryKind,
  changeBatteryKind,
  changeValveKind,
  editValvePulse,
  sendRelayState,
  valveKind,
} from './valve-settings';

const ID = 'D000000000000001';
const outlets = () => home().pendravel!;

function install(fields: Partial<EndDeviceRecord> = {}, more: Partial<GatewayRecord> = {}): void {
  const outlet = (number: number) => device({ macaddr: `${ID}_${number}`, tType: 16, tVer: 'V411035', ...fields });
  keepTree(gateway([outlet(1), outlet(2)], { _id: 'id-home', ...more }));
}

/** Opens the field for a value, types and saves; what is wrong with it comes back. */
async function type(text: string, item: 'pulse' | 'chargeDur'): Promise<string | undefined> {
  const done = editValvePulse(outlets()[1], item);
  const { props, close } = popUps.at(-1)!;
  const problem = (props.question as TextQuestion).check(text);
  close(problem ? undefined : text);
  await done;
  return problem;
}

beforeEach(() => install());

it.each([
  ['pulse', '19.6', 20],
  ['pulse', '19,4', 'The minimum value is 20.'],
  ['pulse', '1001', 'The maximum value is 1000.'],
  ['chargeDur', '501', 'The maximum value is 500.'],
  ['chargeDur', '0', 'Please enter a valid value!'],
  ['chargeDur', '', 'Please enter a valid value!'],
  ['chargeDur', '100', undefined],
] as const)('%s of "%s" ms: %s', async (item, text, result) => {
  const problem = await type(text, item);
  if (typeof result === 'number') {
    expect(sentPayloads()).toEqual([{ gId: 'id-home', tMacaddr: `${ID}_2`, tIndex: 1, value: result, item }]);
  } else expect([problem, sent]).toEqual([result, []]);
});

it('a valve that waters keeps its pulse, but not its battery', async () => {
  install({ total: -1 });
  await type('50', 'pulse');
  expect([texts(), sent]).toEqual([[Lan.stopW], []]);
  changeBatteryKind(home(), outlets()[0], 2);
  expect(sent).toHaveLength(1);
});

it('a late answer reaches the valve that was asked about, wherever it stands by now', async () => {
  await type('50', 'pulse');
  outlets().reverse();
  const answer = { gMacaddr: home().macaddr, tIndex: 1, pulseWidth: 50, chargeDur: 100 };
  hear('setPulseWidth-res', { result: 'Succeed', ...answer });
  expect(outlets().map(({ macaddr, pulse }) => [macaddr, pulse])).toEqual([
    [`${ID}_2`, 50],
    [`${ID}_1`, undefined],
  ]);
  expect(texts()).toEqual([`${Lan.osucceed} ${Lan.tsmcs3}`]);
});

it('a refusal is told also when it names the pulse that stays', async () => {
  await type('50', 'pulse');
  hear('setPulseWidth-res', { result: 'gOffline', pulseWidth: 100 });
  expect(texts()).toEqual([Lan.gOfflineMsg]);
});

it('the kind of battery goes back to what it was when the server refuses, and else counts for all outlets', () => {
  const shown = () => outlets().map(batteryKind);
  changeBatteryKind(home(), outlets()[0], 2);
  expect(shown()).toEqual([2, 2]);
  hear('editBatt-res', { result: 'gOffline', gId: 'id-home' });
  expect([shown(), home().status]).toEqual([[1, 1], 'Not connected']);

  popUps.splice(0);
  hear('editBatt-res', { result: 'Succeed', gId: 'id-home', tMacaddr: ID, item: 'batt', value: 3 });
  expect([shown(), texts()]).toEqual([[3, 3], []]);
});

it.each([
  ['S060849', 'V411035', 'gverErr2b'],
  ['S060850', 'V410699', 'tVerErr2'],
  ['S060850', 'V410700', undefined],
] as const)("the maker's valve needs a gateway and a device that know it: %s, %s", (gVer, tVer, refusal) => {
  install({ tVer }, { gVer });
  changeValveKind(home(), outlets()[0], 2);
  expect(texts()).toEqual(refusal ? [Lan[refusal]] : []);
  expect(sent).toHaveLength(refusal ? 0 : 1);
});

it('a valve of another make gets a flow meter of its own, once the server has agreed', () => {
  install({ latchType: 2, fmt: 3 });
  changeValveKind(home(), outlets()[0], 0);
  expect(sent[0].payload).toMatchObject({ tMacaddr: ID, latchType: 0, fmt: 4, tType: 16 });
  expect(valveKind(outlets()[1])).toBe(0);
  const address = { gMacaddr: home().macaddr, tMacaddr: ID };
  hear('editLatchType-res', { result: 'tNotMatch', ...address });
  expect([texts(), outlets()[0].fmt, valveKind(outlets()[1])]).toEqual([[Lan.timeout], 3, 2]);

  hear('editLatchType-res', { result: 'Succeed', ...address, latchType: 0, fmt: 5, pulse: 80 });
  expect(outlets()).toMatchObject(Array(2).fill({ latchType: 0, fmt: 5, pulse: 80 }));

  changeValveKind(home(), outlets()[0], 2);
  hear('editLatchType-res', { result: 'Succeed', ...address, latchType: 2, fmt: 3 });
  expect([outlets()[0].fmt, isAwaited('editLatchType')]).toEqual([3, false]);
});

it('the state of a relay is taken with "Success", where other answers say "Succeed"', () => {
  install();
  for (const result of ['Success', 'Fail']) {
    sendRelayState(home(), outlets()[1], 1);
    hear('initRelay-res', { result });
  }
  expect(sentPayloads()[0]).toEqual({ gId: home().macaddr, tId: `${ID}_2`, stat: 1 });
  expect(texts()).toEqual([Lan.osucceed, Lan.timeout]);
});
