/*
 * Plays the page that adjusts durations from opening to the server's answers, on a garden with one
 * gateway and one device. `open` stores the record, `openAdjuster` takes a copy of a plan from it,
 * `setOffset` moves the offset, and `saveAdjustment` puts a command into `sent`. The tests then
 * act as the server: the answer to the adjust command brings the new durations into the record,
 * and the one to the activate command closes the page. Many cases change the record or refuse a
 * command between these steps.
 */
import { beforeEach, describe, expect, it, test } from 'vitest';
import { gateway, GATEWAY, keepTree, LAWN, lawn, listOf } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hear, hearOfLawn } from '@fixtures/server';
import { lastPayload, sent } from '@fixtures/socket';
import { setTime, settled, wait } from '@fixtures/time';
import { shown } from '@/app/garden/shown';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { listKeys, planAt, planLists, slotsIn } from '@/plans/rules/slot-lists';
import { deactivatePlan } from '@/plans/stored/plan-orders';
import { DeviceType, type PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import type { CalendarSlot, EndDeviceRecord } from '@/protocol/records';
import { device, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { adjustedPlan, adjuster, changeAdjustType, openAdjuster, setOffset } from './adjust-duration';
import { saveAdjustment } from './adjust-save';

/**
 * The copy matters: the table `plans` serves several tests, and some of them write into the
 * record's slots and plans.
 */
function open(fields: Partial<EndDeviceRecord>): void {
  keepTree(gateway([device({ macaddr: LAWN, ...structuredClone(fields) })], { _id: 'g1' }));
  shown.gateway = GATEWAY;
}

/** Minutes of all slots. */
const minutes = (mode: PlanMode, plan = planAt(lawn(), mode, 0)!): number[] =>
  planLists(mode, plan).lists.flatMap(({ slots }) => slots.map(({ length }) => length / 60));

/**
 * The adjust and activate events name the same mode differently, as with 'Calendar' and 'Delay'
 * for D, hence two tables.
 */
const modeNames = { T: 'SevenDay', D: 'Calendar', O: 'OddEven', I: 'Interval', Y: 'Month' };
const activations = { T: 'Timer', D: 'Delay', O: 'OddEven', I: 'Interval', Y: 'Month' };

/** Adjusts the first plan of a mode, and lets the server take it. */
function adjust(mode: PlanMode, adjTy: boolean, offset: number): void {
  openAdjuster(mode, lawn(), 0);
  // The type has to change before the offset is set, because `changeAdjustType` puts the offset
  // back to 0.
  if (adjuster.value!.adjTy !== adjTy) changeAdjustType(adjTy);
  setOffset(offset);
  saveAdjustment();
  hearOfLawn(`adjust${modeNames[mode]}Duration-res` as ServerEvent);
  hearOfLawn(`activate${activations[mode]}Mode-res` as ServerEvent, { tcwpf: 0 });
}

const on = (Z: number, D: number, e = false): CalendarSlot => ({ ...slot(6, 0, D), Y: 2026, X: 6, Z, e });
const start = { act: true, Y: 2026, X: 6, Z: 1 };
/**
 * Every mode has waterings of 10 and 30 minutes, so the same expected numbers, such as 15 and 35
 * after an offset of 5, fit all of them.
 */
const plans: [PlanMode, Partial<EndDeviceRecord>][] = [
  ['T', { timerMode: [sevenDayPlan({ Mo: [slot(6, 0, 10)], Fr: [slot(7, 0, 30)] })] }],
  ['Y', { monthMode: [monthPlan({ Jan: [slot(6, 0, 10)], Dec: [slot(7, 0, 30)] })] }],
  ['O', { oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 10), slot(7, 0, 30)] })] }],
  ['I', { intervalMode: [intervalPlan({ ...start, slot: [slot(6, 0, 10), slot(7, 0, 30)] })] }],
  ['D', { delayMode: [on(3, 10), on(4, 30)] }],
];

beforeEach(() => {
  setTime('2026-06-01T08:00:00Z');
  showDeviceList();
});

