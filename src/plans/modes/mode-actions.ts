import { findDevice } from '@/app/garden/find-device';
import { refused, stopIf } from '@/app/link/guards';
import { ask, openPopUp } from '@/app/screen/pop-ups';
import { holdsSeveralPlans } from '@/plans/checks/limits';
import { forgetLeftOver, openEditor } from '@/plans/editor/draft';
import { editing } from '@/plans/editor/editing';
import { selectIntervalDate } from '@/plans/editor/interval-start';
import { activateIfWanted, activatePlan, deactivatePlan, deletePlan } from '@/plans/stored/activate-plan';
import { planRef } from '@/plans/stored/plan-ref';
import type { PlanMode } from '@/protocol/device-types';
import { IntervalPlan } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';

/** `plan` is its position among the device's plans of that mode. */
type OnPlan = (device: EndDeviceRecord, plan: number) => void;

/** What a device's page offers for the plans of a mode. */
export interface ModeActions {
  /** The first plan of that mode, and another one. */
  create: (device: EndDeviceRecord) => void;
  createNew: (device: EndDeviceRecord) => void;
  edit: OnPlan;
  remove: OnPlan;
  activate: OnPlan;
  /** Without it a plan stays in force until another takes its place. */
  deactivate?: OnPlan;
}

/** What they are for most modes: a device has one plan, which a new one replaces. */
const actionsOf = (mode: PlanMode): ModeActions => ({
  create: () => openEditor(mode),
  createNew: (device) => void replacePlan(mode, device),
  edit: (_, plan) => openEditor(mode, plan),
  remove: (device, plan) => void deletePlan(mode, device, plan),
  activate: (device, plan) => activatePlan(mode, device, plan),
  deactivate: (device, plan) => deactivatePlan(mode, device, plan),
});

async function replacePlan(mode: PlanMode, device: EndDeviceRecord): Promise<void> {
  if (!(await ask(Lan.note, Lan.replacePlan))) return;
  forgetLeftOver(mode, device.macaddr);
  modeActions[mode].create(device);
}

function addTimer({ timerMode }: EndDeviceRecord): void {
  const isFull = timerMode.length > systemParameters.value.NumberOfTimers;
  if (!refused(stopIf(isFull, Lan.note, Lan.maxTimers), editing.cutOff)) openEditor('T');
}

function addMonth(): void {
  if (!refused(editing.cutOff)) openEditor('Y');
}

function addIntervalPlan(device: EndDeviceRecord): void {
  const at = findDevice(device.macaddr);
  if (!at || !holdsSeveralPlans(at.gateway)) return void replacePlan('I', device);
  if (refused(stopIf(at.device.intervalMode.length >= IntervalPlan, Lan.note, Lan.intervalMode3Plan))) return;
  forgetLeftOver('I', device.macaddr);
  openEditor('I');
}

/** An interval plan begins on a day that the user chooses. */
function startIntervalPlan(device: EndDeviceRecord, index: number): void {
  const at = findDevice(device.macaddr);
  const plan = at?.device.intervalMode[index];
  if (plan) void activateIfWanted(planRef(at.device, 'I', index), selectIntervalDate(at, plan, 'activate'));
}

const showTimer: OnPlan = (device, index) =>
  void openPopUp('display-timer-modal', { shown: planRef(device, 'T', index) }, device.macaddr);

export const modeActions: Record<PlanMode, ModeActions> = {
  T: { ...actionsOf('T'), create: addTimer, createNew: addTimer, edit: showTimer },
  D: actionsOf('D'),
  I: { ...actionsOf('I'), createNew: addIntervalPlan, activate: startIntervalPlan },
  O: actionsOf('O'),
  Y: { ...actionsOf('Y'), create: addMonth },
};
