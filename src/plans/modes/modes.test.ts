import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { gateway, GATEWAY, home, LAWN, lawn, listOf, openDevicePage } from '@fixtures/garden';
import { answer, titles } from '@fixtures/pop-ups';
import { hear, hearOfLawn } from '@fixtures/server';
import { sent, sentCommands } from '@fixtures/socket';
import { setTime, settled } from '@fixtures/time';
import { findDevice } from '@/app/garden/find-device';
import { selectDevice } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { canSave, draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { askForFirstDay, dayToOffer, type IntervalStartProps } from '@/plans/editor/interval-start';
import { savePlan } from '@/plans/editor/save-plan';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord, IntervalPlanRecord } from '@/protocol/records';
import { device, intervalPlan, monthPlan, oddEvenPlan, slot } from '../../../cloud/records.ts';
import { resumeIntervalPlans } from './interval';
import { modeActions } from './mode-actions';

function open(fields: Partial<EndDeviceRecord> = {}, home: Partial<GatewayRecord> = {}): void {
  const one = device({ macaddr: LAWN, ...structuredClone(fields) });
  openDevicePage(gateway([one, ...(home.pendravel ?? [])], { _id: 'g1', gVer: home.gVer ?? 'S060945' }));
}

/** Enters one more slot. */
function enter(hour: number, minutes: number, min = 0): boolean {
  Object.assign(draft.value!.entry, { start: { hour, min }, time: { minutes, seconds: 0 } });
  return addSlot();
}

beforeEach(() => {
  setTime('2026-06-01T08:00:00Z');
  showDeviceList();
});

const onePlanModes = [
  ['O', { oddEvenMode: [oddEvenPlan({ slot: [slot(5, 0, 5)] })] }, 'OddEven', 'saveOddEvenSlot'],
  ['Y', { monthMode: [monthPlan({ Jan: [slot(5, 0, 5)] })] }, 'Month', 'saveMonthTimer'],
] as [PlanMode, Partial<EndDeviceRecord>, string, string][];

describe.each(onePlanModes)('the only plan of mode %s', (mode, plans, name, save) => {
  const field = Object.keys(plans)[0] as 'oddEvenMode' | 'monthMode';
  const [saveReply, stopReply] = [`${save}-res`, `delete${name}Timer-res`] as ServerEvent[];

  it('is stored, activated, stopped and deleted', async () => {
    open();
    modeActions[mode].create(lawn());
    enter(9, 7);
    savePlan();
    expect(lawn()[field]).toEqual([]);
    hearOfLawn(saveReply);
    expect([lawn()[field]!.length, shownPanel.value, lawn().currentMode]).toEqual([1, 'device', 'N']);
    await answer(true);
    hearOfLawn(`activate${name}Mode-res` as ServerEvent, { tcwpf: 0 });
    expect([lawn().currentMode, shownPanel.value]).toEqual([mode, 'deviceList']);
    modeActions[mode].deactivate!(lawn(), 0);
    hearOfLawn(stopReply, { flag: true });
    expect([lawn().currentMode, lawn()[field]!.length]).toEqual(['N', 1]);
    modeActions[mode].remove(lawn(), 0);
    await answer(true);
    expect(sent.at(-1)!.payload).toMatchObject({ sendToGFlag: false, prevModeFlag: false });
    hearOfLawn(stopReply, { flag: false });
    expect(lawn()[field]).toEqual([]);
    expect(sentCommands()).toEqual([save, `activate${name}Mode`, `deact${name}Timer`, `delete${name}Timer`]);
  });

  it('is nothing to return to once it is deleted, also for a batch that has yet to start', async () => {
    open({ ...plans, currentMode: 'M', doBack: true, prevMode: mode });
    modeActions[mode].remove(lawn(), 0);
    await answer(true);
    expect(sent[0].payload).toMatchObject({ sendToGFlag: false, prevModeFlag: true });
  });

  it('is replaced only when the user says so, and by a new one that is activated at once', async () => {
    open({ ...plans, currentMode: mode });
    modeActions[mode].createNew(lawn());
    await answer(undefined);
    expect(shownPanel.value).toBe('device');
    modeActions[mode].createNew(lawn());
    await answer(true);
    enter(9, 7);
    savePlan();
    hearOfLawn(saveReply);
    expect(JSON.stringify(lawn()[field])).not.toContain('"H":5');
    expect([sentCommands(), popUps]).toEqual([[save, `activate${name}Mode`], []]);
  });

  it('changes without a pop-up when another phone saves it', () => {
    open();
    hearOfLawn(saveReply, { tempSlot: plans[field]![0] });
    expect([lawn()[field], popUps]).toEqual([plans[field], []]);
  });
});

