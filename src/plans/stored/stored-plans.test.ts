import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { gateway, GATEWAY, keepTree, LAWN, lawn, listOf, openDevicePage } from '@fixtures/garden';
import { answer, titles, told } from '@fixtures/pop-ups';
import { hear, hearOfLawn } from '@fixtures/server';
import { linked, sent, sentCommands } from '@fixtures/socket';
import { setTime, settled, wait } from '@fixtures/time';
import { fetchTree } from '@/app/link/link';
import { goBack, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { openAdjuster, setOffset } from '@/plans/adjust/adjust-duration';
import { saveAdjustment } from '@/plans/adjust/adjust-save';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { modeActions } from '@/plans/modes/mode-actions';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { device, intervalPlan, monthPlan, oddEvenPlan, outlets, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { deactivatePlan, deletePlan } from './plan-orders';

const plan = (name: string, minutes = 5) => sevenDayPlan({ name, Mo: [slot(5, 0, minutes)] });

function open(fields: Partial<EndDeviceRecord> = {}, { pendravel = [], ...home }: Partial<GatewayRecord> = {}): void {
  const one = device({ macaddr: LAWN, timerMode: [plan('A'), plan('B'), plan('C')], ...fields });
  openDevicePage(gateway([one, ...pendravel], { _id: 'g1', gVer: 'S060945', ...home }));
}

/** Changes the open plan, and saves it. */
function save(minutes = 7): void {
  Object.assign(draft.value!.entry, { start: { hour: 9, min: 0 }, time: { minutes, seconds: 0 } });
  addSlot();
  savePlan();
}

/** The requested device list comes. The server adds fields of its own. */
function reload(timerMode: unknown[], fields: Partial<EndDeviceRecord> = {}): void {
  const plans = timerMode.map((one) => ({ ...plainCopy(one as object), _id: 'p' })) as never;
  const one = device({ macaddr: LAWN, timerMode: plans, ...fields });
  hear('getAllDevices-res', listOf(gateway([one], { _id: 'g1' })));
}

beforeEach(() => {
  setTime('2026-06-01T08:00:00Z');
  showDeviceList();
});

const running = { currentMode: 'M', total: 5, onDuration: 3 } as const;
describe('what a saved plan is to its device', () => {
  it.each([
    ['the active one', { currentMode: 'T' }, 1, 0],
    ['another one than the active one', { currentMode: 'T' }, 2, 0],
    ['interrupted by an instant watering', { ...running, prevMode: 'T' }, 1, 1],
    ['paused behind an instant watering', { ...running, pausedMode: 'T' }, 1, 1],
    ['behind a watering that has not reported yet', { currentMode: 'M', total: -1, prevMode: 'T' }, 1, 0],
    ['paused', { pausedMode: 'T' }, 1, 2],
    ['another one than the paused one', { pausedMode: 'T' }, 0, 0],
    ['new', { pausedMode: 'T' }, undefined, 0],
  ] as [string, Partial<EndDeviceRecord>, number | undefined, number][])('%s', (_, fields, index, flag) => {
    open({ timerIndex: 1, ...fields });
    openEditor('T', index);
    save();
    const target = { operation: index === undefined ? 'add' : 'edit', wpVerFlag: flag };
    expect(sent).toMatchObject([{ command: 'addOrEditTimer', payload: target }]);
  });

  it('by volume it can’t change under a watering that returns to it', () => {
    const byVolume = { ...plan('A'), wType: 'v', Mo: [{ H: 5, M: 0, volExp: 5, fsDur: 9 }] } as const;
    open({ ...running, prevMode: 'T', timerMode: [byVolume as never] });
    openEditor('T', 0);
    savePlan();
    expect([sent, titles()]).toEqual([[], ['Note']]);
  });
});

test('an active plan reaches the gateway as soon as it is stored', () => {
  open({ currentMode: 'T', timerIndex: 1 });
  openEditor('T', 1);
  save();
  expect(lawn().timerMode[1].Mo).toHaveLength(1);
  hearOfLawn('addOrEditTimer-res');
  expect(lawn().timerMode[1]).toMatchObject({ name: 'B', adjDur: 0, Mo: [slot(5, 0, 5), slot(9, 0, 7)] });
  expect(sent[1]).toMatchObject({ command: 'activateTimerMode', payload: { gId: 'g1', tId: LAWN, timerIndex: 1 } });
  expect([shownPanel.value, popUps.length]).toEqual(['device', 0]);
  hearOfLawn('activateTimerMode-res', { timerIndex: 1, tcwpf: 0 });
  expect(shownPanel.value).toBe('deviceList');
});

test('an active plan that the gateway doesn’t take is sent three times, with one pop-up for the user', async () => {
  open({ currentMode: 'T' });
  openEditor('T', 0);
  save();
  hearOfLawn('addOrEditTimer-res');
  const stored = plainCopy(lawn().timerMode);
  for (let tries = 1; tries <= 4; tries++) {
    expect(sentCommands().filter((command) => command === 'activateTimerMode')).toHaveLength(Math.min(tries, 3));
    hearOfLawn('activateTimerMode-res', { result: 'busy' });
    await settled();
    reload(stored, { currentMode: 'T' });
    await settled();
  }
  expect([titles(), shownPanel.value]).toEqual([['Error'], 'device']);
});

test('a change that the gateway can hear of only later waits for a device list that got lost', async () => {
  open({ currentMode: 'T', timerIndex: 1 });
  openEditor('T', 1);
  save();
  lawn().status = 'Not connected';
  hearOfLawn('addOrEditTimer-res');
  fetchTree();
  await wait(10);
  lawn().status = 'Connected';
  await settled();
  expect(sentCommands()).toEqual(['addOrEditTimer', 'getAllDevices', 'getAllDevices']);
  // Another phone has deleted the plan before it.
  reload(lawn().timerMode.slice(1), { currentMode: 'T', timerIndex: 0 });
  await settled();
  expect(sent.at(-1)).toMatchObject({ command: 'activateTimerMode', payload: { timerIndex: 0 } });
});

test.each([
  ['is told if the device is still there', false, [expect.stringMatching(/^Pendravel: /)]],
  ['is not told of a device that has left the garden', true, []],
])('the last failure of a change that the gateway is to hear of later %s', async (_, isGone, texts) => {
  open({ currentMode: 'T', timerIndex: 1 });
  openEditor('T', 1);
  save();
  lawn().status = 'Not connected';
  fetchTree();
  hearOfLawn('addOrEditTimer-res');
  const stored = plainCopy(lawn().timerMode);
  await wait(21);
  for (let tries = 1; tries <= 3; tries++) {
    reload(stored, { currentMode: 'T', timerIndex: 1 });
    await settled();
    [...popUps].forEach((popUp) => popUp.close());
    if (tries === 3 && isGone) keepTree(gateway([]));
    await wait(21);
  }
  expect(sentCommands().filter((command) => command === 'activateTimerMode')).toHaveLength(3);
  expect(popUps.map(({ props }) => props.text)).toEqual(texts);
});

test('any other plan is activated when the user says so, wherever it stands by then', async () => {
  open();
  openEditor('T', 2);
  save();
  hearOfLawn('addOrEditTimer-res');
  expect(told()).toBe('The watering plan has been saved. Would you like to activate it now?');
  hearOfLawn('removeTimer-res', { removedTimerIndex: 0, flag: false, prevModeFlag: false, delPausedFlag: false });
  await answer(true);
  expect(sent[1]).toMatchObject({ command: 'activateTimerMode', payload: { timerIndex: 1 } });
});

test('the question whether to activate a plan says if somebody has paused it meanwhile', () => {
  open({ currentMode: 'T', timerIndex: 1 });
  openEditor('T', 1);
  Object.assign(lawn(), { currentMode: 'N', pausedMode: 'T' });
  save();
  hearOfLawn('addOrEditTimer-res');
  expect(popUps).toMatchObject([{ props: { title: words.modePaused, text: expect.stringContaining(Lan.activateIt) } }]);
});

test('a plan that another phone deletes meanwhile is saved as a new one', () => {
  open();
  openEditor('T', 1);
  hearOfLawn('removeTimer-res', { removedTimerIndex: 1 });
  save();
  expect(sent[0].payload).toMatchObject({ operation: 'add', timerName: 'B' });
  hearOfLawn('addOrEditTimer-res');
  expect(lawn().timerMode.map(({ name }) => name)).toEqual(['A', 'C', 'B']);
});

describe('a save asks before it replaces the waterings', () => {
  const inForce = { currentMode: 'T', timerIndex: 1 } as const;
  /** No answer comes, but the next device list has the plan that was sent. */
  async function loseAnswer(): Promise<void> {
    const { timerSlots, slot } = sent.at(-1)!.payload as Record<string, object>;
    await wait(21);
    openEditor('T', 1);
    reload([plan('A'), { ...(timerSlots ?? slot), name: 'B' }], inForce);
    await settled();
    hearOfLawn('activateTimerMode-res', { timerIndex: 1, tcwpf: 0 });
    [...popUps].forEach((popUp) => popUp.close());
  }
  function adjust(): void {
    openAdjuster('T', lawn(), 1);
    setOffset(5);
    saveAdjustment();
  }
  const change = { operation: 'edit', timerIndex: 1, timerName: 'B', tempSlot: plan('B', 30) };

  it.each<[string, () => unknown, boolean]>([
    ['that another phone has stored meanwhile', () => hearOfLawn('addOrEditTimer-res', change), true],
    ['but not those of its own save', () => (save(), loseAnswer()), false],
    ['but not those of its own adjustment', () => (adjust(), loseAnswer()), false],
  ])('%s', async (_, happen, asks) => {
    open(inForce);
    openEditor('T', 1);
    await happen();
    sent.length = 0;
    save(8);
    await settled();
    expect([told(), sentCommands()]).toEqual(
      asks ? [`${words.planChanged} ${Lan.cpp4}`, []] : [undefined, ['addOrEditTimer']],
    );
  });
});

describe('a new plan takes the place of the only one', () => {
  const only = {
    O: { oddEvenMode: [oddEvenPlan({ slot: [slot(5, 0, 40)] })] },
    I: { intervalMode: [intervalPlan({ slot: [slot(5, 0, 40)] })] },
  };
  const question = [`${words.planChanged} ${Lan.cpp4}`, []];

  it.each([
    ['without a question', 'O', only.O, [undefined, ['saveOddEvenSlot']]],
    ['but not the one that another phone has just created', 'O', {}, question],
    ['without a question, on an older gateway', 'I', only.I, [undefined, ['saveIntervalSlot']]],
    ['but not the one that another phone has just created, on an older gateway', 'I', {}, question],
  ] as const)('%s', async (_, mode, fields, expected) => {
    open(plainCopy(fields), { gVer: 'S040399' });
    openEditor(mode);
    Object.assign(lawn(), plainCopy(only[mode]));
    save();
    await settled();
    expect([told(), sentCommands()]).toEqual(expected);
  });
});

it.each([
  ['it is in force', { currentMode: 'T' }, `Lawn: ${Lan.pnOffline}`],
  ['but not once its device was turned off', { currentMode: 'M', doBack: true, prevMode: 'T' }, undefined],
] as const)(
  'who deletes the plan of a lost device reads that the device goes on by it, if %s',
  async (_, fields, text) => {
    const manualMode = [{ action: false, duration: 0, Y: 2026, X: 5, Z: 31 }];
    open({ name: 'Lawn', status: 'Not connected', manualMode, ...fields });
    void deletePlan('T', lawn(), 0);
    await answer(true);
    hearOfLawn('removeTimer-res', { removedTimerIndex: 0 });
    await settled();
    expect(told()).toBe(text);
  },
);

test('a refused save loses nothing, and activates nothing', () => {
  open({ currentMode: 'T' });
  openEditor('T', 0);
  save();
  hearOfLawn('addOrEditTimer-res', { result: 'gUpdateError', errMsg: 'Busy' });
  expect([shownPanel.value, draft.value!.lists.Mo.length, sentCommands(), titles()]).toEqual([
    'sevenDayEditor',
    2,
    ['addOrEditTimer'],
    ['Error'],
  ]);
});

describe('the editor keeps to its plan among namesakes', () => {
  const [first, edited, last] = [plan('A', 1), plan('A', 2), plan('A', 3)];
  const renamed = { operation: 'edit', timerIndex: 1, timerName: 'Z', tempSlot: edited };
  it.each([
    ['one before it is deleted', () => hearOfLawn('removeTimer-res', { removedTimerIndex: 0 }), 0],
    ['it is deleted', () => hearOfLawn('removeTimer-res', { removedTimerIndex: 1 }), undefined],
    ['it is renamed', () => hearOfLawn('addOrEditTimer-res', renamed), 1],
    ['a new list has it elsewhere', () => reload([edited, last]), 0],
    ['a new list has it twice', () => reload([edited, edited]), 1],
    ['a new list lacks it', () => reload([first, last]), undefined],
    ['it is renamed after a new list', () => [reload([first, edited]), hearOfLawn('addOrEditTimer-res', renamed)], 1],
  ])('when %s', (_, happen, timerIndex) => {
    open({ timerMode: plainCopy([first, edited, last]) });
    openEditor('T', 1);
    happen();
    save();
    expect(sent[0].payload).toMatchObject(
      timerIndex === undefined ? { operation: 'add' } : { operation: 'edit', timerIndex },
    );
  });

  it('and the question whether to delete it', async () => {
    open({ timerMode: plainCopy([first, edited, last]) });
    void deletePlan('T', lawn(), 1);
    hearOfLawn('removeTimer-res', { removedTimerIndex: 1 });
    await answer(true);
    expect(sent).toEqual([]);
  });
});

describe('a late success', () => {
  const saves = () => sent.filter(({ command }) => command === 'addOrEditTimer').map(({ payload }) => payload);

  it.each(['before', 'after'])('%s the new list leaves the editor open, on the plan that is stored now', (order) => {
    open({ timerMode: [] });
    openEditor('T');
    save();
    vi.advanceTimersByTime(10_000);
    if (order === 'before') hearOfLawn('addOrEditTimer-res');
    const listed = [plan('Other'), saves()[0].timerSlots];
    reload(listed);
    if (order === 'after') {
      hearOfLawn('addOrEditTimer-res');
      reload(listed);
    }
    expect([shownPanel.value, popUps.length, lawn().timerMode.length]).toEqual(['sevenDayEditor', 0, 2]);
    savePlan();
    expect(saves()[1]).toMatchObject({ operation: 'edit', timerIndex: 1 });
  });

  it('activates its own plan, and leaves another one in the editor alone', async () => {
    const inForce = { currentMode: 'T' } as const;
    open(inForce);
    openEditor('T', 0);
    save();
    vi.advanceTimersByTime(10_000);
    const listed = [saves()[0].timerSlots, plan('B')];
    reload(listed, inForce);
    goBack();
    openEditor('T', 1);
    hearOfLawn('addOrEditTimer-res');
    reload(listed, inForce);
    await settled();
    expect(sent.at(-1)).toMatchObject({ command: 'activateTimerMode', payload: { timerIndex: 0 } });
    hearOfLawn('activateTimerMode-res', { timerIndex: 0 });
    save();
    expect(saves()[1]).toMatchObject({ operation: 'edit', timerIndex: 1, timerName: 'B' });
  });

  it.each([
    ['the answer comes before the list', true, 7, 0, 1],
    ['there is no answer, and the list shows another plan', false, 8, 0, 0],
    ['there is no answer, and another plan is in force by then', false, 7, 1, 0],
  ])('activates a plan as often as it must: %s', async (_, isAnswered, minutes, timerIndex, activations) => {
    open({ currentMode: 'T' });
    openEditor('T', 0);
    save();
    await wait(10);
    if (isAnswered) hearOfLawn('addOrEditTimer-res');
    const listed = sevenDayPlan({ name: 'A', Mo: [slot(5, 0, 5), slot(9, 0, minutes)] });
    reload([listed, plan('B')], { currentMode: 'T', timerIndex });
    await settled();
    expect(sentCommands().filter((command) => command === 'activateTimerMode')).toHaveLength(activations);
  });

  it.each([
    ['Succeed', []],
    ['gNotMatch', ['activateTimerMode']],
  ])('leaves a plan off that the user has meanwhile deactivated, if that ends with %s', async (result, followed) => {
    const inForce = { currentMode: 'T' } as const;
    open(inForce);
    openEditor('T', 0);
    save();
    await wait(10);
    reload([plan('A'), plan('B')], inForce);
    deactivatePlan('T', lawn(), 0);
    hearOfLawn('addOrEditTimer-res');
    reload([saves()[0].timerSlots, plan('B')], inForce);
    await settled();
    hearOfLawn('deleteActivatedTimer-res', { result });
    await settled();
    expect(sentCommands()).toEqual(['addOrEditTimer', 'deactTimer', 'getAllDevices', ...followed]);
  });

  it('of a save leaves a plan alone that was activated before another one could be switched off', async () => {
    open({ currentMode: 'T', timerIndex: 0 });
    openEditor('T', 2);
    save();
    await wait(10);
    deactivatePlan('T', lawn(), 0);
    reload([plan('A'), plan('B'), plan('C')], { currentMode: 'T', timerIndex: 1 });
    await settled();
    expect(sentCommands()).not.toContain('deactTimer');
  });

  it('of a deletion leaves an editor that was opened meanwhile', async () => {
    open({ delayMode: [dated(2)] });
    void deletePlan('D', lawn(), 0);
    await answer(true);
    vi.advanceTimersByTime(20_000);
    openEditor('D');
    hearOfLawn('deleteCalendarTimer-res');
    expect([lawn().delayMode, draft.value?.mode]).toEqual([[], 'D']);
  });
});

test('what another phone saves shows without a pop-up', () => {
  open();
  const saved = { timerName: 'D', tempSlot: plan('x') };
  hearOfLawn('addOrEditTimer-res', { ...saved, operation: 'add', timerIndex: 0 });
  hearOfLawn('addOrEditTimer-res', { ...saved, operation: 'edit', timerIndex: 1 });
  hearOfLawn('saveTimerCalendar-res', {
    tempSlot: [{ Y: 2026, X: 7, Z: 1, ...slot(5, 0, 5), e: false }],
    dEco: true,
    dwType: 'd',
  });
  expect(lawn().timerMode.map(({ name }) => name)).toEqual(['A', 'D', 'C', 'D']);
  expect(lawn()).toMatchObject({ delayMode: [{ X: 7 }], dEco: true });
  expect([sent, popUps]).toEqual([[], []]);
});

const dated = (Z: number, e = false) => ({ Y: 2026, X: 6, Z, ...slot(5, 0, 5), e });
test('a new calendar plan replaces the active one at once', () => {
  open({ currentMode: 'D', delayMode: [dated(5)] });
  openEditor('D');
  save();
  hearOfLawn('saveTimerCalendar-res');
  expect(lawn().delayMode).toMatchObject([{ Z: 1, H: 9, M: 0 }]);
  expect(sent[1]).toMatchObject({ command: 'activateDelayMode', payload: { delayModeIndex: 0 } });
});

describe('an activation', () => {
  it('of a calendar plan begins with the first slot to come', () => {
    open({ delayMode: [dated(1, true), dated(1, true), dated(2)] });
    modeActions.D.activate(lawn(), 0);
    expect(sent[0].payload).toMatchObject({ delayModeIndex: 2 });
  });

  const busy = device({ currentMode: 'T', timerMode: [sevenDayPlan({ Mo: Array(498).fill(slot(5, 0, 5)) })] });
  const master = device({ currentMode: 'Z', slaveV: [LAWN], opGap: 15, clGap: -15 });
  it.each([
    ['the device is out of reach', { status: 'Not connected' }, {}, 'Error'],
    ['all of a calendar has run out', { delayMode: [dated(1, true)] }, {}, 'Note'],
    ['the flow meter is off', { fms: 'off', dwType: 'v' }, {}, 'Note'],
    ['the gateway is full', {}, { gVer: 'S060899', pendravel: [busy] }, 'Note'],
    ['a master valve needs longer', { delayMode: [{ ...dated(2), D: 0, S: 33 }] }, { pendravel: [master] }, 'Note'],
    ['heat makes slots meet', { tch: true, tchp: 2 }, {}, 'Error'],
    ['cold makes a slot too short', { tcl: true, tclp: 0.995 }, {}, 'Invalid Duration (Time slot 1)'],
  ] as [string, Partial<EndDeviceRecord>, Partial<GatewayRecord>, string][])(
    'is refused when %s',
    (_, fields, home, title) => {
      open({ delayMode: [dated(2), { ...dated(2), M: 10 }], dwType: 'd', ...fields }, home);
      modeActions.D.activate(lawn(), 0);
      expect([sentCommands(), titles()]).toEqual([[], [title]]);
    },
  );
});

describe('a master valve gets a plan only after a question that names its zone valves', () => {
  const zone = (name: string) => device({ macaddr: name, name });
  const begin = async () => {
    open({ currentMode: 'Z', slaveV: ['Roses'], delayMode: [dated(2)] }, { pendravel: [zone('Roses'), zone('Hedge')] });
    modeActions.D.activate(lawn(), 0);
    await settled();
    expect([sentCommands(), told()]).toEqual([[], expect.stringMatching(/Roses.*being the master valve\?$/s)]);
  };

  it.each([
    ['is as before', {}, ['activateDelayMode'], undefined],
    ['is out of reach by then', { status: 'Not connected' }, [], /currently not connected/],
    ['has another zone valve by then', { slaveV: ['Hedge'] }, [], /Hedge/],
  ] as const)('and the answer counts for what was asked: the device %s', async (_, fields, commands, text) => {
    await begin();
    Object.assign(lawn(), fields);
    await answer(true);
    expect([sentCommands(), told()]).toEqual([commands, text && expect.stringMatching(text)]);
  });
});

describe('deleting seven-day plans', () => {
  it.each([
    ['before the active one', { currentMode: 'T', timerIndex: 2 }, 0, [1, false], { timerIndex: 1, currentMode: 'T' }],
    ['before the paused one', { pausedMode: 'T', timerIndex: 2 }, 0, [2, false], { timerIndex: 1, pausedMode: 'T' }],
    [
      'before one to return to',
      { ...running, prevMode: 'T', timerIndex: 2 },
      0,
      [2, false],
      { timerIndex: 1, currentMode: 'M' },
    ],
    ['the active one', { currentMode: 'T', timerIndex: 1 }, 1, [1, true], { currentMode: 'N' }],
    ['the paused one', { pausedMode: 'T', mqId: '07', timerIndex: 1 }, 1, [1, false], { pausedMode: '', mqId: '' }],
    [
      'one to return to',
      { ...running, prevMode: 'T', timerIndex: 1 },
      1,
      [1, false, true],
      { prevMode: 'N', currentMode: 'M' },
    ],
    [
      'one to return to after a batch that has yet to start',
      { currentMode: 'M', doBack: true, prevMode: 'T', timerIndex: 1 },
      1,
      [1, false, true],
      { prevMode: 'N', currentMode: 'M' },
    ],
  ] as [string, Partial<EndDeviceRecord>, number, [number, boolean, boolean?], Partial<EndDeviceRecord>][])(
    '%s',
    async (_, fields, index, [newTimerIndex, flag, prevModeFlag = false], after) => {
      open(fields);
      void deletePlan('T', lawn(), index);
      await answer(true);
      expect(sent[0].payload).toMatchObject({ index, newTimerIndex, flag, prevModeFlag });
      const delPausedFlag = fields.pausedMode === 'T' && fields.timerIndex === index;
      hearOfLawn('removeTimer-res', { removedTimerIndex: index, flag, prevModeFlag, delPausedFlag });
      expect(lawn()).toMatchObject(after);
      expect(lawn().timerMode).toHaveLength(2);
      expect(sentCommands().slice(1)).toEqual(flag || delPausedFlag ? ['deleteActivatedTimer'] : []);
    },
  );

  it.each([
    ['gone', 'T', ['B', 'C'], {}, 1],
    ['gone, and its twin left', 'T', ['A', 'C'], {}, 1],
    ['gone, and a new one added', 'T', ['B', 'C', 'D'], {}, 1],
    ['still there', 'T', ['A', 'B', 'C'], { currentMode: 'T' }, 0],
    ['gone, and another in force', 'T', ['B', 'C'], { currentMode: 'T' }, 0],
    ['gone, and another paused', 'T', ['B', 'C'], { pausedMode: 'O' }, 0],
    ['gone, but never in force', 'N', ['B', 'C'], {}, 0],
  ] as const)('without an answer, goes by the list: the plan is %s', async (_, currentMode, names, fields, stops) => {
    const stopsSent = () => sentCommands().filter((command) => command === 'deleteActivatedTimer').length;
    open({ currentMode, timerIndex: 0 });
    void deletePlan('T', lawn(), 0);
    await answer(true);
    await wait(10);
    reload(
      names.map((name) => plan(name)),
      fields,
    );
    await settled();
    expect(stopsSent()).toBe(stops);
    // If the list couldn't tell of the deletion yet, the late answer makes the app tell the gateway to drop the plan.
    hearOfLawn('removeTimer-res', { removedTimerIndex: 0, flag: currentMode === 'T' });
    const isNews = names.join('') === 'ABC';
    reload(
      ['B', 'C'].map((name) => plan(name)),
      isNews ? {} : fields,
    );
    await settled();
    expect(stopsSent()).toBe(isNews ? 1 : stops);
  });

  it.each([
    ['activateTimerMode-res', { timerIndex: 2 }],
    ['activateOddEvenMode-res', {}],
  ] as const)('stops nothing when its answer comes after %s', async (activation, fields) => {
    open({ currentMode: 'T', timerIndex: 0 });
    void deletePlan('T', lawn(), 0);
    await answer(true);
    await wait(10);
    hearOfLawn(activation, fields);
    hearOfLawn('removeTimer-res', { removedTimerIndex: 0, flag: true });
    expect(sentCommands()).not.toContain('deleteActivatedTimer');
  });

  it.each([
    ['Connected', 10, 'Message delivery failed'],
    ['Not connected', 0, 'Your Gateway is offline'],
  ] as const)('sends nothing that would wait for a link; the gateway was %s', async (status, seconds, text) => {
    open({}, { status });
    linked.value = false;
    void deletePlan('T', lawn(), 1);
    await answer(true);
    expect(popUps).toHaveLength(seconds ? 0 : 1);
    await wait(seconds);
    linked.value = true;
    expect([sent, told()]).toEqual([[], expect.stringContaining(text)]);
  });

  it('makes the gateway drop a plan if only the answer tells that it was paused', async () => {
    open({ timerIndex: 1 });
    void deletePlan('T', lawn(), 1);
    await answer(true);
    hearOfLawn('removeTimer-res', { removedTimerIndex: 1, flag: false, delPausedFlag: true });
    expect(sentCommands()).toEqual(['removeTimer', 'deleteActivatedTimer']);
  });

  it('without an answer, makes the gateway drop one after the instant watering that another phone began', async () => {
    open({ currentMode: 'T', timerIndex: 0 });
    void deletePlan('T', lawn(), 0);
    await answer(true);
    await wait(10);
    const stopsSent = () => sentCommands().filter((command) => command === 'deleteActivatedTimer').length;
    const instant = { currentMode: 'M', doBack: true, prevMode: 'N', manualMode: [{ action: true, duration: 5 }] };
    reload([plan('B'), plan('C')], instant as never);
    await settled();
    expect(stopsSent()).toBe(0);
    lawn().manualMode[0].action = false;
    await settled();
    expect(stopsSent()).toBe(1);
  });

  it('leaves the others when the gateway has dropped the plan, on every phone', () => {
    open({ currentMode: 'T' });
    hearOfLawn('deleteActivatedTimer-res', { deleteFlag: true });
    expect(lawn()).toMatchObject({ currentMode: 'N', timerMode: [{}, {}, {}] });
  });

  it('says so when the gateway could not be told', async () => {
    open({ currentMode: 'T' });
    void deletePlan('T', lawn(), 0);
    await answer(true);
    gatewayOf(GATEWAY)!.status = 'Not connected';
    hearOfLawn('removeTimer-res', { removedTimerIndex: 0, flag: true });
    expect(sentCommands()).toEqual(['removeTimer']);
    expect(popUps[0].props.text).toContain('The 7-day mode watering plan in your Gateway was not removed');
  });
});

describe('a device out of reach goes on watering by a plan that has ended, and the user reads so', () => {
  const plans = () => ({
    delayMode: [dated(2)],
    oddEvenMode: [oddEvenPlan()],
    intervalMode: [intervalPlan({ act: true })],
    monthMode: [monthPlan()],
  });
  const unheard = [expect.stringContaining('did not reach your device')];
  it.each([
    ['T', 'remove', {}, 'removeTimer-res', { removedTimerIndex: 0, flag: true }, unheard],
    ['D', 'remove', {}, 'deleteCalendarTimer-res', { flag: true }, unheard],
    ['O', 'remove', {}, 'deleteOddEvenTimer-res', { flag: true }, unheard],
    ['I', 'remove', {}, 'deleteIntervalTimer-res', { planIndex: 0, flag: true }, unheard],
    ['I', 'deactivate', {}, 'deleteIntervalTimer-res', { planIndex: 0, flag: true }, unheard],
    ['Y', 'remove', {}, 'deleteMonthTimer-res', { flag: true }, unheard],
    ['Y', 'remove', { ...running, prevMode: 'Y' }, 'deleteMonthTimer-res', { prevModeFlag: true }, unheard],
    ['Y', 'remove', { currentMode: 'N' }, 'deleteMonthTimer-res', {}, []],
    ['Y', 'remove', { status: 'Connected' }, 'deleteMonthTimer-res', { flag: true }, []],
  ] as const)('mode %s: %s with %o', async (mode, action, fields, event, reply, told) => {
    open({ ...plans(), currentMode: mode, status: 'Not connected', ...fields });
    modeActions[mode][action]!(lawn(), 0);
    if (action === 'remove') await answer(true);
    expect(popUps).toEqual([]);
    hearOfLawn(event, reply);
    await settled();
    expect(popUps.map(({ props }) => props.text)).toEqual(told);
  });
});

test('a switched-off plan stays stored; a failure tells what still waters', async () => {
  open({ currentMode: 'D', delayMode: [dated(2)] });
  deactivatePlan('D', lawn(), 0);
  hearOfLawn('deleteCalendarTimer-res', { result: 'gNotMatch' });
  expect([lawn().currentMode, popUps[0].props.text]).toEqual([
    'D',
    'Operation failed. Please use Instant Mode to turn off the watering.',
  ]);
  deactivatePlan('D', lawn(), 0);
  hearOfLawn('deleteCalendarTimer-res');
  expect(lawn()).toMatchObject({ currentMode: 'N', delayMode: [{}] });

  popUps.length = 0;
  void deletePlan('D', lawn(), 0);
  await answer(true);
  expect(sent.at(-1)).toMatchObject({ command: 'deleteCalendarTimer', payload: { sendToGFlag: false } });
  hearOfLawn('deleteCalendarTimer-res', { flag: false });
  expect(lawn().delayMode).toEqual([]);
});

test('a plan of one outlet is no plan of its neighbour', () => {
  const [one, two] = outlets(['One', 'Two'], { tType: 27, timerMode: [plan('A')] });
  keepTree(gateway([one, two]));
  modeActions.T.activate(two, 0);
  expect(sent[0].payload).toMatchObject({ tId: two.macaddr });
});
