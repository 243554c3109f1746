import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { fillStorage } from '@fixtures/full-storage';
import { device as deviceWith, GATEWAY, gateway as gatewayWith, home, keepTree, lawn, LAWN } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hearOfLawn } from '@fixtures/server';
import { sent, sentCommands } from '@fixtures/socket';
import { jump, setTime, wait } from '@fixtures/time';
import { areListsFresh } from '@/app/link/commands';
import { isAnyMarkedDone } from '@/app/screen/done-mark';
import { popUps } from '@/app/screen/pop-ups';
import { isSuspended } from '@/devices/list/work-mode';
import { currentRun } from '@/devices/live/instant-runs';
import { onWateringOff, onWateringOn } from '@/devices/live/watering-reports';
import { modeAfterInstant } from '@/devices/live/work-ahead';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord, InstantModeRecord, InstantRun } from '@/protocol/records';
import { serverUTCOffset } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { startInstantWatering, stopInstantWatering } from './instant-command';
import { fillInstantDraft, instantDraft } from './instant-draft';
import { muteInstantNotice } from './instant-notice';
import { changeInstantSwitch, stopButtonWatering } from './instant-switch';
import { SELF_DEFINED, takeOverOldKeys } from './remembered-duration';
import { startSeveralRuns } from './several-runs';

const titles = () => popUps.map(({ page, props }) => props.title ?? page);

/** A garden with one device, whose dialog is open. */
function open(device: Partial<EndDeviceRecord> = {}, gateway: Partial<GatewayRecord> = {}): void {
  keepTree(gatewayWith([deviceWith({ intervalMode: [], ...device })], { _id: 'g1', ...gateway }));
  fillInstantDraft(home(), lawn());
}

/** The server tells all phones of a watering that one of them has asked for. */
function hear(manualMode?: Partial<InstantModeRecord>, reply: Partial<ServerEvents['activateManualMode-res']> = {}) {
  const told = manualMode && { action: true, duration: 5, doBackSwitch: true, wType: 'd' as const, ...manualMode };
  hearOfLawn('activateManualMode-res', { manualMode: told, ...reply });
}

beforeEach(() => setTime('2026-06-01T08:00:20Z'));

describe('an order by duration', () => {
  it('carries seconds as hundredths, and offers the same the next time', () => {
    open();
    Object.assign(instantDraft, { duration: SELF_DEFINED, ownTime: { minutes: 5, seconds: 30 } });
    expect(startInstantWatering(home(), lawn())).toBe(true);
    expect(sent[0].payload).toMatchObject({ gId: 'g1', tId: LAWN, action: true, duration: 5.3, eco: false });

    fillInstantDraft(home(), lawn());
    expect(instantDraft).toMatchObject({ duration: SELF_DEFINED, ownTime: { minutes: 5, seconds: 30 } });
    instantDraft.duration = '0.3';
    startInstantWatering(home(), lawn());
    expect(sent[1].payload).toMatchObject({ duration: 0.3 });
  });

  it('offers a device that was never watered by hand the minutes of the last pulses, not their seconds', () => {
    for (const key of ['ecoOnDuration', 'ecoOnDurationSec', 'ecoOffDurationSec']) localStorage.setItem(key, '30');
    open({ manualMode: [] });
    expect(instantDraft.eco).toMatchObject({ on: { minutes: 30, seconds: 0 }, off: { minutes: 2, seconds: 0 } });
  });

  it('goes out although the phone has no room to remember it', () => {
    open();
    fillStorage();
    instantDraft.duration = '10';
    expect(startInstantWatering(home(), lawn())).toBe(true);
    expect(sentCommands()).toEqual(['activateManualMode']);
  });

  it.each([
    [5.3, { duration: SELF_DEFINED, ownTime: { minutes: 5, seconds: 30 } }],
    [0.3, { duration: '0.3' }],
    [90, { duration: SELF_DEFINED, ownTime: { minutes: 90, seconds: 0 } }],
  ])('starts from a running watering of %d', (duration, shown) => {
    open({ currentMode: 'M', manualMode: [{ action: true, duration }] });
    expect(instantDraft).toMatchObject(shown);
  });

  it('needs a battery that can close the valve again; one of an unknown kind counts as the first', () => {
    const starts = (batt: number, battery: number) => {
      open({ tType: 18, batt: batt as 1, battery });
      return startInstantWatering(home(), lawn());
    };
    expect([starts(2, 1306), starts(2, 1307)]).toEqual([false, true]);
    expect([starts(9, 1499), starts(9, 1500)]).toEqual([false, true]);
    expect(titles()).toEqual(['Note', 'Note']);
  });
});