describe.each(plans)('a plan of mode %s', (mode, fields) => {
  it.each(['volumes', 'another start'])('is left alone once another phone has changed it to %s', (change) => {
    open({ ...fields, currentMode: mode });
    openAdjuster(mode, lawn(), 0);
    setOffset(5);
    const plan = planAt(lawn(), mode, 0)!;
    // Changes the record behind the open page, which still holds its own copy. Sending the
    // adjusted copy would undo what the other phone did. In mode D the volume mark is set on the
    // device instead of the plan.
    if (change === 'another start') listKeys[mode].flatMap((key) => slotsIn(plan, key))[0].H = 5;
    else if (mode === 'D') lawn().dwType = 'v';
    else plan.wType = 'v';
    saveAdjustment();
    expect([sent, texts()]).toEqual([[], ['This watering plan has been changed meanwhile.']]);
  });

  it('is kept with its new durations, and the page closes once the device keeps to it', () => {
    open({ ...fields, currentMode: mode });
    openAdjuster(mode, lawn(), 0);
    setOffset(5);
    // The preview is computed from the page's copy; the record keeps 10 and 30 until the server
    // answers.
    expect([minutes(mode, adjustedPlan.value), minutes(mode)]).toEqual([
      [15, 35],
      [10, 30],
    ]);
    saveAdjustment();
    expect(sent).toMatchObject([{ payload: { tId: LAWN, adjTy: false, adjDur: 5 } }]);
    hearOfLawn(`adjust${modeNames[mode]}Duration-res` as ServerEvent);
    expect([minutes(mode), planAt(lawn(), mode, 0)!.adjDur]).toEqual([[15, 35], 5]);
    // Being stored is not enough to close the page; that waits for the answer about activation.
    expect(shownPanel.value).not.toBe('deviceList');
    hearOfLawn(`activate${activations[mode]}Mode-res` as ServerEvent, { tcwpf: 0 });
    expect([shownPanel.value, popUps]).toEqual(['deviceList', []]);
  });

  it('follows another phone without a pop-up, and stays after a refusal', () => {
    open({ ...fields, currentMode: mode });
    openAdjuster(mode, lawn(), 0);
    setOffset(5);
    saveAdjustment();
    const { slot: slots } = sent[0].payload;
    hearOfLawn(`adjust${modeNames[mode]}Duration-res` as ServerEvent, { result: 'tOffline' });
    // A refusal leaves the record alone, shows one pop-up and keeps the offset, so the user can
    // try again.
    expect([minutes(mode), popUps.length, adjuster.value!.offset]).toEqual([[10, 30], 1, 5]);
    // The same event, now with the plan's data in it, stands for an order from another phone: the
    // record takes it, and the count of pop-ups stays at 1.
    hearOfLawn(`adjust${modeNames[mode]}Duration-res` as ServerEvent, {
      slot: slots,
      planIndex: 0,
      adjTy: false,
      adjDur: 5,
    });
    expect([minutes(mode), popUps.length]).toEqual([[15, 35], 1]);
  });
});

const tapTimer = { tType: DeviceType.tapTimer, currentMode: 'O' } as const;

it('adjusting again and again does not wear the durations down', () => {
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 7), slot(7, 0, 11), slot(23, 40, 9)] })] });
  // Each round opens with what the last one stored, so rounding could add up. By percent, the base
  // durations are worked out first. By minutes, only the difference counts: after +10 the slots
  // have 17, 21 and 19 minutes, and -3 then means 13 less, which gives 4, 8 and 6. The last round,
  // with 0 percent, has to lead back to 7, 11 and 9.
  for (const percent of [10, 33, 45, 7]) adjust('O', true, percent);
  for (const offset of [10, -3]) adjust('O', false, offset);
  adjust('O', true, 0);
  expect(minutes('O')).toEqual([7, 11, 9]);
});

it('a left-over offset changes nothing until it is moved', () => {
  // An offset of 10 can't belong to a slot of 5 minutes: undone, it would leave the least length
  // of 1 minute, and adding it again would give 11. So an unmoved offset returns the stored plan,
  // and a move to 9 takes just one minute away. The limit doesn't cut the 9 off, as the present
  // offset of 10 is always allowed.
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ adjDur: 10, slot: [slot(6, 0, 5)] })] });
  openAdjuster('O', lawn(), 0);
  expect(minutes('O', adjustedPlan.value)).toEqual([5]);
  setOffset(9);
  expect(minutes('O', adjustedPlan.value)).toEqual([4]);
});

it('a plan without a name is sent again when it was stored but not activated', () => {
  open({ currentMode: 'I', intervalMode: [intervalPlan({ ...start, name: '', slot: [slot(6, 0, 10)] })] });
  openAdjuster('I', lawn(), 0);
  setOffset(5);
  saveAdjustment();
  hearOfLawn('adjustIntervalDuration-res');
  hearOfLawn('activateIntervalMode-res', { result: 'tNotMatch' });
  saveAdjustment();
  // By the second try the record holds the adjusted slots and no longer equals the copy taken at
  // the opening. The page must know its own plan again instead of reporting a change.
  expect([sent.length, sent[1]?.payload]).toEqual([2, sent[0].payload]);
});

it('a plan is known again that the server has stored with durations of its own', () => {
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 10)] })] });
  openAdjuster('O', lawn(), 0);
  setOffset(5);
  saveAdjustment();
  // The server stores 14:59 instead of the 15:00 that was sent, so the record matches neither the
  // opened plan nor the command.
  hearOfLawn('adjustOddEvenDuration-res', { slot: [slot(6, 0, 14, 59)] });
  hearOfLawn('activateOddEvenMode-res', { result: 'tNotMatch' });
  saveAdjustment();
  expect([sent.length, sent[1]?.payload]).toEqual([2, sent[0].payload]);
});

it('a plan that was stored at the first try is known after a second one with other minutes', () => {
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 10)] })] });
  openAdjuster('O', lawn(), 0);
  setOffset(5);
  saveAdjustment();
  hearOfLawn('adjustOddEvenDuration-res');
  hearOfLawn('activateOddEvenMode-res', { result: 'tNotMatch' });
  setOffset(7);
  saveAdjustment();
  // The second command is refused, so the record still holds the plan of the first one, with 5
  // minutes more. The third try must accept that earlier plan as its own.
  hearOfLawn('adjustOddEvenDuration-res', { result: 'tOffline' });
  saveAdjustment();
  expect(sent.map(({ payload }) => payload.adjDur)).toEqual([5, 7, 7]);
});

