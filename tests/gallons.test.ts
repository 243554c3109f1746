import { beforeEach, describe, expect, it, test } from 'vitest';
import { gateway, home, LAWN, lawn, openDevicePage } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { sent } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import { advancedFlowDraft, openAdvancedFlow, saveAdvancedFlow } from '@/alarms/flow/advanced-flow';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot, changeWateringType } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { planHandle } from '@/plans/stored/plan-handle';
import { activateChosen, deactivatePlan } from '@/plans/stored/plan-orders';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { account } from '@/services/account';
import { startInstantWatering } from '@/watering/instant/instant-command';
import { fillInstantDraft, instantDraft } from '@/watering/instant/instant-draft';
import { device, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan } from '../cloud/records.ts';

// A volume travels as a bare number, and only `volU` beside it tells what it means. Half a gallon is enough for a
// watering and half a litre is not, so a check that goes by the wrong unit shows too.

const half = { volExp: 0.5, fsDur: 10 };
const slot = [{ H: 5, M: 0, ...half }];
const tomorrow = { Y: 2026, X: 6, Z: 2 };

function open(fields: Partial<EndDeviceRecord> = {}): void {
  openDevicePage(gateway([device({ macaddr: LAWN, ...fields })]));
  account.value!.volU = 'G';
}

function expectInGallons(command: string): void {
  expect(texts()).toEqual([]);
  expect(sent).toMatchObject([{ command, payload: { volU: 'G' } }]);
}

beforeEach(() => setTime('2026-06-01T03:00:00Z'));

test('an instant watering goes out in gallons', () => {
  open();
  fillInstantDraft(home(), lawn());
  Object.assign(instantDraft, { wType: 'v', ...half });
  startInstantWatering(home(), lawn());
  expectInGallons('activateManualMode');
  expect(sent[0].payload).toMatchObject(half);
});

describe.each([
  ['T', 'addOrEditTimer', 'activateTimerMode', { timerMode: [sevenDayPlan({ wType: 'v', Mo: slot })] }],
  ['D', 'saveTimerCalendar', 'activateDelayMode', { dwType: 'v', delayMode: [{ ...slot[0], ...tomorrow, e: false }] }],
  ['O', 'saveOddEvenSlot', 'activateOddEvenMode', { oddEvenMode: [oddEvenPlan({ wType: 'v', slot })] }],
  ['I', 'saveIntervalSlot', 'activateIntervalMode', { intervalMode: [intervalPlan({ wType: 'v', slot })] }],
  ['Y', 'saveMonthTimer', 'activateMonthMode', { monthMode: [monthPlan({ wType: 'v', Jun: slot })] }],
] as [PlanMode, string, string, Partial<EndDeviceRecord>][])('a plan of mode %s', (mode, save, activate, plans) => {
  it('is saved in gallons', () => {
    open();
    openEditor(mode);
    changeWateringType('v');
    Object.assign(draft.value!.entry, { start: { hour: 5, min: 0 }, ...half });
    addSlot();
    savePlan();
    expectInGallons(save);
  });

  it('is activated in gallons, and judged by them for cold days', () => {
    open({ ...plans, tcl: true, tclp: 0.2 });
    void activateChosen(planHandle(lawn(), mode, 0));
    expectInGallons(activate);
  });
});

test('the interval plans that stay when one ends go out in gallons', () => {
  const plan = intervalPlan({ wType: 'v', slot, act: true, ...tomorrow });
  open({ currentMode: 'I', intervalMode: [plan, { ...plan, Z: 3 }] });
  deactivatePlan('I', lawn(), 0);
  expectInGallons('updateIntervalMode');
});

test('flow rules go out in gallons', () => {
  open();
  openAdvancedFlow(lawn());
  Object.assign(advancedFlowDraft, { svp: true, sva: 0.5 });
  saveAdvancedFlow();
  expectInGallons('editAdvFlow');
});
