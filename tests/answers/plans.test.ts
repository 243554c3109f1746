/*
 * Lists the commands that save, start, stop, remove, adjust, copy and pause watering plans, for
 * answerTable to test. The helpers at the top build the parts of a row: having and running prepare
 * lawn and roses with plans in each mode, while save, tap and adjust return the act for a mode and
 * a position. Positions count from 0, and the active ones chosen in prepare decide which command
 * an act leads to. That is why similar rows start from different states.
 */
import { answer } from '@fixtures/pop-ups';
import { openPanel } from '@/app/screen/panels';
import { openAdjuster, setOffset } from '@/plans/adjust/adjust-duration';
import { saveAdjustment } from '@/plans/adjust/adjust-save';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { resumeIntervalPlans } from '@/plans/modes/interval';
import { modeActions } from '@/plans/modes/mode-actions';
import { pausePlans } from '@/plans/pause/pausing';
import { copyPlan } from '@/plans/stored/copying';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../cloud/records.ts';
import { answerTable, row, type Garden } from './table.ts';

const day = { Y: 2026, X: 6, Z: 5 };
/**
 * The time that another phone saves. It starts at hour 22, so it can't be mistaken for the 20:00
 * that save enters.
 */
const elsewhen = [slot(22, 0, 3)];

/** Lawn and roses have plans of every mode; the interval plans at these positions are marked as active. */
const having =
  (fields: Partial<EndDeviceRecord> = {}, ...active: number[]) =>
  ({ lawn, roses }: Garden) => {
    // The plans are built anew for each device, so changing one of the lawn's can't alter those of
    // the roses.
    for (const device of [lawn, roses]) {
      Object.assign(device, fields, {
        timerMode: [9, 10, 11].map((hour) => sevenDayPlan({ name: 'Beds', Mo: [slot(hour, 0, 10)] })),
        intervalMode: [9, 10, 11].map((hour, index) =>
          intervalPlan({ name: '', slot: [slot(hour, 0, 10)], act: active.includes(index), ...day }),
        ),
        oddEvenMode: [oddEvenPlan({ slot: [slot(9, 0, 10)] })],
        monthMode: [monthPlan({ May: [slot(9, 0, 10)] })],
        delayMode: [{ ...day, ...slot(9, 0, 10), e: false }],
      });
    }
  };

/**
 * With timerIndex 1 the middle one of the three seven-day plans is the active one, leaving a plan
 * before it and one behind it. Without further arguments no interval plan is active.
 */
const running = (currentMode: PlanMode, ...active: number[]) => having({ currentMode, timerIndex: 1 }, ...active);

/**
 * Returns the act instead of running it. Calls without an index save a plan that isn't taken from
 * a stored position. The steps depend on each other: openEditor provides the draft, the entry is
 * filled in, addSlot takes it up, and savePlan sends the result.
 */
const save = (mode: PlanMode, index?: number) => () => {
  openPanel('device');
  openEditor(mode, index);
  Object.assign(draft.value!.entry, { start: { hour: 20, min: 0 }, time: { minutes: 7, seconds: 0 } });
  addSlot();
  savePlan();
};

const adjust =
  (mode: PlanMode, index = 0) =>
  ({ lawn }: Garden) => [openAdjuster(mode, lawn, index), setOffset(5), saveAdjustment()];

/** Taps an action of a plan; `choice` answers the question that some actions ask first. */
const tap =
  (mode: PlanMode, action: 'activate' | 'deactivate' | 'remove', index = 0, choice?: unknown) =>
  async ({ lawn }: Garden) => {
    // The action may open a question, so it runs before the answer. Where no choice is given, none
    // is expected.
    modeActions[mode][action]!(lawn, index);
    if (choice) await answer(choice);
  };

/**
 * Some commands name the device in tId, others in tMacaddr. Setting both lets all these rows share
 * one function.
 */
const onRoses = (_: unknown, { roses }: Garden) => ({ tId: roses.macaddr, tMacaddr: roses.macaddr });

/**
 * Each line holds the mode, then its commands to activate, deactivate, remove and adjust. The
 * const assertion keeps the names as literal types, which the rows need for their commands.
 */
const singlePlans = [
  ['D', 'activateDelayMode', 'deactCalendarTimer', 'deleteCalendarTimer', 'adjustCalendarDuration'],
  ['O', 'activateOddEvenMode', 'deactOddEvenTimer', 'deleteOddEvenTimer', 'adjustOddEvenDuration'],
  ['Y', 'activateMonthMode', 'deactMonthTimer', 'deleteMonthTimer', 'adjustMonthDuration'],
] as const;

