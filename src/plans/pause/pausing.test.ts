import { beforeEach, describe, expect, it, test } from 'vitest';
import { device, gateway, GATEWAY, keepTree } from '@fixtures/garden';
import { texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { setTime, settled, wait } from '@fixtures/time';
import { isMarkedDone } from '@/app/screen/done-mark';
import { popUps } from '@/app/screen/pop-ups';
import { pausedText } from '@/devices/list/work-mode';
import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways, serverUTCOffset } from '@/services/account';
import { preferences } from '@/services/preferences';
import { Lan, words } from '@/services/texts';
import { wallTime } from '@/services/wall-time';
import { checkHours, lastLength, pauseEndText, type PauseLength } from './pause-length';
import { askToPause, askToPauseAll, pausePlans, type PauseTarget } from './pausing';

const [LAWN, ROSES, HEDGE] = ['D000000000000001', 'D000000000000002', 'D000000000000003'];
const week = { currentMode: 'T', intervalMode: [], timerMode: [], pausedMode: '' } as const;
const devices = () => gateways.value[0].pendravel!;
const one = (id = LAWN) => devices().find(({ macaddr }) => macaddr === id)!;
const length: PauseLength = { preset: 6, own: 72 };
const order = () => lastPayload('pausePlan');

beforeEach(() => {
  setTime('2026-06-01T05:00:30Z');
  const named = (macaddr: string, fields: Partial<EndDeviceRecord> = {}) =>
    device({ ...week, macaddr, name: macaddr, ...fields } as Partial<EndDeviceRecord>);
  keepTree(gateway([named(LAWN), named(ROSES), named(HEDGE)], { _id: 'g1' }));
});

/** The server takes the pause that was asked for last. */
const takePause = (reply: object = {}): void => {
  const { allPn, st, pauseDur, selfPauseDur, pdType, mqId, tId: tMacaddr, tIndex } = order();
  const named = allPn ? { st: st.join() } : { tMacaddr, tIndex, pMode: 'T' };
  const amounts = { pDur: pauseDur * 10, spDur: selfPauseDur * 10, pdt: pdType };
  hear('reqWorkModeSync-res', { result: 'Succeed', gMacaddr: GATEWAY, allPn, ...named, ...amounts, mqId, ...reply });
};

const single: PauseTarget = { gateway: GATEWAY, devices: [LAWN], all: false };

