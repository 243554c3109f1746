import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree, listOf } from '@fixtures/garden';
import { answer, texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { connectLink, lastPayload, linked, sent, sentCommands } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import { isMarkedDone } from '@/app/screen/done-mark';
import { overlayText } from '@/app/screen/overlay';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { joinText, popUps, type PopUpText } from '@/app/screen/pop-ups';
import { endRevokedSession } from '@/app/session-end';
import { fillIn } from '@/i18n/fill-in';
import { DeviceType } from '@/protocol/device-types';
import type { ChainRow, EndDeviceRecord } from '@/protocol/records';
import { account, deviceOf, gateways, systemParameters } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { wallTime } from '@/services/wall-time';
import { changeInstantSwitch } from '@/watering/instant/instant-switch';
import { batchPage, batchRows, changeRowStart, chooseBatch, leftOutOfBatch, openBatch, toggleRow } from './batch-page';
import { ALL_GATEWAYS, batchKey, batchNames, hasShortcut } from './batch-plans';
import { batchRow, rowBegin, rowEnd } from './batch-rows';
import { isUnderWay, startShortcut, stopShortcut, toggleShortcut } from './batch-shortcuts';
import { startShownBatch } from './batch-start';
import { stopShownBatch } from './batch-stop';
import { shortcutsSharing } from './shared-rows';

const OTHER = 'BBBB000000000002';
const [LAWN, HEDGE, BEDS] = ['D000000000000001', 'D000000000000002', 'D000000000000003'];
const saved = (fields: Partial<ChainRow>): Pick<EndDeviceRecord, 'chainMode'> => ({
  chainMode: [{ use: true, dm: 10, ds: 0, start: '0', ...fields }],
});

const pulses = { ecoOn: 2, ecoOff: 3, ecoOnS: 0, ecoOffS: 0 };
const instant = { currentMode: 'M', doBack: true, manualMode: [{ action: true, duration: 5, ...pulses }] } as const;
const start = { Y: 2026, X: 6, Z: 1, H: 8, M: 0 };
/** Waters for its batch. */
const watering = {
  ...saved(start),
  ...instant,
  manualMode: [{ ...instant.manualMode[0], ...start }],
} as Partial<EndDeviceRecord>;

const waterings = () => sent.filter(({ command }) => command === 'activateManualMode').map(({ payload }) => payload);
const succeed = (event: 'saveChainMode' | 'saveAllChainMode') =>
  hear(`${event}-res`, { result: 'Succeed', ...lastPayload(event) });

/** The server answers the orders to water, or to stop, of these devices. */
function answerOrders(devices: string[], result = 'Succeed'): void {
  for (const tMacaddr of devices) hear('activateManualMode-res', { result, gMacaddr: GATEWAY, tMacaddr });
}

/** Three devices of one gateway, ten minutes each; the second and third follow the one before. */
function garden(...fields: Partial<EndDeviceRecord>[]): void {
  const rows = [{}, { start: '2', delay: 5 }, { start: '2', delay: 0 }] as const;
  const devices = [LAWN, HEDGE, BEDS].map((macaddr, index) =>
    device({ macaddr, name: `Device ${index + 1}`, ...saved(rows[index]), ...structuredClone(fields[index]) }),
  );
  keepTree(gateway(devices, { _id: 'g1' }));
}

beforeEach(() => {
  showDeviceList();
  setTime('2026-06-01T08:00:20Z');
});

describe('a row begins', () => {
  const at = (H: number, M: number, day = { Y: 2026, X: 12, Z: 31 }) => wallTime({ ...day, H, M });
  const row = (fields: Partial<ChainRow>) => batchRow({ gateway: gateway([]), device: device(saved(fields)) }, 0);
  const nextYear = { Y: 2027, X: 1, Z: 1 };

  it.each<[string, Partial<ChainRow>, number, number]>([
    ['at once', { start: '0' }, at(23, 45), at(23, 45)],
    ['after some minutes', { start: '1', delay: 30 }, at(23, 45), at(0, 15, nextYear)],
    ['at a time that is now', { start: '3', H: 23, M: 45 }, at(23, 45), at(23, 45)],
    ['at a time that has passed', { start: '3', H: 23, M: 44 }, at(23, 45), at(23, 44, nextYear)],
  ])('%s', (_, fields, now, expected) => {
    expect(rowBegin(row(fields), (now + 40_000) as never)).toBe(expected);
  });

  it.each<[string, Partial<ChainRow>, number, number]>([
    ['90 s', { dm: 1, ds: 30 }, 0, at(10, 1)],
    ['10 min in pulses', { eco: true, ecoOn: 3, ecoOnS: 0, ecoOff: 2, ecoOffS: 0 }, 5, at(10, 21)],
  ])('after one before it that takes %s', (_, before, delay, expected) => {
    const end = rowEnd(row(before), at(10, 0));
    expect(rowBegin(row({ start: '2', delay }), at(9, 0), end)).toBe(expected);
  });
});

describe('a start', () => {
  const twinTapTimer = { tType: DeviceType.twinTapTimer };
  const minutesOnly = { tType: DeviceType.tapTimer };
  const eco = (on: number, off = 15) => ({
    eco: true,
    ecoOn: Math.floor(on / 60),
    ecoOnS: on % 60,
    ecoOff: Math.floor(off / 60),
    ecoOffS: off % 60,
  });

  it.each<[Partial<EndDeviceRecord>, Partial<ChainRow>, string | undefined]>([
    [{}, { dm: 0, ds: 3 }, undefined],
    [{}, { dm: 0, ds: 2 }, 'Duration should be at least 3 seconds.'],
    [{}, { dm: 1440 }, Lan.invalidDur0],
    [{}, { ds: 60 }, Lan.invalidDur1s.trim()],
    [minutesOnly, { dm: undefined }, Lan.invalidDur1],
    [minutesOnly, { dm: 0 }, Lan.invalidDur1],
    [twinTapTimer, eco(60, 59), 'The Valve Off duration should be at least 60 seconds.'],
    [twinTapTimer, eco(60, 60), undefined],
    [{}, eco(60, 14), 'The Valve Off duration should be at least 15 seconds.'],
    [{}, eco(601), Lan.invalidEco1],
    [{}, { dm: 0, ds: 8, ...eco(3) }, 'The last ECO slot has a duration of 2 sec, which is not allowed.'],
    [{}, { dm: 0, ds: 9, ...eco(3) }, undefined],
    [{}, { dm: 100, ...eco(60) }, undefined],
    [{}, { dm: 101, ...eco(60) }, '(100)'],
    [{}, { start: '1', delay: 0 }, Lan.invalidDelay],
    [{}, { start: '2', delay: 0 }, 'The Start Time of the first selected device should not use "Postpone 2" option.'],
  ])('of a device %o with %o is told: %s', (fields, row, reason) => {
    keepTree(gateway([device({ name: 'Lawn', ...fields, ...saved(row) })]));
    startShortcut(GATEWAY, 0);
    expect(sentCommands()).toEqual(reason ? [] : ['saveChainMode']);
    if (reason) expect(told()).toContain(reason);
  });

  it('counts the pulses of all devices', () => {
    const devices = [1, 2, 3, 4, 5].map((n) =>
      device({ macaddr: `D00000000000000${n}`, name: `No. ${n}`, ...saved({ dm: 100, ...eco(60) }) }),
    );
    keepTree(gateway(devices));
    startShortcut(GATEWAY, 0);
    expect(sentCommands()).toEqual([]);
    expect(told()).toMatch(/^No\. 5: .*\(500\)/);
  });

  it('is refused as long as nobody knows the gateway’s time', () => {
    garden();
    home().rawOffset = null;
    openBatch(GATEWAY);
    startShownBatch();
    expect(sentCommands()).toEqual([]);
    expect(told()).toContain('local time');
  });

  it('keeps empty the eco times that nobody typed', async () => {
    garden({}, saved({ ecoOn: 2 }));
    startShortcut(GATEWAY, 0);
    const rows = lastPayload('saveChainMode').chainMode;
    succeed('saveChainMode');
    await vi.advanceTimersByTimeAsync(2000);
    const ecoTimes = (fields: unknown) => Object.keys(fields as object).filter((name) => name.startsWith('ecoO'));
    for (const orders of [rows, waterings()]) expect(orders.map(ecoTimes)).toEqual([[], ['ecoOn', 'ecoOnS'], []]);
  });

  it('gives each device its turn, and waters once, whatever happens to the list meanwhile', async () => {
    garden();
    openBatch(GATEWAY);
    startShownBatch();
    home().pendravel!.reverse();
    succeed('saveChainMode');
    expect(shownPanel.value).toBe('deviceList');
    expect(deviceOf(GATEWAY, HEDGE)!.chainMode![0]).toMatchObject({ start: '2', H: 8, M: 15, fs: false });

    vi.advanceTimersByTime(399);
    expect(waterings()).toEqual([]);
    await vi.advanceTimersByTimeAsync(2000);
    expect(waterings()).toMatchObject([
      { gId: 'g1', tId: LAWN, duration: 10, Y: 2026, X: 6, Z: 1, H: 8, M: 0 },
      { tId: HEDGE, H: 8, M: 15 },
      { tId: BEDS, H: 8, M: 25 },
    ]);
    answerOrders([LAWN, HEDGE, BEDS]);
    await vi.advanceTimersByTimeAsync(0);
    expect([popUps, isMarkedDone('more')]).toEqual([[], true]);
  });

  describe('asks about a device without a tick that still waters', () => {
    const question = (...names: string[]) => fillIn(words.lastStartGoesOn, { names: names.join(', ') });
    const orders = () => sent.map(({ payload }) => (payload as { tId?: string }).tId ?? 'the save');

    it.each([
      ['"Yes" turns it off first', true, [HEDGE, 'the save', LAWN]],
      ['"No" leaves it alone', false, ['the save', LAWN]],
      ['without an answer nothing starts', undefined, []],
    ])('%s', async (_, isSure, expected) => {
      garden(watering, watering, { chainMode: [] });
      openBatch(GATEWAY);
      toggleRow(batchRows.value[1]);
      startShownBatch();
      expect([sentCommands(), told()]).toEqual([[], question('Device 2')]);
      await answer(isSure);
      await vi.advanceTimersByTimeAsync(2000);
      if (isSure) answerOrders([HEDGE]);
      await vi.advanceTimersByTimeAsync(0);
      if (sent.length) succeed('saveChainMode');
      await vi.advanceTimersByTimeAsync(2000);
      expect([orders(), popUps]).toEqual([expected, []]);
    });

    it('and starts nothing if the stop is refused', async () => {
      garden(watering, watering);
      openBatch(GATEWAY);
      toggleRow(batchRows.value[1]);
      startShownBatch();
      await answer(true);
      await vi.advanceTimersByTimeAsync(2000);
      answerOrders([HEDGE], 'gNotMatch');
      await vi.advanceTimersByTimeAsync(0);
      expect([orders(), shownPanel.value, popUps.length]).toEqual([[HEDGE], 'batch', 1]);
    });

    it('never again after a "No", even if another phone starts others meanwhile', async () => {
      garden(watering, watering);
      openBatch(GATEWAY);
      batchRows.value.slice(1).forEach(toggleRow);
      startShownBatch();
      Object.assign(deviceOf(GATEWAY, BEDS)!, structuredClone(watering));
      await answer(false);
      expect(told()).toBe(question('Device 3'));
      await answer(false);
      expect(orders()).toEqual(['the save']);
    });
  });

  it('names the device whose plan was paused from the home network, and is off now', async () => {
    garden({}, { currentMode: 'M', susFlag: true, susMode: 'T' });
    startShortcut(GATEWAY, 0);
    succeed('saveChainMode');
    await vi.advanceTimersByTimeAsync(2000);
    answerOrders([LAWN, HEDGE, BEDS]);
    expect(texts()).toEqual([`Device 2: ${words.planIsOff}`]);
  });

  it('that was tried twice waters once, though both are answered', async () => {
    garden();
    startShortcut(GATEWAY, 0);
    vi.advanceTimersByTime(10_000);
    startShortcut(GATEWAY, 0);
    succeed('saveChainMode');
    succeed('saveChainMode');
    await vi.advanceTimersByTimeAsync(5000);
    expect(waterings()).toHaveLength(3);
  });

  describe('that has timed out', () => {
    /** Starts a batch, and returns what the server would answer. */
    function start(number: number, fields: Partial<ChainRow> = {}) {
      for (const { chainMode } of home().pendravel!) chainMode![number] = { ...chainMode![0]!, ...fields };
      startShortcut(GATEWAY, number);
      return { result: 'Succeed', ...lastPayload('saveChainMode') };
    }
    let lost: ReturnType<typeof start>;

    /** The minutes of the waterings that follow these answers. */
    async function minutesAfter(...answers: object[]) {
      for (const answer of answers) hear('saveChainMode-res', answer);
      await vi.advanceTimersByTimeAsync(5000);
      return waterings().map((order) => (order as { duration: number }).duration);
    }

    beforeEach(() => {
      garden();
      lost = start(0);
      vi.advanceTimersByTime(10_000);
    });

    it('waters once when its answer comes, also after a new list and beside another open batch', async () => {
      garden();
      openBatch(GATEWAY);
      chooseBatch(1);
      expect(await minutesAfter(lost, lost)).toEqual([10, 10, 10]);
      expect(shownPanel.value).toBe('batch');
    });

    it('opens no valve when its answer has waited in the phone, and the user reads that it failed', async () => {
      vi.advanceTimersByTime(16_000);
      expect(await minutesAfter(lost)).toEqual([]);
      expect(told()).toBe(Lan.timeout);
    });

    it.each<[string, () => object]>([
      ['another batch', () => ({ chainIdx: 1 })],
      ['other devices', () => ({ pnIndex: [1], chainMode: lost.chainMode.slice(0, 1) })],
      ['other ticks', () => ({ chainMode: lost.chainMode.map((row, index) => ({ ...row, use: !index })) })],
      ['another gateway', () => ({ gMacaddr: OTHER })],
    ])('opens no valve when another phone saves %s', async (_, fields) => {
      expect(await minutesAfter({ ...lost, ...fields() })).toEqual([]);
      expect(told()).toBe(Lan.timeout);
    });

    it('takes nothing from another batch that waits', async () => {
      const other = start(1, { dm: 7 });
      expect((await minutesAfter(lost, other)).sort()).toEqual([10, 10, 10, 7, 7, 7]);
    });

    it.each(['first', 'last'])('gives way to a changed second try that is answered %s', async (order) => {
      const again = start(0, { dm: 7 });
      expect(await minutesAfter(...(order === 'first' ? [again, lost] : [lost, again]))).toEqual([7, 7, 7]);
    });

    it('stays failed when the second try is refused', async () => {
      start(0);
      expect(await minutesAfter({ result: 'gUpdateError' }, lost)).toEqual([]);
    });

    it('leaves out a device that the user has turned off meanwhile', async () => {
      changeInstantSwitch(home(), deviceOf(GATEWAY, HEDGE)!, 'off');
      await minutesAfter(lost);
      expect(waterings().filter(({ action }) => action)).toMatchObject([{ tId: LAWN }, { tId: BEDS }]);
    });

    it('is called off by a stop', async () => {
      stopShortcut(GATEWAY, 0);
      expect(await minutesAfter(lost)).toEqual([]);
    });
  });

  it('reaches the last of very many devices', async () => {
    const ids = Array.from({ length: 200 }, (_, index) => `D${String(index).padStart(15, '0')}`);
    keepTree(gateway(ids.map((macaddr) => device({ macaddr, ...saved({}) }))));
    startShortcut(GATEWAY, 0);
    succeed('saveChainMode');
    await vi.advanceTimersByTimeAsync(80_000);
    expect([waterings().length, popUps.length]).toEqual([200, 0]);
  });

  it('reaches its devices over a link that has to answer after each gap', async () => {
    garden();
    const usual = systemParameters.value;
    systemParameters.value = { ...usual, suspendAllGap: 5000 };
    connectLink.mockImplementation(() => {
      if (Date.now() < answeredAt + 5000) return;
      linked.value = false;
      answeredAt = Date.now() + 100;
      setTimeout(() => (linked.value = true), 100);
    });
    let answeredAt = Date.now();
    startShortcut(GATEWAY, 0);
    succeed('saveChainMode');
    await vi.advanceTimersByTimeAsync(17_000);
    connectLink.mockReset();
    systemParameters.value = usual;
    expect(waterings()).toHaveLength(3);
  });

  it.each(['saveChainMode-res', 'saveAllChainMode-res'] as const)(
    'from another phone may lack the batch, so the device list has to tell: %s',
    (event) => {
      garden();
      hear(event, { result: 'Succeed' });
      expect(sentCommands()).toEqual(['getAllDevices']);
    },
  );

  it('from another phone only changes what is kept', async () => {
    garden();
    const batch = { chainIdx: 2, chainName: ['', '', 'Front', ''], chainSCone: true };
    const row = { use: true, dm: 7, start: '0' };
    hear('saveChainMode-res', {
      result: 'Succeed',
      gMacaddr: GATEWAY,
      chainMode: [row, row],
      pnIndex: [1, 9],
      ...batch,
    });
    await vi.advanceTimersByTimeAsync(5000);
    expect(deviceOf(GATEWAY, HEDGE)!.chainMode![2]).toEqual(row);
    expect([batchNames(GATEWAY)[2], hasShortcut(GATEWAY, 2), home().chainIdx]).toEqual(['Front', true, 2]);
    expect(sentCommands()).toEqual([]);
  });

  it('of all gateways counts by the clock of each, and goes on where the device before has finished', async () => {
    const beds = device({ macaddr: BEDS, name: 'Beds', ...saved({ start: '2', delay: 5 }) });
    keepTree(
      gateway([device()], { _id: 'g1' }),
      gateway([device({ macaddr: HEDGE, ...saved({}) })], { macaddr: OTHER, _id: 'g2', rawOffset: 7200 }),
      gateway([beds], { macaddr: 'CCCC000000000003', _id: 'g3', rawOffset: -3600 }),
    );
    startShortcut(ALL_GATEWAYS, 0);
    expect(lastPayload('saveAllChainMode').dataSet).toMatchObject([
      { gIndex: 1, gMacaddr: OTHER, pnIndex: [0], chainMode: [{ H: 10, M: 0 }] },
      { gIndex: 2, pnIndex: [0], chainMode: [{ H: 7, M: 15 }] },
    ]);
    succeed('saveAllChainMode');
    await vi.advanceTimersByTimeAsync(1000);
    expect(waterings()).toMatchObject([
      { gId: 'g2', H: 10 },
      { gId: 'g3', H: 7 },
    ]);
    expect(account.value!.chainIdx).toBe(0);
  });

  it.each<[Partial<EndDeviceRecord>, PopUpText]>([
    [{ status: 'Not connected' }, `Device 2: ${Lan.testErr8}`],
    [{ battery: 1 }, joinText({ name: 'Device 2: ' }, Lan.replaceBtty, Lan.battErrTxt)],
    [{ currentMode: 'Z' }, `Device 2: ${Lan.testErr9}`],
    [saved({ dm: 0, ds: 20 }), `Device 2: ${Lan.masterValveErr3}34${Lan.masterValveErr4}`],
  ])('needs every device: one with %o stops all', (fields, reason) => {
    garden({}, fields);
    const gaps = { opGap: 15, clGap: -15 };
    const main = device({ macaddr: 'D000000000000004', currentMode: 'Z', slaveV: [HEDGE], ...gaps });
    home().pendravel!.push(main);
    startShortcut(GATEWAY, 0);
    expect([sentCommands(), told()]).toEqual([[], reason]);
  });
});

it('opens no valve whose master valve has gone out of reach while the batch was saved', async () => {
  garden({}, {}, { currentMode: 'Z', slaveV: [HEDGE], ...saved({ use: false }) });
  startShortcut(GATEWAY, 0);
  deviceOf(GATEWAY, BEDS)!.status = 'Not connected';
  succeed('saveChainMode');
  await vi.advanceTimersByTimeAsync(2000);
  expect(waterings()).toEqual([expect.objectContaining({ tId: LAWN })]);
  expect(told()).toContain(`Device 3: ${Lan.testErr8}`);
});

it('names the devices that refuse their orders, as its gateway may have dropped out', async () => {
  garden();
  const refuse = (command: 'activateManualMode' | 'activateTimerMode', ...devices: string[]) => {
    for (const tMacaddr of devices) hear(`${command}-res`, { result: 'gOffline', gMacaddr: GATEWAY, tMacaddr });
    return texts();
  };
  startShortcut(GATEWAY, 0);
  succeed('saveChainMode');
  await vi.advanceTimersByTimeAsync(2000);
  expect(refuse('activateManualMode', LAWN, HEDGE)).toEqual([
    `Device 1: ${Lan.gOfflineMsg}`,
    `Device 2: ${Lan.gOfflineMsg}`,
  ]);

  popUps.length = 0;
  garden({ currentMode: 'M', doBack: true, prevMode: 'T' });
  stopShortcut(GATEWAY, 0);
  await vi.advanceTimersByTimeAsync(2000);
  expect(refuse('activateTimerMode', LAWN)).toEqual([`Device 1: ${Lan.gOfflineMsg}`]);
});

it('is under way from its start to its stop, but not for a device that waters for something else by now', async () => {
  garden();
  const state = () => [0, 1].map((number) => isUnderWay(GATEWAY, number));
  for (const { chainMode } of home().pendravel!) chainMode![1] = { ...chainMode![0]! };
  expect(state()).toEqual([false, false]);
  startShortcut(GATEWAY, 0);
  succeed('saveChainMode');
  await vi.advanceTimersByTimeAsync(2000);
  answerOrders([LAWN, HEDGE, BEDS]);
  expect(state()).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(0);
  expect(isMarkedDone(batchKey({ scope: GATEWAY, number: 0 }))).toBe(true);

  stopShortcut(GATEWAY, 0);
  await vi.advanceTimersByTimeAsync(2000);
  answerOrders([LAWN, HEDGE]);
  expect(state()).toEqual([true, false]);
  const own = { action: true, duration: 5, Y: 2026, X: 6, Z: 1, H: 8, M: 40, doBackSwitch: true, wType: 'd' };
  hear('activateManualMode-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: BEDS, manualMode: own });
  expect(state()).toEqual([false, false]);
});

describe.each(['Not connected', 'Not synced'] as const)('a gateway that is "%s"', (status) => {
  it.each([
    ['start', () => startShortcut(GATEWAY, 0), Lan.gOfflineMsg],
    ['stop', () => stopShortcut(GATEWAY, 0), Lan.gOfflineMsg],
    ['stop of all gateways', () => stopShortcut(ALL_GATEWAYS, 0), `Home: ${Lan.testErr6}`],
    [
      'start of all gateways',
      () => startShortcut(ALL_GATEWAYS, 0),
      status === 'Not synced' ? `Home: ${Lan.testErr6}` : `Device 1: ${Lan.testErr8}`,
    ],
  ])('takes no %s', async (_, act, reason) => {
    garden({ doBack: true });
    home().status = status;
    act();
    await vi.advanceTimersByTimeAsync(2000);
    expect([sentCommands(), told()]).toEqual([[], reason]);
  });

  it('has no rows beside those of other gateways', () => {
    keepTree(gateway([device({ macaddr: LAWN })]), gateway([device({ macaddr: HEDGE })], { macaddr: OTHER }));
    home().status = status;
    openBatch(ALL_GATEWAYS);
    expect(batchRows.value.map((row) => row.device)).toEqual([HEDGE]);
  });
});

describe('the page', () => {
  const starts = () => batchRows.value.map(({ start }) => start);

  it('lets nobody wait for a device that isn’t there', () => {
    garden();
    openBatch(GATEWAY);
    const [lawn, hedge, beds] = batchRows.value;
    toggleRow(lawn);
    expect(starts()).toEqual(['0', '1', '2']);
    toggleRow(hedge);
    toggleRow(beds);
    beds.start = '2';
    toggleRow(beds);
    expect(starts()).toEqual(['0', '1', '0']);
    changeRowStart(beds, '2');
    expect([starts()[2], told()]).toEqual(['0', Lan.invalidOperation]);
  });

  it('keeps what was typed when the user taps on the batch that is open', () => {
    garden();
    openBatch(GATEWAY);
    batchRows.value[0].time.minutes = 33;
    chooseBatch(0);
    expect(batchRows.value[0].time.minutes).toBe(33);
    chooseBatch(1);
    chooseBatch(0);
    expect(batchRows.value[0].time.minutes).toBe(10);
  });

  it('keeps the rows of its devices while others go, and shows only those that can water', () => {
    garden({}, {}, { hide: true });
    openBatch(GATEWAY);
    batchRows.value[1].time.minutes = 33;
    home().pendravel!.shift();
    expect(batchRows.value.map((row) => [row.device, row.time.minutes])).toEqual([[HEDGE, 33]]);
    startShownBatch();
    expect(told()).toContain('Postpone 2');
  });
});

describe('a batch whose devices can’t all water now', () => {
  const leftOut = () => leftOutOfBatch.value.map(({ device }) => device.name);

  it('names them, and leaves their rows as they were saved', () => {
    garden({}, { hide: true }, { status: 'Not connected' });
    openBatch(GATEWAY);
    expect(leftOut()).toEqual(['Device 2', 'Device 3']);
    startShownBatch();
    expect(lastPayload('saveChainMode').pnIndex).toEqual([0]);
  });

  it('takes the tick from one that has become a master valve, so that a shortcut can start the others', () => {
    garden({}, { currentMode: 'Z' });
    openBatch(GATEWAY);
    expect(leftOut()).toEqual(['Device 2']);
    startShownBatch();
    succeed('saveChainMode');
    startShortcut(GATEWAY, 0);
    expect([leftOut(), sentCommands(), popUps]).toEqual([[], ['saveChainMode', 'saveChainMode'], []]);
  });
});

describe('a batch of one gateway and one of all gateways', () => {
  const cottage = () => gateway([device({ macaddr: 'D000000000000009' })], { macaddr: OTHER, name: 'Cottage' });

  it('begin with different numbers, as they would share their rows', () => {
    garden();
    keepTree(home(), cottage());
    const first = (scope: string) => {
      openBatch(scope);
      return batchPage.number;
    };
    expect([first(GATEWAY), first(ALL_GATEWAYS)]).toEqual([0, 0]);
    home().chainSC = [true];
    gateways.value[1].chainIdx = 1;
    expect(first(ALL_GATEWAYS)).toBe(2);
    account.value!.chainIdx = 0;
    expect([first(GATEWAY), first(OTHER)]).toEqual([1, 1]);
  });

  it('tell of each other’s shortcuts, which water by the same rows', () => {
    keepTree(gateway([]), cottage());
    for (const one of gateways.value) one.chainSC = [true];
    home().chainName = ['Front'];
    account.value!.chainSC = [false, true];
    const shared = (scope: string) => [0, 1].map((number) => shortcutsSharing({ scope, number }).join(', '));
    expect(shared(ALL_GATEWAYS)).toEqual([`Front (Home), ${Lan.batch} 1 (Cottage)`, '']);
    expect(shared(GATEWAY)).toEqual(['', `${Lan.batch} 2 (${Lan.allGw})`]);
  });
});

test('a shortcut shows what the server has confirmed, for the gateway that it was sent for', () => {
  garden();
  toggleShortcut(GATEWAY, 2);
  expect(lastPayload('editChainSc')).toMatchObject({ gId: 'g1', chainSC: [null, null, true] });
  expect(hasShortcut(GATEWAY, 2)).toBe(false);
  hear('editChainSc-res', { result: 'gUpdateError', gMacaddr: GATEWAY });
  expect([hasShortcut(GATEWAY, 2), popUps.length]).toEqual([false, 1]);
  toggleShortcut(GATEWAY, 2);
  hear('editChainSc-res', { result: 'Succeed', gMacaddr: GATEWAY, chainSC: [null, null, true] });
  expect(hasShortcut(GATEWAY, 2)).toBe(true);
});

describe('a stop', () => {
  it('sends each device back to what it did before, and leaves alone those that are back, or off', async () => {
    garden(
      { ...instant, prevMode: 'I,1,3' } as never,
      { ...instant, prevMode: 'T', timerIndex: 2 } as never,
      { ...instant, prevMode: 'N' } as never,
    );
    const paused = { ...structuredClone(instant), prevMode: 'T', pausedMode: 'T' } as unknown as typeof watering;
    // Its plan was switched off after an instant watering, and the device turned off after that.
    const off = { action: false, duration: 0, Y: 2026, X: 5, Z: 31 };
    home().pendravel!.push(
      device({ macaddr: 'D000000000000004', ...saved({}), doBack: false }),
      device({ macaddr: 'D000000000000005', ...saved({}), ...instant, prevMode: 'T', manualMode: [off] }),
      device({ macaddr: 'D000000000000006', ...saved({}), ...paused }),
    );
    openBatch(GATEWAY);
    stopShownBatch();
    expect(shownPanel.value).toBe('deviceList');
    await vi.advanceTimersByTimeAsync(2000);
    expect(sent).toMatchObject([
      {
        command: 'activateIntervalMode',
        payload: { gId: 'g1', tId: LAWN, planIndex: -2, updateIntervalFlag: false, delFlag: false },
      },
      { command: 'activateTimerMode', payload: { tId: HEDGE, timerIndex: 2 } },
      { command: 'activateManualMode', payload: { tId: BEDS, action: false, duration: 0, ...pulses } },
      { command: 'activateManualMode', payload: { tId: 'D000000000000006', action: false } },
    ]);
  });

  it('ends a watering in whose midst a pause has brought the plan back, but leaves the plan alone after it', async () => {
    const first = { Y: 2026, X: 5, Z: 30 };
    const plans = [{ act: false }, { act: true, ...first }, { act: true }];
    const intervalMode = plans.map((plan) => ({ interval: 2, slot: [], ...plan }));
    garden({ ...instant, prevMode: 'N', pausedMode: 'I', mqId: '07-x', intervalMode } as never);
    hear('resumeWorkMode', { gId: GATEWAY, tId: LAWN, mqId: '07-x' });
    stopShortcut(GATEWAY, 0);
    await vi.advanceTimersByTimeAsync(2000);
    expect(sent).toMatchObject([{ command: 'activateIntervalMode', payload: { planIndex: 1, ...first } }]);

    hear('wateringOff', { gId: GATEWAY, tId: LAWN, isFakeOff: 0 });
    stopShortcut(GATEWAY, 0);
    await vi.advanceTimersByTimeAsync(2000);
    expect([sent.length, home().pendravel![0].currentMode]).toEqual([1, 'I']);
  });

  it('without a ticked device says so, and stays', () => {
    garden(...[1, 2, 3].map(() => ({ chainMode: [] })));
    openBatch(GATEWAY);
    stopShownBatch();
    expect([told(), shownPanel.value]).toEqual([Lan.onePnManual, 'batch']);
    stopShortcut(GATEWAY, 0);
    expect(told()).toBe(Lan.testErr7);
  });

  describe('reaches all that waters for the batch', () => {
    it('also what another phone has started since the page was opened, but for ticks taken away there', async () => {
      garden({}, { chainMode: [] }, { chainMode: [] });
      openBatch(GATEWAY);
      toggleRow(batchRows.value[0]);
      garden(watering, watering, { chainMode: [] });
      stopShownBatch();
      await vi.advanceTimersByTimeAsync(2000);
      expect(waterings()).toMatchObject([{ tId: HEDGE }]);
    });

    it.each([
      ['the page', () => (openBatch(GATEWAY), stopShownBatch()), 'Succeed'],
      ['the shortcut', () => stopShortcut(GATEWAY, 0), 'tOffline'],
    ])('from %s, and names what can’t hear it, whatever the server answers', async (_, stop, result) => {
      garden({ ...watering, hide: true }, { ...watering, status: 'Not connected' }, watering);
      stop();
      await vi.advanceTimersByTimeAsync(2000);
      expect(waterings()).toHaveLength(3);
      answerOrders([LAWN, BEDS]);
      answerOrders([HEDGE], result);
      await vi.advanceTimersByTimeAsync(0);
      expect(texts()).toEqual([`Device 2: ${Lan.pnOffline}`]);
    });

    it('while another gateway is offline', async () => {
      garden(watering);
      const far = device({ macaddr: 'D000000000000009', ...watering, status: 'Not available' });
      keepTree(gateway([far], { macaddr: OTHER, status: 'Not connected' }), home());
      stopShortcut(ALL_GATEWAYS, 0);
      await vi.advanceTimersByTimeAsync(2000);
      expect(waterings()).toMatchObject([{ tId: far.macaddr }, { tId: LAWN }]);
    });
  });

  /** Another phone has started this device. */
  const starts = (tMacaddr: string) =>
    hear('activateManualMode-res', {
      result: 'Succeed',
      gMacaddr: GATEWAY,
      tMacaddr,
      manualMode: { action: true, duration: 10, doBackSwitch: true, wType: 'd' },
    });

  it('goes on with the devices that another phone still starts meanwhile, each once', async () => {
    const stopped = async (tMacaddr: string) => {
      await vi.advanceTimersByTimeAsync(1000);
      answerOrders([tMacaddr]);
      hear('getAllDevices-res', listOf({ ...home() }));
      await vi.advanceTimersByTimeAsync(1000);
      return waterings().map(({ tId }) => tId);
    };
    garden();
    starts(LAWN);
    stopShortcut(GATEWAY, 0);
    starts(HEDGE);
    expect(await stopped(LAWN)).toEqual([LAWN, HEDGE]);
    starts(LAWN);
    starts(BEDS);
    expect(await stopped(HEDGE)).toEqual([LAWN, HEDGE, BEDS]);
    expect(await stopped(BEDS)).toHaveLength(3);
    expect(overlayText.value).toBeUndefined();
  });

  it('ends with the session', async () => {
    garden();
    starts(LAWN);
    stopShortcut(GATEWAY, 0);
    starts(HEDGE);
    await vi.advanceTimersByTimeAsync(1000);
    void endRevokedSession();
    await vi.advanceTimersByTimeAsync(5000);
    expect(waterings().map(({ tId }) => tId)).toEqual([LAWN]);
  });

  it('whose answers get lost is told once', async () => {
    garden(...([1, 2, 3].map(() => ({ ...instant, prevMode: 'T' })) as never[]));
    stopShortcut(GATEWAY, 0);
    await vi.advanceTimersByTimeAsync(40_000);
    expect(texts()).toEqual([Lan.timeout]);

    const wordsAfter = [BEDS, LAWN, HEDGE].map((tMacaddr) => {
      hear('activateTimerMode-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr });
      return texts();
    });
    expect(wordsAfter, 'late answers').toEqual([[Lan.timeout], [Lan.timeout], []]);
  });
});