describe('a zone valve', () => {
  const runs = (...minutes: number[]) => ({ multiInst: minutes.map((dur) => ({ name: '', dur, off: 5 })) });
  const pulses = (minutes: number) => ({ status: true, on: { minutes }, off: { minutes: 5 } });

  it.each<[string, Partial<typeof instantDraft>, isLong: boolean]>([
    ['for 30 seconds', { duration: '0.3' }, false],
    ['for 5 minutes', { duration: '5' }, true],
    ['in pulses of a minute', { duration: '10', eco: pulses(1) }, false],
    ['in pulses of 2 minutes', { duration: '10', eco: pulses(2) }, true],
    ['by volume, for a minute at most', { wType: 'v', volExp: 20, fsDur: 1 }, false],
    ['by volume, for 2 minutes at most', { wType: 'v', volExp: 20, fsDur: 2 }, true],
    ['in runs of which one is too short', runs(5, 1), false],
    ['in long runs', runs(5, 2), true],
  ])('waters %s only if its master valve has time to open', (_, amount, isLong) => {
    const main = deviceWith({ macaddr: 'D000000000000002', currentMode: 'Z', slaveV: [LAWN], opGap: 30, clGap: -30 });
    open();
    home().pendravel!.push(main);
    Object.assign(instantDraft, { duration: '5' }, amount);
    const start = 'multiInst' in amount ? startSeveralRuns : startInstantWatering;
    expect(start(home(), lawn())).toBe(isLong);
    expect(texts()).toEqual(isLong ? [] : [`${Lan.masterValveErr3}64${Lan.masterValveErr4}`]);
  });
});

test('the duration chosen under a device’s old position is taken over once, under its ID', () => {
  localStorage.setItem('wateringDurationM', '5');
  localStorage.setItem('wateringDurationM00', '20');
  open();
  takeOverOldKeys();
  keepTree(gatewayWith([deviceWith({ macaddr: 'D000000000000002' }), deviceWith()]));
  takeOverOldKeys();
  fillInstantDraft(home(), lawn());
  expect(instantDraft.duration).toBe('20');
  fillInstantDraft(home(), home().pendravel![0]);
  expect(instantDraft.duration).toBe('5');
});

test('while the gateway’s clock is unknown, one run starts without a countdown, several don’t start', () => {
  open();
  serverUTCOffset.value = undefined;
  instantDraft.multiInst = [1, 2].map(() => ({ name: '', dur: 5, off: 5 }));
  expect(startSeveralRuns(home(), lawn())).toBe(false);
  expect(titles()).toEqual(['Note']);
  expect(startInstantWatering(home(), lawn())).toBe(true);
  hear();
  expect(lawn().manualMode[0]).toMatchObject({ action: true, Y: undefined });
});

describe('several runs', () => {
  const stamps = () => sent[0].payload.multiInst as InstantRun[];

  it('are stamped one after the other, the first from now on', () => {
    open();
    instantDraft.multiInst = [
      { name: 'Beans', dur: 10, off: 30 },
      { name: '', dur: 5, off: null },
    ];
    expect(startSeveralRuns(home(), lawn())).toBe(true);
    const start = new Date(2026, 5, 1, 8, 0, 22).getTime();
    const [first, second] = stamps();
    expect(sent[0].payload.duration).toBe(15);
    expect(first).toMatchObject({ name: 'Beans', off: 30, sTs: start, eTs: start + 600_000 });
    expect(second).toMatchObject({ dur: 5, sTs: start + 2_400_000, eTs: start + 2_700_000 });
  });

  it.each([
    [{ result: 'busy', errMsg: 'Later' }, 'busy, Later'],
    [{ result: 'busy' }, 'busy'],
  ])('that the server refuses end with its reason, and with no time-out: %j', (refusal, reason) => {
    open();
    instantDraft.multiInst = [1, 2].map(() => ({ name: '', dur: 5, off: 5 }));
    startSeveralRuns(home(), lawn());
    hearOfLawn('activateMultiInstant-res', refusal);
    vi.advanceTimersByTime(20_000);
    expect([texts(), lawn().currentMode]).toEqual([[`${Lan.msgFail1}${reason})`], 'N']);
  });

  it.each([-7, 0, 5.75])('are marked by the gateway’s clock, also when a phone %d h away has sent them', (hours) => {
    open();
    const sTs = new Date(2026, 5, 1, 8, 0, 22).getTime() + hours * 3_600_000;
    const run = { dur: 10, off: 10, watering: false, waiting: false };
    const multiInst = [0, 20].map((start) => ({
      ...run,
      sTs: sTs + start * 60_000,
      eTs: sTs + (start + 10) * 60_000,
    }));
    hear({ multi: true, Y: 2026, X: 6, Z: 1, H: 8, M: 0 }, { multiInst });
    const marked = () => currentRun(lawn(), gatewayTime(home()));
    jump(60);
    lawn().total = -1;
    expect(marked()).toEqual({ index: 0, waits: false });
    jump(12 * 60);
    expect(marked()).toEqual({ index: 1, waits: true });
    jump(10 * 60);
    expect(marked()).toEqual({ index: 1, waits: false });
  });
});

