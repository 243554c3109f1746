import type { DeviceAt } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import { closePanel } from '@/app/screen/panels';
import { ask, errorPopUp, popUps } from '@/app/screen/pop-ups';
import { planModesAhead } from '@/devices/live/work-ahead';
import { refusesTooShortForMaster } from '@/plans/checks/soundness';
import { discardDraft, draft, draftAt, editedIndex, forgetLeftDraft, type PlanDraft } from '@/plans/editor/draft';
import { rememberEcoMinutes } from '@/plans/editor/eco-settings';
import { editing } from '@/plans/editor/editing';
import { askForFirstDay, startDateOrToday } from '@/plans/editor/interval-start';
import { recordOf } from '@/plans/editor/save-plan';
import { modeActions, type ModeActions } from '@/plans/modes/mode-actions';
import type { ModeTraits } from '@/plans/modes/mode-traits';
import { modes } from '@/plans/modes/modes';
import { planLists, type AnyPlan } from '@/plans/rules/slot-lists';
import { findPlan, planHandle } from '@/plans/stored/plan-handle';
import { deletePlan } from '@/plans/stored/plan-orders';
import { positionsAhead } from '@/plans/stored/standing';
import { stopOnGateway } from '@/plans/stored/stop-on-gateway';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import { ALL_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { showsDirectPlan } from './direct-plans';
import type { LocalPlans } from './plan-records';
import { deleteMonthPlan, sendPlan } from './send-plan';
import {
  refusesDraftPulses,
  refusesNoDuration,
  refusesPastMinute,
  refusesTooFine,
  refusesTooManyPulses,
  refusesUnsoundPulses,
  settleDraftEco,
} from './slot-checks';

/** The position of the seven-day plan that was last shown or edited; a new plan is sent with the same one. */
let timerIndex = 0;

/**
 * The position with which each device got its last seven-day plan. In the record a direct plan stands first in any
 * case.
 */
const sentPositions = new Map<string, number>();

/** What this page does in its own way with the plans of each mode. */
const actionsAtHome: Record<PlanMode, Pick<ModeActions, 'remove'> & Partial<ModeActions>> = {
  T: {
    remove: deleteByServer('T', (at) => stopOnGateway(at)),
    edit: openSevenDayPlan,
  },
  D: { remove: deleteByServer('D', modes.D.deactivate) },
  O: { remove: deleteByServer('O', modes.O.deactivate) },
  I: {
    activate: (device, index) => void activateIntervalPlan(device, index),
    remove: deleteByServer('I', (at) => modes.I.deactivate(at, ALL_PLANS)),
  },
  Y: {
    // The gateway would delete whichever plan is in force, so only a month plan in force is deleted there.
    remove: (device, index) =>
      void (device.currentMode === 'Y' ? deleteMonthPlan(device.macaddr) : deletePlan('Y', device, index)),
  },
};

/** The checks of a new slot, beside that of the number of pulses. */
const slotChecks: Record<PlanMode, ModeTraits['refusesSlot'][]> = {
  T: [refusesNoDuration],
  D: [refusesPastMinute],
  O: [],
  I: [],
  Y: [modes.Y.refusesSlot, refusesNoDuration],
};

/** Makes the editors send their plans straight to the gateway, and gives each mode the actions of this page. */
export function takeOverPlans(): void {
  change(editing, {
    cancelText: 'discard',
    saveText: 'activate',
    finish: () => void activateDraft(),
    cutOff: () => false,
    refusesPlan: refusesTooFine,
    ecoChanged: settleDraftEco,
    slotAdded: () => rememberEcoMinutes(draft.value!.eco),
    ecoEndsWithSlots: false,
    testsRoom: false,
    refusesSlot,
    mayOverlap: (mode) => mode === 'D',
  } satisfies typeof editing);
  for (const mode of Object.keys(actionsAtHome) as PlanMode[]) {
    change(modeActions[mode], { ...actionsAtHome[mode], deactivate: undefined });
  }
}

const refusesSlot: typeof editing.refusesSlot = (mode, at, entry) =>
  [...slotChecks[mode], refusesTooManyPulses].some((refuses) => refuses?.(at, entry));

/**
 * Deletes a plan through the server. In place of a direct plan the server may store another one: then it must delete
 * nothing, and only `stop` the plan of the gateway.
 */
function deleteByServer(mode: PlanMode, stop: ModeTraits['remove']): ModeActions['remove'] {
  const remove: ModeTraits['remove'] = (at, index) =>
    (showsDirectPlan(at.device) ? stop : modes[mode].remove)(at, index);
  return (device, index) => void deletePlan(mode, device, index, remove);
}

const openPlanDetails = modeActions.T.edit;

function openSevenDayPlan(device: EndDeviceRecord, index: number): void {
  timerIndex = storedPosition(device, index);
  openPlanDetails(device, index);
}

const storedPosition = (device: EndDeviceRecord, index: number): number =>
  showsDirectPlan(device) ? (sentPositions.get(device.macaddr) ?? index) : index;

/** The position to send with the seven-day plan in the editor. It is noted for the next plan, too. */
function positionToSend(plan: PlanDraft, device: EndDeviceRecord): number {
  const index = editedIndex(plan);
  if (index !== undefined) timerIndex = storedPosition(device, index);
  sentPositions.set(device.macaddr, timerIndex);
  return timerIndex;
}

/** Makes the plan in the editor the only one of its device. */
async function activateDraft(): Promise<void> {
  const [plan, at] = [draft.value, draftAt.value];
  // The tap may have left an eco field, whose check has just opened a pop-up.
  if (!plan || !at || popUps.length || refusesDraftPulses()) return;
  const { mode, stored } = plan;
  const record = recordOf(plan, at.device);
  if (refusesTooShortForMaster(at, planLists(mode, record))) return;
  if (mode === 'I') {
    // Whoever creates a plan has agreed already that it replaces the others.
    const index = editedIndex(plan);
    if (index !== undefined && !(await mayEndOthers(at.device, index))) return;
    const start = await askForFirstDay(at, record, 'activate', startDateOrToday(at, record));
    if (!start) return;
    change(record, start);
  }
  const options = { isEdited: !!stored, timerIndex: mode === 'T' ? positionToSend(plan, at.device) : undefined };
  if (!(await sendPlan(at.device.macaddr, mode, record as LocalPlans[PlanMode], options))) return;
  // The answer may have come late, when the user had already left this plan.
  if (draft.value !== plan) return forgetLeftDraft(mode, at.device.macaddr);
  discardDraft();
  closePanel('device');
}

/** Sends a stored interval plan to the gateway like a new one. */
async function activateIntervalPlan(device: EndDeviceRecord, index: number): Promise<void> {
  const { macaddr } = device;
  const handle = planHandle(device, 'I', index);
  const found = findPlan(handle);
  if (!found || refusesToTravel(found.at, found.plan) || !(await mayEndOthers(device, index))) return;
  const start = await askForFirstDay(found.at, found.plan, 'activate');
  if (!start) return;
  // Another phone may have changed or deleted the plan meanwhile.
  const present = findPlan(handle);
  if (!present) return void errorPopUp(Lan.note, words.planGone);
  if (refusesToTravel(present.at, present.plan)) return;
  const plan = { ...present.plan, ...start } as LocalPlans['I'];
  if ((await sendPlan(macaddr, 'I', plan)) && shown.device === macaddr) closePanel('device');
}

const refusesToTravel = (at: DeviceAt, plan: AnyPlan): boolean =>
  refusesTooFine('I', plan) ||
  refusesUnsoundPulses(at, 'I', plan) ||
  refusesTooShortForMaster(at, planLists('I', plan));

/**
 * Asks before an interval plan ends others that the device waters by, or will water by again: the gateway keeps one plan.
 * Activated through the server, this one would water beside them.
 */
async function mayEndOthers(device: EndDeviceRecord, index: number): Promise<boolean> {
  const ahead = planModesAhead(device).includes('I') ? positionsAhead(device, 'I') : [];
  return ahead.every((position) => position === index) || ask(Lan.note, Lan.replacePlan);
}