/** A device as the server may send it before any plan is stored for it. */
const bare = { macaddr: 'D0000000000000F1', name: 'New', tType: 28, currentMode: 'N' } as EndDeviceRecord;

test.each<[string, () => void]>([
  ['just added', () => hear('addPendravel-res', { result: 'Succeed', gMacAddr: GATEWAY, pendravel: { ...bare } })],
  ['in a new list', () => hear('getAllDevices-res', listOf(gateway([{ ...bare }])))],
])('a device without any lists takes its first plans: %s', (_, bring) => {
  open();
  bring();
  const added = home().pendravel!.at(-1)!;
  selectDevice(added);
  for (const [mode, answer] of [
    ['T', 'addOrEditTimer-res'],
    ['I', 'saveIntervalSlot-res'],
  ] as const) {
    openPanel('device');
    modeActions[mode].createNew(added);
    enter(9, 7);
    savePlan();
    hear(answer, { result: 'Succeed' });
    popUps.length = 0;
  }
  expect([added.timerMode.length, added.intervalMode.length]).toEqual([1, 1]);
});

test('an odd-even plan can be saved once its days differ, and the next one starts with them', () => {
  open({ oddEvenMode: [oddEvenPlan({ date: true, slot: [slot(5, 0, 5)] })] });
  openEditor('O', 0);
  const { ownFields } = draft.value!;
  expect(canSave.value).toBe(false);
  ownFields.date = false;
  expect(canSave.value).toBe(true);
  savePlan();
  expect(sent[0].payload).toMatchObject({ tempSlot: { date: false, slot: [slot(5, 0, 5)] } });
  openEditor('O');
  expect(draft.value!.ownFields.date).toBe(false);
});

test.each([
  ['S030115', false],
  ['S030116', true],
])('a gateway with firmware %s takes month slots: %s', (gVer, takes) => {
  open({}, { gVer });
  openEditor('Y');
  expect([enter(9, 5), titles()]).toEqual([takes, takes ? [] : ['Note']]);
});

test('each month has room for as many slots as a whole plan, and one starts as another ends', () => {
  const full = Array.from({ length: 100 }, (_, index) => slot(Math.floor(index / 10), (index % 10) * 6, 6));
  open({ monthMode: [monthPlan({ Jan: full })] });
  openEditor('Y', 0);
  expect(enter(20, 5)).toBe(false);
  draft.value!.entry.list = 'Feb';
  expect([enter(20, 5), enter(20, 5, 4), enter(20, 5, 5)]).toEqual([true, false, true]);
  expect(popUps.at(-1)!.props).toMatchObject({ row: { day: 'Feb' } });
  savePlan();
  expect(sentCommands()).toEqual(['saveMonthTimer']);
});