describe('an answer', () => {
  it.each([
    [{ currentMode: 'T' }, 'T'],
    [{ currentMode: 'I', intervalMode: [{ act: false }] }, 'I,0'],
    [{ currentMode: 'I', intervalMode: [{ act: false }, { act: true }, { act: false }, { act: true }] }, 'I,1,3'],
    [{ currentMode: 'M', prevMode: 'T', manualMode: [{ action: true, duration: 5 }] }, 'T'],
    [{ currentMode: 'M', prevMode: 'I,0', manualMode: [{ action: false, duration: 0 }] }, 'M'],
  ])('lets a device with %o return to "%s"', (fields, prevMode) => {
    open(fields as Partial<EndDeviceRecord>);
    hear({});
    expect(lawn()).toMatchObject({ currentMode: 'M', prevMode, doBack: true, manualMode: [{ action: true }] });
    expect(lawn().intervalMode.some(({ act }) => act)).toBe(false);
  });

  it('about a stop leaves the mode to return to as it was', () => {
    open({ currentMode: 'N', prevMode: 'T' });
    hear({ action: false });
    expect(lawn()).toMatchObject({ currentMode: 'M', prevMode: 'T' });
  });

  const wrongTime = { Y: 2026, X: 6, Z: 1, H: 7, M: 0 };
  it.each<[string, Partial<EndDeviceRecord>, string]>([
    ['leads a device that waters back to its plan', { manualMode: [{ action: true, duration: 5 }] }, 'T'],
    ['leaves a device off that did nothing', { currentMode: 'N' }, 'M'],
  ])('about a stop %s, also by a new device list', (_, fields, then) => {
    open({ currentMode: 'M', prevMode: 'T', doBack: true, ...fields });
    hear({ action: false, duration: 0, ...wrongTime });
    open({ ...lawn() });
    expect(modeAfterInstant(lawn())).toBe(then);
  });

  it('about a stop leads back until the server tells more, however long that takes', () => {
    open({ currentMode: 'M', prevMode: 'Z', doBack: true, manualMode: [{ action: true, duration: 5 }] });
    hear({ action: false, duration: 0, ...wrongTime });
    setTime('2026-06-01T09:00:00Z');
    expect(modeAfterInstant(lawn())).toBe('Z');
  });

  it('about a stop doesn’t hide a watering that the home network orders later', () => {
    open({ currentMode: 'M', manualMode: [{ action: false, duration: 0 }] });
    hear({ action: false, duration: 0, ...wrongTime });
    jump(300);
    onWateringOn({ gId: GATEWAY, tId: LAWN, onDuration: 4, total: 5 });
    expect(lawn().manualMode[0].action).toBe(true);
  });

  it('about a stop leaves a device off whose plan was paused while it watered', () => {
    open({ prevMode: 'T' });
    const address = { gId: GATEWAY, tId: LAWN };
    onWateringOn({ ...address, onDuration: 5, total: 10 });
    Object.assign(lawn(), { currentMode: 'N', pausedMode: 'T' });
    hear({ action: false, duration: 0, ...wrongTime });
    jump(30);
    onWateringOn({ ...address, onDuration: 4, total: 10 });
    expect(lawn().manualMode[0].action).toBe(false);
    onWateringOff({ ...address, isFakeOff: 0 });
    expect(modeAfterInstant(lawn())).toBe('M');
  });

  it.each<[string, heardAgo: number, then: string]>([
    ['a minute after OFF leads back to what that has not ended', 60, 'T'],
    ['long after OFF leads to nothing', 3600, 'M'],
  ])('about a start %s', (_, heardAgo, then) => {
    open({ currentMode: 'M', prevMode: 'T', doBack: true, manualMode: [{ action: true, duration: 5 }] });
    hear({ action: false, duration: 0, ...wrongTime });
    jump(heardAgo);
    open({ ...lawn() });
    hear({});
    expect(modeAfterInstant(lawn())).toBe(then);
  });

  it('about a start leads to nothing if this phone doesn’t know what OFF has ended', () => {
    open({
      currentMode: 'M',
      prevMode: 'T',
      doBack: true,
      manualMode: [{ ...wrongTime, action: false, duration: 0, H: 8 }],
    });
    hear({});
    expect(modeAfterInstant(lawn())).toBe('M');
  });

  it('about a stop that this phone has missed counts by its own time', () => {
    open({ currentMode: 'N', prevMode: 'T' });
    hear({ action: false, duration: 0, ...wrongTime });
    const missed = { action: false, duration: 0, ...wrongTime, H: 8 };
    open({ currentMode: 'M', prevMode: 'T', doBack: true, manualMode: [missed] });
    expect(modeAfterInstant(lawn())).toBe('T');
  });

  it('isn’t needed for a device to go back to its plan after a long watering by volume', () => {
    const instant = { action: true, duration: 0, wType: 'v', ...wrongTime } as const;
    open({ currentMode: 'M', prevMode: 'T', doBack: true, total: -1, wFlag: 1, manualMode: [instant] });
    onWateringOff({ gId: GATEWAY, tId: LAWN, isFakeOff: 0 });
    expect(modeAfterInstant(lawn())).toBe('T');
  });

  it('without a record of the server is about what this phone asked for', () => {
    open();
    hear();
    expect(lawn().currentMode).toBe('N');
    startInstantWatering(home(), lawn());
    hear();
    expect(lawn()).toMatchObject({ currentMode: 'M', manualMode: [{ action: true, duration: 5, H: 8, M: 0 }] });
  });

  it('has a notice only on the phone that asked, and a stop only if water ran', () => {
    open();
    hear({});
    expect(titles()).toEqual([]);
    startInstantWatering(home(), lawn());
    hear({});
    expect(titles()).toEqual(['instant-notice']);
    stopInstantWatering(home(), lawn());
    hear({ action: false });
    expect(titles()).toHaveLength(1);
    lawn().total = -1;
    stopInstantWatering(home(), lawn());
    hear({ action: false });
    expect(titles()).toHaveLength(2);
  });

  it('without a notice, as the user wishes, is still heard', () => {
    void muteInstantNotice('on', true);
    open();
    startInstantWatering(home(), lawn());
    hear({});
    void muteInstantNotice('on', false);
    expect([titles(), isAnyMarkedDone()]).toEqual([[], true]);
  });

  it.each(['refused by the server', 'lost', 'refused by the app'])(
    'to another phone has no notice after an order that was %s',
    (how) => {
      open(how === 'refused by the app' ? { status: 'Not connected' } : {});
      startInstantWatering(home(), lawn());
      if (how === 'lost') vi.advanceTimersByTime(20_000);
      if (how === 'refused by the server') hear(undefined, { result: 'tNotMatch' });
      expect(titles()).toEqual(['Error']);
      popUps.length = 0;
      hear({});
      expect(titles()).toEqual([]);
    },
  );

  it('goes by what the device did at the tap, though its report comes first', () => {
    const address = { gId: GATEWAY, tId: LAWN };
    open({ currentMode: 'M', prevMode: 'T' });
    startInstantWatering(home(), lawn());
    onWateringOn({ ...address, onDuration: 5, total: 5 });
    hear({});
    expect(lawn().prevMode).toBe('M');
    onWateringOff({ ...address, isFakeOff: 0 });
    expect(sentCommands()).toEqual(['activateManualMode']);

    open({ currentMode: 'M', manualMode: [{ action: true, duration: 5 }], total: 5, onDuration: 3 });
    popUps.length = 0;
    stopInstantWatering(home(), lawn());
    onWateringOff({ ...address, isFakeOff: 0 });
    hear({ action: false });
    expect(titles()).toEqual(['instant-notice']);
  });

  it('about a watering that replaces another outlives the end of the old one', () => {
    open({ total: 10, onDuration: 5 });
    hear({ wType: 'v', duration: 0, volExp: 20, fsDur: 30 });
    const address = { gId: GATEWAY, tId: LAWN };
    onWateringOff({ ...address, isFakeOff: 0 });
    expect(sentCommands()).toEqual(['resetManualMode']);
    onWateringOn({ ...address, onDuration: 0, total: -1, wFlag: 1, volExp: 20_000 });
    expect(lawn().manualMode[0]).toMatchObject({ action: true, volExp: 20, fsDur: 30 });
  });
});