describe('a device’s pause', () => {
  it('is confirmed by its own answer only, not by the one that follows a setting', () => {
    pausePlans(single, length);
    expect(order()).toMatchObject({ gId: 'g1', tId: LAWN, tIndex: 0, pauseDur: 6, pdType: 0, allPn: false, st: [] });
    expect(order().mqId).toMatch(/^\d\d-1\/6\/2026, Mon, 11:00$/);
    hear('reqWorkModeSync-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: LAWN, tIndex: 0, mqId: '' });
    hear('pausePlan-res', { result: 'gUpdateError', errMsg: 'Busy' });
    expect(told()).toBe(`${Lan.add_pn_err_5}gUpdateError. Busy`);
    expect(one()).toMatchObject({ currentMode: 'T', pausedMode: '' });

    pausePlans(single, length);
    takePause();
    const paused = { currentMode: 'N', pausedMode: 'T', pauseDur: 6, selfPauseDur: 72, pdType: 0 };
    expect(one()).toMatchObject({ ...paused, mqId: order().mqId });
    expect(popUps).toHaveLength(1);
  });

  it.each([
    ['has another ID', 'T', { mqId: '0' }, []],
    ['might tell of one', 'T', { mqId: '0', pDur: 60 }, ['getAllDevices']],
    ['repeats the one that the device has', 'M', { mqId: '07-tomorrow' }, []],
  ] as const)('does not begin with an answer to a setting that %s', (_, currentMode, told, asked) => {
    Object.assign(one(), { currentMode, pausedMode: 'T', mqId: '07-tomorrow' });
    hear('reqWorkModeSync-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: LAWN, tIndex: 0, ...told });
    expect([one(), sentCommands()]).toMatchObject([{ currentMode, mqId: '07-tomorrow' }, asked]);
  });

  it.each([
    ['without its devices', { gMacaddr: GATEWAY, allPn: true }],
    ['without its gateway', { tMacaddr: LAWN, allPn: false }],
    ['for a device that is back in its plan unreported', { gMacaddr: GATEWAY, allPn: true, st: '0,1' }],
  ])('of another phone may be told %s, so the device list has to tell', (_, reply) => {
    one(ROSES).currentMode = 'M';
    hear('reqWorkModeSync-res', { result: 'Succeed', pDur: 60, mqId: '07-tomorrow', ...reply });
    expect(sentCommands()).toEqual(['getAllDevices']);
  });

  it('is told without pop-up when another phone asked, and only for a plan', () => {
    const reply = { result: 'Succeed', gMacaddr: GATEWAY, allPn: true, pDur: -10, spDur: 123, pdt: 0, mqId: '07-x' };
    one(HEDGE).currentMode = 'M';
    hear('reqWorkModeSync-res', { ...reply, st: '' });
    expect(one().currentMode).toBe('T');
    hear('reqWorkModeSync-res', { ...reply, st: '1,2' });
    expect(devices().map(({ currentMode }) => currentMode)).toEqual(['T', 'N', 'M']);
    expect(one(ROSES)).toMatchObject({ pausedMode: 'T', pauseDur: -1, selfPauseDur: 12.3 });
    expect(popUps).toHaveLength(0);
  });

  it('waits for the server’s time zone at a slow start', async () => {
    serverUTCOffset.value = undefined;
    pausePlans(single, length);
    await wait(3);
    expect(sentCommands()).toEqual([]);
    hear('serverUTCOffset', { sOffset: 0 });
    await wait(1);
    expect([sentCommands(), popUps]).toEqual([['pausePlan'], []]);
  });

  test.each([
    ['its plan has ended meanwhile', () => (one().currentMode = 'N'), () => Lan.pauseAll],
    ['it is out of reach', () => (one().status = 'Not connected'), () => Lan.tOfflineMsg],
    ['the gateway’s time is unknown', () => (serverUTCOffset.value = undefined), () => words.clockUnknown],
  ])('is not sent when %s', async (_, change, text) => {
    change();
    pausePlans(single, length);
    await wait(10);
    expect(told()).toBe(text());
    expect(sentCommands()).toEqual([]);
  });
});

describe('a pause of all devices', () => {
  it('takes those that keep to a plan, are in view and in reach', () => {
    Object.assign(one(LAWN), { hide: true });
    one(ROSES).status = 'Not connected';
    askToPauseAll();
    expect(popUps.at(-1)!.props).toMatchObject({ title: Lan.pauseTitle2, target: { devices: [HEDGE], all: true } });
    one(HEDGE).currentMode = 'Z';
    askToPauseAll();
    expect(told()).toContain(one(ROSES).name);
    one(LAWN).currentMode = one(ROSES).currentMode = 'N';
    askToPauseAll();
    expect(told()).toBe(Lan.pauseAll);
  });

  it('reaches the right ones although another phone has changed their order', () => {
    pausePlans({ gateway: GATEWAY, devices: [ROSES, HEDGE], all: true }, length);
    expect(order()).toMatchObject({ tId: LAWN, tIndex: 0, st: [1, 2] });
    devices().reverse();
    takePause();
    expect([LAWN, ROSES, HEDGE].map((id) => one(id).currentMode)).toEqual(['T', 'N', 'N']);
  });

  const endless: PauseLength = { preset: -1, own: 72 };
  const inBatch = { currentMode: 'M', doBack: true, manualMode: [{ action: true, duration: 5 }] };
  it.each([
    ['is off', { currentMode: 'N' }, endless, true],
    ['is hidden', { hide: true }, endless, false],
    ['has gone out of reach', { status: 'Not connected' }, endless, false],
    ['waits for its turn in a batch', inBatch, endless, false],
    ['pauses already, but not for so long', { currentMode: 'N', pausedMode: 'T', pauseDur: 6 }, endless, false],
    ['pauses already, and for longer', { currentMode: 'N', pausedMode: 'T', pauseDur: 24 }, length, true],
  ] as [string, object, PauseLength, boolean][])(
    'names the device that waters meanwhile, or is marked as done: one %s',
    async (_, fields, hours, isDone) => {
      Object.assign(one(ROSES), fields);
      pausePlans({ gateway: GATEWAY, devices: [LAWN, ROSES, HEDGE], all: true }, hours);
      expect(order()).toMatchObject({ st: [0, 2] });
      takePause();
      await settled();
      const text = fillIn(words.goOnWatering, { names: ROSES });
      expect([isMarkedDone('pauseAll'), texts()]).toEqual([isDone, isDone ? [] : [`${text} ${words.pausedOthers}`]]);
    },
  );
});

test('several interval plans pause together', () => {
  Object.assign(one(), { currentMode: 'I', intervalMode: [{ act: true }, { act: false }, { act: true }] });
  askToPause(one());
  expect(popUps.at(-1)!.props).toMatchObject({ title: Lan.pauseTitle3, last: { own: 72, preset: undefined } });
});

test.each([
  [{}, { own: 72 }],
  [
    { pauseDur: 24, selfPauseDur: 24, pdType: 0 },
    { preset: 24, own: 24 },
  ],
  [{ pauseDur: 24, selfPauseDur: 24, pdType: 1 }, { own: 24 }],
  [
    { pauseDur: -1, selfPauseDur: 0, pdType: 0 },
    { preset: -1, own: 72 },
  ],
  [{ pauseDur: 0, selfPauseDur: 5, pdType: 0 }, { own: 5 }],
])('%o offers %o again', (fields, last) => {
  expect(lastLength(device(fields as Partial<EndDeviceRecord>))).toEqual(last);
});

test.each([
  [{ pauseDur: 12.5, mqId: '07-1/6/2026, Mon, 20:30' }, 'Paused for 12.5 hours until 1/6/2026, Mon, 20:30'],
  [{ pauseDur: -1, mqId: '07-1/6/2026' }, 'Paused indefinitely since 1/6/2026'],
  [{ pauseDur: null, mqId: null }, 'Paused'],
])('a card tells of %o: %s', (fields, text) => {
  expect(pausedText(device(fields as Partial<EndDeviceRecord>)).replace(/<[^>]+>/g, '')).toBe(text);
});

test.each([
  [0.1, true, 0.1],
  [240, true, 240],
  [12.34, true, 12.3],
  [0.06, false, 0.1],
  [240.04, false, 240],
  [null, false, null],
])('%s hours: %s, shown as %s', (typed, isValid, hours) => {
  expect(checkHours(typed)).toEqual({ isValid, hours });
});

test.each([
  ['D', [2024, 3, 5, 9, 7], 72, '8/3/2024, Fri, 09:07'],
  ['D', [2024, 12, 31, 23, 30], 1, '1/1/2025, Wed, 00:30'],
  ['M', [2024, 3, 5, 23, 59], 0.1, '3/6/2024, Wed, 00:05'],
  ['Y', [2024, 3, 5, 9, 7], 12.3, '2024/3/5, Tue, 21:25'],
  ['D', [2024, 3, 5, 9, 7], -1, '01/06/2026, Mon, 05:00'],
] as const)('with pattern %s, %j and %s hours lead to %s', (pattern, [Y, X, Z, H, M], hours, text) => {
  preferences.DatePattern = pattern;
  expect(pauseEndText(gateways.value[0], wallTime({ Y, X, Z, H, M }), hours)).toBe(text);
  preferences.DatePattern = 'D';
});
