import { findDevice } from '@/app/garden/find-device';
import { refused, refuseIf } from '@/app/link/guards';
import { ask, openPopUp } from '@/app/screen/pop-ups';
import { chooseDevice } from '@/devices/details/details';
import { openAdjuster } from '@/plans/adjust/adjust-duration';
import { holdsSeveralPlans } from '@/plans/checks/limits';
import { forgetLeftDraft, openEditor } from '@/plans/editor/draft';
import { editing } from '@/plans/editor/editing';
import { askForFirstDay } from '@/plans/editor/interval-start';
import { planHandle, type PlanHandle } from '@/plans/stored/plan-handle';
import { activateChosen, activateIfWanted, deactivatePlan, deletePlan } from '@/plans/stored/plan-orders';
import type { PlanMode } from '@/protocol/device-types';
import { MOST_INTERVAL_PLANS } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';
import { resumeIntervalPlans } from './interval';

export interface PlanDetailsProps {
  shown: PlanHandle;
  close: () => void;
}

/** `plan` is the position among the device's plans of that mode. */
type OnPlan = (device: EndDeviceRecord, plan: number) => void;

/** What a device's buttons for the plans of a mode do. */
export interface ModeActions {
  // On the device's page.
  /** `create` opens the editor for the first plan of that mode, `createNew` for another one. */
  create: (device: EndDeviceRecord) => void;
  createNew: (device: EndDeviceRecord) => void;
  edit: OnPlan;
  remove: OnPlan;
  activate: OnPlan;
  /** Missing where a plan stays in force until another takes its place. */
  deactivate?: OnPlan;

  // On the device's card.
  editFromCard: OnPlan;
  /** Makes the plan's waterings longer or shorter. */
  adjust: OnPlan;
  /** Puts a paused plan into force again. */
  resume: OnPlan;
}

/** The actions for most modes: a device has one plan, which a new one replaces. */
const actionsOf = (mode: PlanMode): ModeActions => ({
  create: () => openEditor(mode),
  createNew: (device) => void replacePlan(mode, device),
  edit: (_, plan) => openEditor(mode, plan),
  remove: (device, plan) => void deletePlan(mode, device, plan),
  activate: (device, plan) => void activateChosen(planHandle(device, mode, plan)),
  deactivate: (device, plan) => deactivatePlan(mode, device, plan),
  editFromCard: (device, plan) => editOnDevicePage(mode, device, plan),
  adjust: (device, plan) => openAdjuster(mode, device, plan),
  resume: (device, plan) => void activateChosen(planHandle(device, mode, plan)),
});

/**
 * The page for the home network replaces some of these actions, so look an action up only when its button is tapped.
 */
export const modeActions: Record<PlanMode, ModeActions> = {
  T: {
    ...actionsOf('T'),
    create: addSevenDayPlan,
    createNew: addSevenDayPlan,
    edit: openPlanDetails,
    editFromCard: editSevenDayPlan,
  },
  D: actionsOf('D'),
  I: { ...actionsOf('I'), createNew: addIntervalPlan, activate: startIntervalPlan, resume: resumeIntervalPlans },
  O: actionsOf('O'),
  Y: { ...actionsOf('Y'), create: addMonthPlan },
};

function editOnDevicePage(mode: PlanMode, device: EndDeviceRecord, index: number): void {
  if (chooseDevice(device)) openEditor(mode, index);
}

async function replacePlan(mode: PlanMode, device: EndDeviceRecord): Promise<void> {
  if (!(await ask(Lan.note, Lan.replacePlan))) return;
  forgetLeftDraft(mode, device.macaddr);
  modeActions[mode].create(device);
}

function addSevenDayPlan({ timerMode }: EndDeviceRecord): void {
  const isFull = timerMode.length > systemParameters.value.NumberOfTimers;
  if (!refused(refuseIf(isFull, Lan.note, Lan.maxTimers), editing.cutOff)) openEditor('T');
}

function openPlanDetails(device: EndDeviceRecord, index: number): void {
  openPopUp('plan-details', { shown: planHandle(device, 'T', index) }, device.macaddr);
}

function editSevenDayPlan(device: EndDeviceRecord, index: number): void {
  if (!refused(editing.cutOff)) editOnDevicePage('T', device, index);
}

function addMonthPlan(): void {
  if (!refused(editing.cutOff)) openEditor('Y');
}

function addIntervalPlan(device: EndDeviceRecord): void {
  const at = findDevice(device.macaddr);
  if (!at || !holdsSeveralPlans(at.gateway)) return void replacePlan('I', device);
  if (refused(refuseIf(at.device.intervalMode.length >= MOST_INTERVAL_PLANS, Lan.note, Lan.intervalMode3Plan))) return;
  forgetLeftDraft('I', device.macaddr);
  openEditor('I');
}

/** An interval plan begins on a day that the user chooses. */
function startIntervalPlan(device: EndDeviceRecord, index: number): void {
  const at = findDevice(device.macaddr);
  const plan = at?.device.intervalMode[index];
  if (plan) void activateIfWanted(planHandle(at.device, 'I', index), askForFirstDay(at, plan, 'activate'));
}