test('a stop leaves the device its own eco settings, whatever the dialog held for another', () => {
  open({ manualMode: [{ action: true, duration: 5, eco: true, ecoOn: 2, ecoOff: 3 }] });
  Object.assign(instantDraft.eco, { status: false, on: { minutes: 9 } });
  stopInstantWatering(home(), lawn());
  expect(sent[0].payload).toMatchObject({ action: false, duration: 0, eco: true, ecoOn: 2, ecoOff: 3 });
});

test('OFF stops an instant watering, but leaves a plan to its own buttons', () => {
  for (const currentMode of ['M', 'N', 'T', 'Z'] as const) {
    open({ currentMode });
    changeInstantSwitch(home(), lawn(), 'off');
  }
  expect(sent).toHaveLength(2);
  expect(titles()).toEqual(['Note']);
});

describe('a pause from the home network', () => {
  const paused: Partial<EndDeviceRecord> = { currentMode: 'M', susFlag: true, susMode: 'T', prevMode: 'T' };

  it('looks like any answer without a record, so a device list has to tell, one for many devices', async () => {
    open({ currentMode: 'T' });
    for (let device = 0; device < 10; device++) {
      hear();
      await wait(0.4);
    }
    expect([areListsFresh(), sentCommands()]).toEqual([false, []]);
    await wait(1);
    expect(sentCommands()).toEqual(['getAllDevices']);
  });

  it('outlasts OFF', () => {
    open(paused);
    changeInstantSwitch(home(), lawn(), 'off');
    expect(sent[0].payload).toMatchObject({ action: false, susFlag: true, susMode: 'T', H: 8, M: 0 });
    hear();
    expect(isSuspended(lawn())).toBe(true);
  });

  it('ends with ON, and the user reads that its plan is off', () => {
    open(paused);
    startInstantWatering(home(), lawn());
    hear({});
    expect([lawn().susFlag, texts()]).toEqual([false, [expect.stringContaining('will start'), words.planIsOff]]);
  });
});

