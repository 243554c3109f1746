import { beforeEach, expect, it, test } from 'vitest';
import { GATEWAY, gateway, keepTree, LAWN, lawn, openDevicePage } from '@fixtures/garden';
import { answer } from '@fixtures/pop-ups';
import { hear, hearOfLawn } from '@fixtures/server';
import { lastPayload, sent, sentCommands } from '@fixtures/socket';
import { closeApp } from '@fixtures/start-anew';
import { setTime, settled, wait } from '@fixtures/time';
import { popUps } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { planModes, type PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import type { EndDeviceRecord, OwnerEntry } from '@/protocol/records';
import { owner } from '@/services/account';
import { session } from '@/services/session';
import { device, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { reopenChanges } from './open-changes';
import { deletePlan } from './plan-orders';

const slots = [slot(5, 0, 5)];
const plans: Partial<EndDeviceRecord> = {
  timerMode: [sevenDayPlan({ name: 'A', Mo: slots }), sevenDayPlan({ name: 'B', Mo: slots })],
  delayMode: [{ Y: 2026, X: 6, Z: 20, ...slots[0], e: false }],
  oddEvenMode: [oddEvenPlan({ slot: slots })],
  intervalMode: [intervalPlan({ slot: slots, act: true, Y: 2026, X: 6, Z: 1 })],
  monthMode: [monthPlan({ Jun: slots })],
};

const list = (fields: Partial<EndDeviceRecord>) =>
  gateway([device({ macaddr: LAWN, ...plainCopy(plans), ...fields })], { _id: 'g1' });

const saves: Record<PlanMode, ServerEvent> = {
  T: 'addOrEditTimer-res',
  D: 'saveTimerCalendar-res',
  O: 'saveOddEvenSlot-res',
  I: 'saveIntervalSlot-res',
  Y: 'saveMonthTimer-res',
};

/** The user changes the plan in force while its device is out of reach. */
async function changePlan(mode: PlanMode): Promise<void> {
  openDevicePage(list({ currentMode: mode, status: 'Not connected' }));
  openEditor(mode, 0);
  Object.assign(draft.value!.entry, { start: { hour: 9, min: 0 }, time: { minutes: 7, seconds: 0 } });
  addSlot();
  savePlan();
  await settled();
}

/** The app is closed, and started again: the server's list has the device as it was, but for these fields. */
async function restart(fields: Partial<EndDeviceRecord> = {}): Promise<void> {
  const record = { ...plainCopy(lawn()), ...fields };
  closeApp();
  sent.splice(0);
  reopenChanges();
  keepTree(list(record));
  await settled();
}

const online = { status: 'Connected' } as const;

beforeEach(() => setTime('2026-06-01T08:00:00Z'));

it.each(planModes as PlanMode[])(
  'a changed plan %s reaches its gateway after a new start, and only once',
  async (mode) => {
    await changePlan(mode);
    hearOfLawn(saves[mode]);
    // From which day on it waters.
    if (mode === 'I') await answer({ Y: 2026, X: 6, Z: 3 });
    await restart();
    expect(sentCommands()).toEqual([]);
    lawn().status = 'Connected';
    await settled();
    expect(sentCommands()).toEqual([expect.stringMatching(/^activate/)]);
    if (mode === 'I') expect(sent[0].payload).toMatchObject({ Y: 2026, X: 6, Z: 3 });
    hearOfLawn(`${sentCommands()[0]}-res` as ServerEvent, { tcwpf: 0 });
    await settled();
    await restart();
    expect([sentCommands(), popUps, Object.keys(localStorage).join()]).toEqual([
      [],
      [],
      expect.not.stringMatching('open'),
    ]);
  },
);

test('the first day that another phone has chosen since stays', async () => {
  await changePlan('I');
  hearOfLawn(saves.I);
  await answer({ Y: 2026, X: 6, Z: 3 });
  await restart({ ...online, intervalMode: [{ ...plainCopy(lawn().intervalMode[0]), Z: 8 }] });
  expect(lastPayload('activateIntervalMode')).toMatchObject({ Z: 8 });
});

const yesterday = { Y: 2026, X: 5, Z: 31 };
const off: Partial<EndDeviceRecord> = {
  ...({ currentMode: 'M', doBack: true, prevMode: 'T' } as const),
  manualMode: [{ action: false, duration: 0, ...yesterday }],
};

it.each<[string, Partial<EndDeviceRecord>, object]>([
  ['that was in force', { currentMode: 'T' }, { flag: true }],
  ['whose device was turned off in its pause', { ...off, pausedMode: 'T' }, { delPausedFlag: true }],
])('a gateway drops a deleted plan %s after a new start, if the order to do so got lost', async (_, fields, told) => {
  openDevicePage(list(fields));
  void deletePlan('T', lawn(), 0);
  await answer(true);
  hearOfLawn('removeTimer-res', { removedTimerIndex: 0, ...told });
  await restart();
  expect(sentCommands()).toEqual(['deleteActivatedTimer']);
});

it.each<[string, Partial<EndDeviceRecord>]>([
  ['changed the plan', { timerMode: [sevenDayPlan({ name: 'A', Mo: [slot(6, 0, 5)] })] }],
  ['activated another one', { timerIndex: 1 }],
  ['switched it off', { currentMode: 'N' }],
])('nothing happens if another phone has meanwhile %s', async (_, fields) => {
  await changePlan('T');
  hearOfLawn(saves.T);
  const stored = plainCopy(lawn());
  await wait(100);
  await restart({ ...online, ...fields });
  await restart({ ...stored, ...online });
  expect(sentCommands()).toEqual([]);
});

test('a server that stores the plan only after the new start is followed, too', async () => {
  await changePlan('T');
  const { timerSlots: tempSlot } = lastPayload('addOrEditTimer');
  await restart(online);
  expect(sentCommands()).toEqual([]);
  hearOfLawn(saves.T, { operation: 'edit', timerIndex: 0, timerName: 'A', tempSlot });
  await settled();
  expect(sentCommands()).toContain('activateTimerMode');
});

test('a plan that the server has stored with other values counts as the changed one', async () => {
  await changePlan('T');
  const tempSlot = { ...lastPayload('addOrEditTimer').timerSlots, Mo: [slot(9, 0, 8)] };
  hearOfLawn(saves.T, { operation: 'edit', timerIndex: 0, timerName: 'A', tempSlot });
  await wait(4);
  await restart(online);
  expect(sentCommands()).toEqual(['activateTimerMode']);
});

test('a change waits while another garden is shown, and while its owner allows no commands', async () => {
  await changePlan('T');
  hearOfLawn(saves.T);
  const stored = plainCopy(lawn());
  await restart({ macaddr: 'D0000000000000F1' });
  session.set('inviteeLogin', true);
  owner.value = { status: 'Disabled' } as OwnerEntry;
  await restart({ ...stored, ...online });
  expect([sentCommands(), popUps]).toEqual([[], []]);
  owner.value = { status: 'Accepted' } as OwnerEntry;
  await settled();
  expect(sentCommands()).toEqual(['activateTimerMode']);
});

it.each<[string, Partial<EndDeviceRecord>]>([
  ['a second instant watering has followed the first', { prevMode: 'M', manualMode: [{ action: false, duration: 0 }] }],
  [
    'a watering by volume has taken half an hour',
    { prevMode: 'T', total: -1, manualMode: [{ action: true, duration: 0, Y: 2026, X: 6, Z: 1, H: 7, M: 30 }] },
  ],
])('a change waits for the plan to come back also if %s', async (_, fields) => {
  await changePlan('T');
  hearOfLawn(saves.T);
  Object.assign(lawn(), online, { currentMode: 'M', doBack: true, ...fields });
  hear('wateringOff', { gId: GATEWAY, tId: LAWN, isFakeOff: 0 });
  await settled();
  expect(sentCommands()).toEqual(['addOrEditTimer']);
  Object.assign(lawn(), { currentMode: 'T', doBack: false });
  await settled();
  expect(sentCommands()).toEqual(['addOrEditTimer', 'activateTimerMode']);
});

it.each([
  ['damaged', 8, (text: string) => text.slice(1)],
  ['no plan', 8, (text: string) => text.replace(/"Mo":\[.*?\]/, '"Mo":5')],
  ['older than a year', 366 * 24, (text: string) => text],
])('an entry that is %s counts as none, and goes', async (_, hours, damage) => {
  await changePlan('T');
  hearOfLawn(saves.T);
  await settled();
  const key = Object.keys(localStorage).find((one) => one.startsWith('openChange'))!;
  localStorage.setItem(key, damage(localStorage.getItem(key)!));
  setTime(Date.now() + hours * 3_600_000);
  await restart(online);
  expect([sentCommands(), localStorage.getItem(key)]).toEqual([[], null]);
});
