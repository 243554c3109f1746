import { refused } from '@/app/link/guards';
import { getPendravelDetails } from '@/devices/details/details';
import { adjustTimer } from '@/plans/adjust/adjust-duration';
import { openEditor } from '@/plans/editor/draft';
import { editing } from '@/plans/editor/editing';
import { pauseWaterPlanMain } from '@/plans/pause/pausing';
import { activatePlan as activateStoredPlan } from '@/plans/stored/activate-plan';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { resumeIntervalPlans } from './interval';

/** What the buttons beside a plan on a card do; `plan` is its position among the device's plans of that mode. */
type PlanAction = (device: EndDeviceRecord, plan: number) => void;

const adjust =
  (mode: PlanMode): PlanAction =>
  (device, plan) =>
    adjustTimer(mode, device, plan);

/** Makes the plan's waterings longer or shorter. */
export const adjustPlan: Record<PlanMode, PlanAction> = {
  D: adjust('D'),
  O: adjust('O'),
  I: adjust('I'),
  T: adjust('T'),
  Y: adjust('Y'),
};

const edit =
  (mode: PlanMode): PlanAction =>
  (device, plan) => {
    if (getPendravelDetails(device)) openEditor(mode, plan);
  };

const activate =
  (mode: PlanMode): PlanAction =>
  (device, plan) =>
    activateStoredPlan(mode, device, plan);

export const editPlan: Record<PlanMode, PlanAction> = {
  D: edit('D'),
  O: edit('O'),
  I: edit('I'),
  T: (device, plan) => void (refused(editing.cutOff) || edit('T')(device, plan)),
  Y: edit('Y'),
};

/** Puts a paused plan into force again. */
export const activatePlan: Record<PlanMode, PlanAction> = {
  D: activate('D'),
  O: activate('O'),
  I: resumeIntervalPlans,
  T: activate('T'),
  Y: activate('Y'),
};

export const pausePlan: PlanAction = pauseWaterPlanMain;
