import { later } from '@/app/later';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';

/** What the buttons beside a plan on a card do; `plan` is its position among the device's plans of that mode. */
type PlanAction = (device: EndDeviceRecord, plan: number) => void;

const notYet = (what: string): PlanAction => {
  const tell = later(what);
  return () => tell();
};

/** Makes the plan's waterings longer or shorter. */
export const adjustPlan: Record<PlanMode, PlanAction> = {
  D: notYet('adjustCalendarTimer'),
  O: notYet('adjustOddEvenTimer'),
  I: notYet('adjustIntervalTimer'),
  T: notYet('adjustSevenDayTimer'),
  Y: notYet('adjustMonthTimer'),
};

export const editPlan: Record<PlanMode, PlanAction> = {
  D: notYet('openEditCalendarView_main'),
  O: notYet('openEditOddEvenView_main'),
  I: notYet('openEditIntervalView_main'),
  T: notYet('editTimer_main'),
  Y: notYet('openEditMonthView_main'),
};

/** Puts a paused plan into force again. */
export const activatePlan: Record<PlanMode, PlanAction> = {
  D: notYet('activateDelayModeMain'),
  O: notYet('activateOddEvenModeMain'),
  I: notYet('activateIntervalModeMain'),
  T: notYet('activateTimerModeMain'),
  Y: notYet('activateMonthModeMain'),
};

export const pausePlan: PlanAction = notYet('pauseWaterPlanMain');