// Three modes with four rows each give twelve rows. Activation starts while an interval plan is
// running, so it has to replace another mode; the other three start with their own mode running.
answerTable([
  ...singlePlans.flatMap(([mode, activate, deactivate, remove, adjustment]) => [
    row({ command: activate, prepare: running('I', 0), act: tap(mode, 'activate'), other: onRoses }),
    row({ command: deactivate, prepare: running(mode), act: tap(mode, 'deactivate'), other: onRoses }),
    row({ command: remove, prepare: running(mode), act: tap(mode, 'remove', 0, true), other: onRoses }),
    row({ command: adjustment, prepare: running(mode), act: adjust(mode), otherValues: () => ({ adjDur: 3 }) }),
  ]),
  row({
    command: 'saveTimerCalendar',
    prepare: running('D'),
    act: save('D', 0),
    otherValues: () => ({ tempCalendar: [{ ...day, ...elsewhen[0], e: false }] }),
  }),
  row({
    command: 'saveOddEvenSlot',
    act: save('O'),
    // Copies the plan as it was sent and exchanges only its slots, so the answer is about the same
    // plan with other values.
    otherValues: ({ tempSlot }) => ({ tempSlot: { ...tempSlot, slot: elsewhen } }),
  }),
  row({
    command: 'saveMonthTimer',
    prepare: running('Y'),
    act: save('Y'),
    otherValues: ({ timerSlots }) => ({ timerSlots: { ...timerSlots, Jun: elsewhen } }),
  }),

  row({
    command: 'addOrEditTimer',
    case: 'of a new plan',
    prepare: having(),
    act: save('T'),
    otherValues: ({ timerSlots }) => ({ timerSlots: { ...timerSlots, Fr: elsewhen } }),
  }),
  row({
    command: 'addOrEditTimer',
    case: 'of the active plan',
    prepare: running('T'),
    act: save('T', 1),
    // Position 1 is the active plan, and the other phone saves the one at 2. The app must tell
    // them apart by timerIndex alone.
    other: () => ({ timerIndex: 2 }),
  }),
  row({
    command: 'activateTimerMode',
    prepare: having(),
    act: tap('T', 'activate', 2),
    other: () => ({ timerIndex: 1 }),
  }),
  row({ command: 'deactTimer', prepare: running('T'), act: tap('T', 'deactivate', 1), other: onRoses }),
  ...[0, 1].map((index) =>
    row({
      command: 'removeTimer',
      case: index ? 'of the active plan' : 'before the active plan',
      prepare: running('T'),
      act: tap('T', 'remove', index, true),
      // The other phone removes the plan at 2, behind the active one at 1, so the active position
      // stays 1. The row's own acts remove position 0 or 1, where the active position is affected.
      other: () => ({ index: 2, newTimerIndex: 1, flag: false }),
      needs: ['removedTimerIndex'],
    }),
  ),
  row({
    command: 'adjustSevenDayDuration',
    prepare: running('T'),
    act: adjust('T', 1),
    otherValues: () => ({ adjDur: 3 }),
  }),

  row({
    command: 'saveIntervalSlot',
    case: 'of a new plan',
    prepare: having(),
    act: save('I'),
    otherValues: ({ tempSlot }) => ({ tempSlot: { ...tempSlot, slot: elsewhen } }),
  }),
  row({
    command: 'saveIntervalSlot',
    case: 'of a stored plan',
    prepare: having(),
    act: save('I', 1),
    other: () => ({ planIndex: 2 }),
  }),
  row({
    command: 'activateIntervalMode',
    prepare: running('I', 0),
    act: tap('I', 'activate', 2, { ...day, Z: 6 }),
    // Plan 0 is already active and the act starts plan 2, answering the question with a date.
    // Another phone starting plan 1 must not pass for that.
    other: () => ({ planIndex: 1 }),
  }),
  row({
    command: 'activateIntervalMode',
    case: 'after a pause',
    prepare: having({ pausedMode: 'I', mqId: '07-later' }, 1, 2),
    // The paused lawn still has plans 1 and 2 marked as active, so resuming concerns both and asks
    // for no position.
    act: ({ lawn }) => resumeIntervalPlans(lawn),
    other: onRoses,
  }),
  row({
    command: 'updateIntervalMode',
    prepare: running('I', 0, 1, 2),
    act: tap('I', 'remove', 0, true),
    // Plan 0 is removed while all three are active, and this leads to updateIntervalMode.
    other: () => ({ delFlag: false }),
  }),
  row({ command: 'deactIntervalTimer', prepare: running('I', 1), act: tap('I', 'deactivate', 1), other: onRoses }),
  row({
    command: 'deleteIntervalTimer',
    prepare: running('I', 2),
    act: tap('I', 'remove', 0, true),
    // Here only plan 2 is active, so removing plan 0 leads to deleteIntervalTimer instead.
    other: () => ({ planIndex: 1 }),
  }),
  row({
    command: 'adjustIntervalDuration',
    prepare: running('I', 1, 2),
    act: adjust('I', 1),
    other: () => ({ planIndex: 2 }),
  }),

  row({
    command: 'copyPlan',
    prepare: having(),
    // Only lawn and roses were given plans, so the roses are the source. The target is the valve
    // at index 2, and the other phone copies to index 3.
    act: ({ valve, roses }) => [copyPlan(valve, roses), answer(true)],
    other: () => ({ targetTindex: 3 }),
    tells: true,
  }),
  ...[false, true].map((all) =>
    row({
      command: 'pausePlan',
      case: all ? 'of all devices' : 'of one device',
      prepare: running('T'),
      // The list holds just the lawn, or lawn and roses when all is true.
      act: ({ home, lawn, roses }) =>
        pausePlans(
          { gateway: home.macaddr, devices: [lawn.macaddr, ...(all ? [roses.macaddr] : [])], all },
          { own: 9 },
        ),
      // Differs from the sent command in its duration, 24 against 9, and in mqId. The latter is
      // also kept in the shortened answer, even if it repeats what was sent.
      other: () => ({ pauseDur: 24, mqId: '99-tomorrow' }),
      needs: ['mqId'],
    }),
  ),
]);