describe('interval plans', () => {
  const date = { Y: 2026, X: 6, Z: 1 };
  const every = (interval: number, act = false, hour = 5, more: Partial<IntervalPlanRecord> = {}) =>
    intervalPlan({ interval, act, slot: [slot(hour, 0, 30)], ...(act && date), ...more });
  /** Three plans, at 5, 6 and 7 o'clock. */
  const three = (...active: number[]) => [5, 6, 7].map((hour, index) => every(2, active.includes(index), hour));
  const acts = () => lawn().intervalMode.map(({ act }) => act);

  it('are saved, and activated from the day that the user chooses', async () => {
    open();
    modeActions.I.create(lawn());
    draft.value!.ownFields.interval = 3;
    enter(9, 7);
    savePlan();
    expect(sent[0].payload).toMatchObject({ action: 'Create', tempSlot: { interval: 3, act: false, name: '' } });
    hearOfLawn('saveIntervalSlot-res');
    expect(popUps[0].props).toMatchObject({ occasion: 'saved', start: date, earliest: date });
    await answer({ ...date, Z: 4 });
    expect(sent[1]).toMatchObject({ command: 'activateIntervalMode', payload: { planIndex: 0, Y: 2026, X: 6, Z: 4 } });
    hearOfLawn('activateIntervalMode-res', { planIndex: 0, tcwpf: 0 });
    expect(lawn()).toMatchObject({ currentMode: 'I', intervalMode: [{ act: true, Z: 4 }] });
    openEditor('I');
    expect(draft.value!.ownFields.interval).toBe(3);
  });

  const running = { currentMode: 'M', total: 5, onDuration: 3 } as const;
  it.each([
    ['in force', { currentMode: 'I', intervalMode: three(0, 2) }, 2, { action: 'Edit', planIndex: 2, wpVerFlag: 0 }],
    ['paused', { pausedMode: 'I', intervalMode: three(0, 2) }, 2, { wpVerFlag: 2 }],
    ['beside the paused ones', { pausedMode: 'I', intervalMode: three(0, 2) }, 1, { wpVerFlag: 0 }],
    ['interrupted', { ...running, prevMode: 'I,0,2', intervalMode: three() }, 2, { wpVerFlag: 1 }],
    ['not interrupted', { ...running, prevMode: 'I,0,2', intervalMode: three() }, 1, { wpVerFlag: 0 }],
  ] as [string, Partial<EndDeviceRecord>, number, object][])('changes one that is %s', (_, fields, index, target) => {
    open(fields);
    openEditor('I', index);
    enter(20, 5);
    savePlan();
    expect(sent).toMatchObject([{ command: 'saveIntervalSlot', payload: target }]);
    expect(sent[0].payload.tempSlot).not.toHaveProperty('Y');
  });

  it.each([
    [{ currentMode: 'I' }, 'changed'],
    [{ pausedMode: 'I' }, 'paused'],
  ] as const)('with %o one goes on from its date once it has changed', async (fields, occasion) => {
    open({ ...fields, intervalMode: three(0) });
    setTime('2026-06-05T08:00:00Z');
    openEditor('I', 0);
    enter(20, 5);
    savePlan();
    hearOfLawn('saveIntervalSlot-res');
    expect(popUps[0].props).toMatchObject({ occasion, start: date, earliest: { Z: 5 } });
    expect(lawn().intervalMode[0]).toMatchObject({ act: true, ...date, slot: [{ H: 5 }, { H: 20 }] });
    await answer(date);
    expect(sent[1].payload).toMatchObject({ planIndex: 0, ...date });
  });

  it.each([
    ['activated', 'activate', {}, 2],
    ['changed', 'changed', {}, 2],
    ['changed after its start', 'changed', { ...date, X: 5 }, 1],
  ] as const)('one that is %s offers a day that is not over the next morning', (_, occasion, start, Z) => {
    open();
    void askForFirstDay(findDevice(LAWN)!, { ...start }, occasion);
    setTime('2026-06-02T08:00:00Z');
    const { props } = popUps[0] as unknown as { props: IntervalStartProps };
    expect(dayToOffer(props.start, props)).toEqual({ ...date, ...start, Z });
  });

  it.each([
    ['its waterings meet others on some day', { intervalMode: [every(2, true), every(3)] }, {}, true],
    ['its waterings never need to meet others', { intervalMode: [every(2, true), every(4)] }, {}, false],
    ['the other plan is not active', { intervalMode: [every(2), every(3)] }, {}, false],
    [
      'heat makes them meet',
      { intervalMode: [every(2, true), every(3, true, 4, { slot: [slot(4, 20, 35)] })], tch: true, tchp: 0.2 },
      {},
      true,
    ],
    [
      'the device can’t hold all',
      { tType: 2, intervalMode: [every(2, true, 5, { slot: Array(49).fill(slot(5, 0, 1)) }), every(4)] },
      {},
      true,
    ],
  ] as [string, Partial<EndDeviceRecord>, Partial<GatewayRecord>, boolean][])(
    'a save is looked at for others in force: %s',
    (_, fields, home, isRefused) => {
      open({ currentMode: 'I', ...fields }, home);
      openEditor('I', 1);
      enter(20, 5);
      savePlan();
      expect([sent.length, popUps.length]).toEqual(isRefused ? [0, 1] : [1, 0]);
    },
  );

  it.each([
    [every(4), 2, 1],
    [every(4), 1, 0],
    [every(4, true), 1, 0],
  ])('start only on a day that keeps them apart: %#', async (plan, Z, count) => {
    open({ currentMode: 'I', intervalMode: [every(2, true), plan] });
    modeActions.I.activate(lawn(), 1);
    await answer({ ...date, Z });
    expect(sentCommands().filter((command) => command === 'activateIntervalMode')).toHaveLength(count);
    // The gateway must not go on with a version that the app no longer shows.
    expect(sentCommands().includes('updateIntervalMode')).toBe(plan.act);
  });

  const oneOfTwo = { currentMode: 'I', intervalMode: three(0, 2) } as const;
  it.each([
    ['deactivate', 'one of several', oneOfTwo, 2, 'updateIntervalMode', { delFlag: false }, [true, false, false]],
    ['deactivate', 'the last', { currentMode: 'I', intervalMode: three(1) }, 1, 'deactIntervalTimer', {}, []],
    ['remove', 'one of several', oneOfTwo, 0, 'updateIntervalMode', { delFlag: true }, [false, true]],
    ['remove', 'an inactive one', oneOfTwo, 1, 'deleteIntervalTimer', { sendToGFlag: false }, [true, true]],
    [
      'remove',
      'the last paused one',
      { pausedMode: 'I', intervalMode: three(1) },
      1,
      'deleteIntervalTimer',
      { sendToGFlag: true },
      [],
    ],
  ] as const)('%s %s', async (action, _, fields, index, command, payload, left) => {
    open(fields);
    modeActions.I[action]!(lawn(), index);
    if (action === 'remove') await answer(true);
    expect(sent).toMatchObject([{ command, payload: { planIndex: index, ...payload } }]);
    const isUpdate = command === 'updateIntervalMode';
    hearOfLawn(isUpdate ? 'activateIntervalMode-res' : 'deleteIntervalTimer-res', {
      planIndex: index,
      ...(isUpdate && { updateIntervalFlag: true, ...payload }),
    });
    expect([lawn().currentMode, lawn().pausedMode]).toEqual([left.length ? 'I' : 'N', '']);
    if (left.length) expect(acts()).toEqual(left);
    else expect(acts()).not.toContain(true);
    expect(shownPanel.value).toBe('device');
  });

  it.each([
    ['I,0,2', 2, 'I,0'],
    ['I,0,2', 0, 'I,1'],
    ['I,2', 2, 'N'],
    ['I,0,1', 2, 'I,0,1'],
    ['I,1', 2, undefined],
    ['T', 0, undefined],
  ] as const)(
    'an instant watering that returns to %s finds them when plan %i is deleted',
    async (prevMode, index, left) => {
      open({ ...running, prevMode, intervalMode: three() });
      modeActions.I.remove(lawn(), index);
      await answer(true);
      const told = { prevModeFlag: !!left, prevModeNew: left ?? '' };
      expect(sent[0].payload).toMatchObject(told);
      hearOfLawn('deleteIntervalTimer-res', { planIndex: index, ...told });
      expect(lawn()).toMatchObject({ currentMode: 'M', prevMode: left ?? prevMode });
    },
  );

  it('a watering that still waits for its start finds them, too', async () => {
    open({ currentMode: 'M', doBack: true, prevMode: 'I,2', intervalMode: three() });
    modeActions.I.remove(lawn(), 0);
    await answer(true);
    expect(sent[0].payload).toMatchObject({ prevModeFlag: true, prevModeNew: 'I,1' });
  });

  it('are switched off while their device is out of reach', () => {
    open({ status: 'Not connected', currentMode: 'I', intervalMode: three(1) });
    modeActions.I.deactivate!(lawn(), 1);
    expect(sentCommands()).toEqual(['deactIntervalTimer']);
  });

  it('come back from a pause as they were', () => {
    open({ pausedMode: 'I', intervalMode: three(0, 2) });
    resumeIntervalPlans(lawn());
    expect(sent[0].payload).toMatchObject({ planIndex: -3, Y: 0, X: 0, Z: 0 });
    hearOfLawn('activateIntervalMode-res', { planIndex: -3 });
    expect([lawn().currentMode, lawn().pausedMode, acts()]).toEqual(['I', '', [true, false, true]]);
  });

  it('one that is activated during an instant watering comes alone', async () => {
    open({ ...running, doBack: true, prevMode: 'I,0', intervalMode: three() });
    modeActions.I.activate(lawn(), 2);
    await answer(date);
    hearOfLawn('activateIntervalMode-res', { planIndex: 2 });
    expect([lawn().currentMode, acts()]).toEqual(['I', [false, false, true]]);
  });

  it('without a name are still told apart when another phone deletes one', () => {
    open({ intervalMode: three() });
    openEditor('I', 1);
    lawn().intervalMode[1].tls = true;
    hearOfLawn('deleteIntervalTimer-res', { planIndex: 0, deleteFlag: true });
    enter(20, 5);
    savePlan();
    expect(sent[0].payload).toMatchObject({ action: 'Edit', planIndex: 0, tempSlot: { tls: true } });
    hearOfLawn('saveIntervalSlot-res', { result: 'busy' });
    hearOfLawn('deleteIntervalTimer-res', { planIndex: 0, deleteFlag: true });
    savePlan();
    expect(sent[1].payload).toMatchObject({ action: 'Create' });
  });

  it('what another phone does to them shows without a pop-up', () => {
    open({ currentMode: 'I', intervalMode: three(0) });
    hearOfLawn('saveIntervalSlot-res', { action: 'Create', tempSlot: every(7) });
    hearOfLawn('saveIntervalSlot-res', { action: 'Edit', planIndex: 0, tempSlot: every(5, true, 5, { Y: undefined }) });
    hearOfLawn('saveIntervalSlot-res', { action: 'Edit', planIndex: 9, tempSlot: every(9) });
    expect(lawn().intervalMode).toMatchObject([{ interval: 5, ...date }, {}, {}, { interval: 7 }]);
    hearOfLawn('deleteIntervalTimer-res', { planIndex: -3 });
    expect(lawn().currentMode).toBe('I');
    hearOfLawn('deleteIntervalTimer-res', { planIndex: -1 });
    expect([lawn().currentMode, acts(), popUps]).toEqual(['N', [false, false, false, false], []]);
  });

  it.each([
    ['S060945', 7, 'intervalEditor', 0],
    ['S060945', 8, 'device', 1],
    ['S040399', 1, 'device', 1],
  ])('a gateway with firmware %s and %i of them: a new one shows %s', (gVer, count, panel, notices) => {
    open({ intervalMode: Array.from({ length: count }, () => every(2)) }, { gVer });
    modeActions.I.createNew(lawn());
    expect([shownPanel.value, popUps.length]).toEqual([panel, notices]);
  });

  it('an older gateway keeps one', async () => {
    open({ intervalMode: [every(2, true)] }, { gVer: 'S040399' });
    modeActions.I.createNew(lawn());
    await answer(true);
    enter(9, 7);
    savePlan();
    expect(sent[0].payload).not.toHaveProperty('action');
    hearOfLawn('saveIntervalSlot-res');
    expect(lawn().intervalMode).toMatchObject([{ slot: [{ H: 9 }] }]);
    expect(lawn().intervalMode[0].Y).toBeUndefined();
    Object.assign(lawn().intervalMode[0], date);
    openEditor('I', 0);
    enter(20, 5);
    savePlan();
    hearOfLawn('saveIntervalSlot-res');
    expect(lawn().intervalMode).toMatchObject([{ ...date, slot: [{}, {}] }]);
  });

  it.each([
    ['marked', { act: true }],
    ['unmarked', {}],
  ])('a new one of an older gateway changes the one in force: %s', async (_, { act }: { act?: boolean }) => {
    open({ currentMode: 'I', intervalMode: [{ ...every(2), ...date, act: act as boolean }] }, { gVer: 'S040399' });
    openEditor('I');
    enter(9, 7);
    savePlan();
    hearOfLawn('saveIntervalSlot-res');
    expect(popUps[0].props).toMatchObject({ occasion: 'changed', start: date });
    await answer({ ...date, Z: 2 });
    expect(sent.at(-1)).toMatchObject({ command: 'activateIntervalMode', payload: { planIndex: 0, Z: 2 } });
  });

  it('one of an older gateway gets its first day again once it is back from an instant watering', async () => {
    const home = { gVer: 'S040399' };
    const fields = { doBack: true, prevMode: 'I,0', manualMode: [{ action: true, duration: 5 }] } as const;
    open({ ...running, ...fields, intervalMode: [{ ...every(2), ...date }] } as never, home);
    openEditor('I', 0);
    enter(20, 5);
    savePlan();
    expect(sent[0].payload).toMatchObject({ wpVerFlag: 1 });
    hearOfLawn('saveIntervalSlot-res');
    await answer();
    const stored = { ...plainCopy(lawn().intervalMode[0]), Y: undefined };
    const back = device({ macaddr: LAWN, currentMode: 'I', intervalMode: [stored] });
    hear('getAllDevices-res', listOf(gateway([back], home)));
    await settled();
    expect(sent.at(-1)).toMatchObject({ command: 'activateIntervalMode', payload: { planIndex: 0, ...date } });
    // The user isn't told that the plan's dates are faulty.
    expect(popUps).toEqual([]);
  });

  it('one that changed while its device was out of reach begins on the day that was chosen', async () => {
    open({ currentMode: 'I', status: 'Not connected', intervalMode: three(0) });
    openEditor('I', 0);
    enter(20, 5);
    savePlan();
    hearOfLawn('saveIntervalSlot-res');
    await answer({ ...date, Z: 2 });
    expect([sentCommands(), titles()]).toEqual([['saveIntervalSlot'], ['Error']]);
    lawn().status = 'Connected';
    await settled();
    expect(sent[1]).toMatchObject({ command: 'activateIntervalMode', payload: { planIndex: 0, ...date, Z: 2 } });
  });

  it.each([
    ['keeps its own first day', {}, date, {}],
    ['keeps it although an older gateway stores none', {}, date, { gVer: 'S040399' }],
    ['has the one that another phone has set since', { ...date, Z: 7 }, { Z: 7 }, {}],
  ])('a changed plan that only the new list tells to be stored %s', async (_, listed, activated, home) => {
    setTime('2026-06-05T08:00:00Z');
    open({ currentMode: 'I', intervalMode: three(0) }, home);
    openEditor('I', 0);
    enter(20, 5);
    savePlan();
    await vi.advanceTimersByTimeAsync(10_000);
    const stored = { ...(sent[0].payload.tempSlot as IntervalPlanRecord), ...listed };
    open({ currentMode: 'I', intervalMode: [stored, ...three().slice(1)] }, home);
    await settled();
    expect(sent.at(-1)).toMatchObject({ command: 'activateIntervalMode', payload: { planIndex: 0, ...activated } });
    expect(titles()).toEqual(['Error']);
  });
});
