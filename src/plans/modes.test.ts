import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { device, monthPlan, oddEvenPlan, slot } from '../../cloud/records';
import { forgetAwaited } from '@/app/commands';
import { dispatch } from '@/app/link';
import { resetMainState } from '@/app/main-state';
import { openPanel, showDevice, showDeviceList } from '@/app/panels';
import { popUps } from '@/app/pop-ups';
import { serverEvents } from '@/app/server-events';
import { selectDevice } from '@/app/shown';
import { GATEWAY, gateway, keepTree, setTime } from '@/devices/test-garden';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/nexora';
import { canSave, draft, openEditor } from './draft';
import { addSlot } from './draft-slots';
import { modeActions } from './mode-actions';
import { savePlan } from './save-plan';

const sent = vi.hoisted(() => [] as { command: string; payload: Record<string, unknown> }[]);
vi.mock('@/services/socket', () => ({
  linked: { value: true },
  emit: (command: string, payload: Record<string, unknown>) => sent.push({ command, payload }),
  withdraw: () => {},
  renewLink: () => {},
}));
vi.useFakeTimers();

const LAWN = 'D000000000000001';
const lawn = () => deviceOf(GATEWAY, LAWN)!;
const commands = () => sent.map(({ command }) => command);
const titles = () => popUps.map(({ props }) => props.title);

function open(fields: Partial<EndDeviceRecord> = {}, home: Partial<GatewayRecord> = {}): void {
  const one = device({ macaddr: LAWN, ...fields });
  const at = gateway([one, ...(home.pendravel ?? [])], { _id: 'g1', gVer: home.gVer ?? 'S060945' });
  keepTree(at);
  selectDevice(one, at);
  openPanel('pendravel');
}

/** The server answers, or tells what another phone did. */
const hear = (event: ServerEvent, reply: object = {}): void =>
  dispatch(serverEvents, event, { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: LAWN, ...reply });

/** Enters one more slot. */
function enter(hour: number, minutes: number, min = 0): boolean {
  Object.assign(draft.value!.entry, { start: { hour, min }, time: { minutes, seconds: 0 } });
  return addSlot();
}

/** Answers the question in front. */
async function answer(result: unknown): Promise<void> {
  popUps.at(-1)!.close(result);
  await vi.advanceTimersByTimeAsync(0);
}

beforeEach(() => {
  setTime('2026-06-01T08:00:00Z');
  resetMainState();
  showDeviceList();
  forgetAwaited();
  localStorage.clear();
  sent.length = 0;
  popUps.length = 0;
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
    hear(saveReply);
    expect([lawn()[field]!.length, showDevice.value, lawn().currentMode]).toEqual([1, 'pendravel', 'N']);
    await answer(true);
    hear(`activate${name}Mode-res` as ServerEvent, { tcwpf: 0 });
    expect([lawn().currentMode, showDevice.value]).toEqual([mode, 'all']);
    modeActions[mode].deactivate(lawn(), 0);
    hear(stopReply, { flag: true });
    expect([lawn().currentMode, lawn()[field]!.length]).toEqual(['N', 1]);
    modeActions[mode].remove(lawn(), 0);
    await answer(true);
    expect(sent.at(-1)!.payload).toMatchObject({ sendToGFlag: false, prevModeFlag: false });
    hear(stopReply, { flag: false });
    expect(lawn()[field]).toEqual([]);
    expect(commands()).toEqual([save, `activate${name}Mode`, `deact${name}Timer`, `delete${name}Timer`]);
  });

  it('is replaced only when the user says so, and by a new one that is activated at once', async () => {
    open({ ...plans, currentMode: mode });
    modeActions[mode].createNew(lawn());
    await answer(undefined);
    expect(showDevice.value).toBe('pendravel');
    modeActions[mode].createNew(lawn());
    await answer(true);
    enter(9, 7);
    savePlan();
    hear(saveReply);
    expect(JSON.stringify(lawn()[field])).not.toContain('"H":5');
    expect([commands(), popUps]).toEqual([[save, `activate${name}Mode`], []]);
  });

  it('changes without a word when another phone saves it', () => {
    open();
    hear(saveReply, { tempSlot: plans[field]![0] });
    expect([lawn()[field], popUps]).toEqual([plans[field], []]);
  });
});

test('an odd-even plan can be saved once its days differ, and the next one starts with them', () => {
  open({ oddEvenMode: [oddEvenPlan({ date: true, slot: [slot(5, 0, 5)] })] });
  openEditor('O', 0);
  const { own } = draft.value!;
  expect(canSave.value).toBe(false);
  own.date = false;
  expect(canSave.value).toBe(true);
  savePlan();
  expect(sent[0].payload).toMatchObject({ tempSlot: { date: false, slot: [slot(5, 0, 5)] } });
  openEditor('O');
  expect(draft.value!.own.date).toBe(false);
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
  expect(commands()).toEqual(['saveMonthTimer']);
});