it('after a command without an answer, goes where the new device list has the plan', async () => {
  const list = [5, 6].map((hour) => intervalPlan({ ...start, interval: 2, slot: [slot(hour, 0, 10)] }));
  open({ currentMode: 'I', intervalMode: list });
  deactivatePlan('I', lawn(), 0);
  await wait(20);
  openAdjuster('I', lawn(), 1);
  setOffset(5);
  saveAdjustment();
  // Without an answer to the first command it is open whether the plans have moved, so the
  // adjustment waits for a new device list.
  expect(lastPayload('adjustIntervalDuration')).toBeUndefined();
  const left = device({ macaddr: LAWN, currentMode: 'I', intervalMode: list.slice(1) });
  hear('getAllDevices-res', listOf(gateway([left], { _id: 'g1' })));
  await settled();
  // The new list lacks the first plan, so the adjusted one has moved from index 1 to 0, and the
  // command has to name 0.
  expect(lastPayload('adjustIntervalDuration')).toMatchObject({ planIndex: 0, adjDur: 5 });
});

it('a minute added and taken away again leaves a slot before midnight as it was', () => {
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 60), slot(23, 40, 9)] })] });
  openAdjuster('O', lawn(), 0);
  // Every move is computed from the stored plan, not from the last preview. At 18 the slot at
  // 23:40 would get 27 minutes but stops at 19, since it ends at 23:59 at the latest. Taking 18
  // from those 19 again would leave 1 minute instead of 9.
  for (const offset of [20, 19, 18]) setOffset(offset);
  expect(minutes('O', adjustedPlan.value)).toEqual([78, 19]);
  setOffset(0);
  expect(minutes('O', adjustedPlan.value)).toEqual([60, 9]);
});

it('an offset of the other type no longer counts once a plan was adjusted anew', () => {
  open({ ...tapTimer, oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 10)] })] });
  adjust('O', false, 5);
  adjust('O', true, 20);
  // Another plan of the device was adjusted by minutes.
  lawn().adjTy = false;
  openAdjuster('O', lawn(), 0);
  // The first adjustment made 15 minutes of 10, the second 12. If the old offset of 5 minutes were
  // still in the record, it would now be read as part of those 12.
  expect([adjuster.value!.offset, minutes('O', adjustedPlan.value)]).toEqual([0, [12]]);
});

it('slots of a calendar plan that are over keep their durations', () => {
  open({ currentMode: 'D', delayMode: [on(1, 20, true), on(3, 10)] });
  adjust('D', true, 50);
  expect(sent[0].payload).toMatchObject({ delayModeIndex: 1, adjPer: 50 });
  expect(minutes('D')).toEqual([20, 15]);
  // With both slots over, nothing is left to adjust: the page says so, and `sent` stays at the one
  // earlier command.
  lawn().delayMode[1].e = true;
  openAdjuster('D', lawn(), 0);
  saveAdjustment();
  expect([sent.length, texts()]).toEqual([1, ['All time slots in the current watering plan have already elapsed.']]);
});

test.each([
  [
    'slots that overlap',
    { oddEvenMode: [oddEvenPlan({ slot: [slot(6, 0, 10), slot(6, 20, 30)] })] },
    'O',
    /overlapped/,
  ],
  [
    'other interval plans',
    {
      intervalMode: [
        intervalPlan({ ...start, interval: 2, slot: [slot(6, 0, 20)] }),
        intervalPlan({ ...start, interval: 4, slot: [slot(6, 30, 20)], Z: 3 }),
      ],
    },
    'I',
    /will overlap on certain days. Please modify your watering plan.$/,
  ],
] as [string, Partial<EndDeviceRecord>, PlanMode, RegExp][])('%s keep it from being sent', (_, fields, mode, text) => {
  open({ ...fields, currentMode: mode });
  openAdjuster(mode, lawn(), 0);
  // 11 is the smallest offset that makes these slots overlap. The first one grows from 10 to 21
  // minutes and ends at 6:21, after the next start at 6:20; in the other case 20 become 31, which
  // passes 6:30.
  setOffset(11);
  saveAdjustment();
  expect([sent, texts()]).toEqual([[], [expect.stringMatching(text)]]);
});

it('never goes into another seven-day plan that was activated meanwhile', () => {
  const [first, second] = ['Spring', 'Summer'].map((name) => sevenDayPlan({ name, Mo: [slot(6, 0, 10)] }));
  open({ currentMode: 'T', timerMode: [first, second] });
  openAdjuster('T', lawn(), 0);
  setOffset(5);
  // Activates the second plan while the page holds a copy of the first. Their slots are the same,
  // so comparing durations alone would not tell them apart.
  lawn().timerIndex = 1;
  saveAdjustment();
  expect([sent, texts()]).toEqual([[], ['Another watering plan has been activated meanwhile.']]);
});
