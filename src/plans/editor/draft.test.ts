import { beforeEach, expect, it, test } from 'vitest';
import { gateway, openDevicePage } from '@fixtures/garden';
import { titles } from '@fixtures/pop-ups';
import { setTime } from '@fixtures/time';
import { refusalOf } from '@/app/input/refused-entry';
import { goBack, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { modeActions } from '@/plans/modes/mode-actions';
import type { EndDeviceRecord, GatewayRecord, WateringType } from '@/protocol/records';
import { markElapsedSlots } from '@/services/calendar-marks';
import { device, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { canSave, discardDraft, draft, keepStart, openEditor } from './draft';
import { addSlot, changeSlot, changeWateringType, copySlots, entryOf, removeSlot } from './draft-slots';

/** A garden with one device, whose page is open. */
function open(fields: Partial<EndDeviceRecord> = {}, home: Partial<GatewayRecord> = {}): EndDeviceRecord {
  const one = device(fields);
  openDevicePage(gateway([one], home));
  return one;
}

/** Enters a slot as the editor's fields have it. */
function enter(hour: number, min: number, minutes: number | null, seconds?: number): boolean {
  const { entry } = draft.value!;
  keepStart({ hour, min });
  entry.time = entry.time.seconds === undefined ? { minutes } : { minutes, seconds: seconds ?? 0 };
  return addSlot();
}

const starts = (list: string) => draft.value!.lists[list].map(({ H, M }) => `${H}:${M}`);

beforeEach(() => setTime('2026-06-01T08:00:30Z'));

test('slots stand in the order of their starts, and the next plan offers the last amounts', () => {
  open();
  openEditor('T');
  expect(draft.value).toMatchObject({ ownFields: { name: 'Plan 1' }, entry: { list: 'Mo', fsDur: 60, volExp: null } });
  expect([enter(20, 0, 6), enter(5, 30, 12, 30), enter(12, 0, null)]).toEqual([true, true, false]);
  expect(draft.value!.lists.Mo).toEqual([slot(5, 30, 12, 30), slot(20, 0, 6, 0)]);
  discardDraft();
  openEditor('D');
  expect(draft.value!.entry).toMatchObject({ start: { hour: 12 } });
  discardDraft();
  openEditor('T');
  expect(draft.value!.entry.time).toEqual({ minutes: 12, seconds: 30 });
});

test('a slot that meets another one is shown, and the plan stays as it is', () => {
  open();
  openEditor('T');
  enter(8, 0, 30);
  expect([enter(8, 29, 5), enter(8, 30, 5)]).toEqual([false, true]);
  expect(popUps[0].props).toMatchObject({ row: { day: 'Mon', cells: ['08:00', '30 min'] } });
  const entry = entryOf({ list: 'Mo', index: 1 });
  expect(changeSlot({ ...entry, start: { hour: 8, min: 10 } }, 1)).toBe(false);
  expect(changeSlot({ ...entry, start: { hour: 7, min: 0 } }, 1)).toBe(true);
  expect(starts('Mo')).toEqual(['7:0', '8:0']);
});

test('a refused duration is marked no longer once the slot is taken with another start', () => {
  open();
  openEditor('T');
  const mark = () => refusalOf(draft.value!.entry.time, 'minutes');
  expect([enter(23, 55, 10), !!mark()]).toEqual([false, true]);
  keepStart({ hour: 23, min: 45 });
  expect([addSlot(), !!mark()]).toEqual([true, false]);
});

test.each([
  [{ tType: 28 } as const, false, 100],
  [{ tType: 2 } as const, false, 50],
  [{ tType: 2 } as const, true, 50],
  [{ tType: 28 } as const, true, 1000],
])('a week of a device %o, eco %s, takes %i slots or pulses', (fields, status, most) => {
  open(fields);
  openEditor('T');
  const plan = draft.value!;
  plan.eco = { status, on: { minutes: 1, seconds: 0 }, off: { minutes: 1, seconds: 0 } };
  const length = status ? 5 : 1;
  const slots = Array.from({ length: most / length - 1 }, (_, index) =>
    slot(Math.floor(index / 6), (index % 6) * 10, length),
  );
  Object.assign(plan.lists, { Tu: slots });
  expect([enter(23, 0, length), enter(23, 30, length)]).toEqual([true, false]);
  expect(popUps).toHaveLength(1);
});

test.each([
  [0, 4, true],
  [0, 5, false],
  [2, 5, true],
] as const)('beside 495 slots a device of type %i gets a slot of %i pulses: %s', (tType, minutes, isAdded) => {
  open(
    { tType, currentMode: 'T', timerMode: [sevenDayPlan({ Mo: Array(495).fill(slot(5, 0, 5)) })] },
    { gVer: 'S060899' },
  );
  openEditor('O');
  const time = () => (tType ? { minutes: 1, seconds: 0 } : { minutes: 1 });
  draft.value!.eco = { status: true, on: time(), off: time() };
  expect(enter(8, 0, minutes)).toBe(isAdded);
});

test('days take over the slots of another one; without any slot eco is off', () => {
  open();
  openEditor('T');
  enter(8, 0, 5);
  draft.value!.eco.status = true;
  copySlots('Mo', ['We', 'Su']);
  removeSlot({ list: 'Mo', index: 0 });
  expect([starts('Mo'), starts('We'), starts('Su')]).toEqual([[], ['8:0'], ['8:0']]);
  expect(draft.value!.eco.status).toBe(true);
  copySlots('Mo', ['We', 'Su']);
  expect(draft.value!.eco.status).toBe(false);
});

test('a stored plan can be saved once it differs', () => {
  open({ timerMode: [sevenDayPlan({ Mo: [slot(5, 0, 10)], eco: true, ecoOn: 3, ecoOff: 2 })] });
  openEditor('T', 0);
  expect(canSave.value).toBe(false);
  const { eco, ownFields } = draft.value!;
  eco.on.minutes = 4;
  expect(canSave.value).toBe(true);
  eco.on.minutes = 3;
  expect(canSave.value).toBe(false);
  ownFields.name = 'Summer';
  expect(canSave.value).toBe(true);
});

test('the arrow keeps a new plan for the next one, and drops the changes of a stored one', () => {
  open({ timerMode: [sevenDayPlan({ Mo: [slot(5, 0, 10)] })] });
  openEditor('T');
  enter(8, 0, 5);
  goBack();
  expect(shownPanel.value).toBe('device');
  openEditor('T');
  expect(starts('Mo')).toEqual(['8:0']);
  discardDraft();
  openEditor('T', 0);
  enter(9, 0, 5);
  goBack();
  openEditor('T');
  expect(starts('Mo')).toEqual([]);
});

it.each([
  ['its own device', {}, true, 'v'],
  ['its own device, while it is empty', {}, false, 'd'],
  ['its own device without the flow meter', { fms: 'off' }, true, 'd'],
  ['another device', { macaddr: 'D000000000000002' }, true, 'd'],
] as [string, Partial<EndDeviceRecord>, boolean, WateringType][])(
  'a plan by volume was left; the next one for %s',
  (_, fields, hasSlot, wType) => {
    const { macaddr } = open();
    openEditor('D');
    changeWateringType('v');
    Object.assign(draft.value!.entry, { volExp: 5, fsDur: 5, start: { hour: 9, min: 0 } });
    if (hasSlot) addSlot();
    goBack();
    open({ macaddr, ...fields });
    openEditor('D');
    expect([draft.value!.wType, starts('slot')]).toEqual([wType, wType === 'v' ? ['9:0'] : []]);
  },
);

test('a device takes twelve seven-day plans', () => {
  const plans = (count: number) => ({ timerMode: Array.from({ length: count }, () => sevenDayPlan()) });
  modeActions.T.createNew(open(plans(12)));
  expect([shownPanel.value, popUps.length]).toEqual(['device', 1]);
  modeActions.T.createNew(open(plans(11)));
  expect([shownPanel.value, popUps.length]).toEqual(['sevenDayEditor', 1]);
});

test('a plan by volume stays closed while there is no flow meter', () => {
  open({ fms: 'off', timerMode: [sevenDayPlan({ wType: 'v' })] });
  openEditor('T', 0);
  expect([shownPanel.value, popUps.length]).toEqual(['device', 1]);
});

test('a calendar slot begins later than the gateway’s own time, and runs out by it', () => {
  // The gateway's clock is ten hours ahead of the phone's: it is evening there already.
  open({}, { rawOffset: 10 * 3600 });
  openEditor('D');
  expect(draft.value!.entry.date).toEqual({ Y: 2026, X: 6, Z: 1 });
  expect([enter(9, 0, 5), enter(18, 0, 5), enter(18, 1, 5)]).toEqual([false, false, true]);
  expect(titles().at(-1)).toBe('Invalid Date/Time');
  expect(draft.value!.lists.slot).toEqual([{ Y: 2026, X: 6, Z: 1, H: 18, M: 1, D: 5, S: 0, e: false }]);
  setTime('2026-06-01T08:07:00Z');
  markElapsedSlots();
  expect(draft.value!.lists.slot[0].e).toBe(true);
});