test('OFF says when water stops that has outlasted the pause of a plan', async () => {
  open({ currentMode: 'T', doBack: true, manualMode: [{ action: true, duration: 30 }] });
  changeInstantSwitch(home(), lawn(), 'off');
  expect(sentCommands()).toEqual(['activateTimerMode']);
  hearOfLawn('activateTimerMode-res');
  await nextTick();
  expect(titles()).toEqual(['instant-notice']);
});

test('a watering that the button has started ends by a command of its own, where the gateway knows it', () => {
  for (const gVer of ['S040419', 'S040420']) {
    open({ total: -1 }, { gVer });
    stopButtonWatering(home(), lawn());
  }
  expect(sent.map(({ command, payload }) => [command, payload.gId])).toEqual([
    ['activateManualMode', 'g1'],
    ['rmtManualOff', GATEWAY],
  ]);
});

test.each([
  ['Succeed', `${Lan.wateringOffOk31}15${Lan.wateringOffOk2}`],
  ['gOffline', Lan.ofailtry],
])('the end of such a watering is promised only after a success: %s', (result, text) => {
  open({ total: -1 });
  stopButtonWatering(home(), lawn());
  hearOfLawn('rmtManualOff-res', { result });
  expect(texts()).toEqual([text]);
});

test.each([stopInstantWatering, stopButtonWatering])('a stop that can’t reach its device says so: %o', (stop) => {
  open({ total: -1, status: 'Not connected' });
  stop(home(), lawn());
  open({ total: -1 }, { status: 'Not connected' });
  stop(home(), lawn());
  expect([sent, texts()]).toEqual([[], [Lan.pnOffline, Lan.gOfflineMsg]]);
});
