import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import type { PickedDate } from '@/app/input/date-picker';
import { closePanel } from '@/app/screen/panels';
import { ask, popUps } from '@/app/screen/pop-ups';
import { discardDraft, draft, draftAt, editedIndex, forgetLeftDraft, type PlanDraft } from '@/plans/editor/draft';
import { rememberEcoMinutes } from '@/plans/editor/eco-settings';
import { editing } from '@/plans/editor/editing';
import { askForFirstDay, startDateOrToday } from '@/plans/editor/interval-start';
import { recordOf } from '@/plans/editor/save-plan';
import { modeActions, type ModeActions } from '@/plans/modes/mode-actions';
import type { ModeTraits } from '@/plans/modes/mode-traits';
import { modes } from '@/plans/modes/modes';
import { chosenPositions, type AnyPlan } from '@/plans/rules/slot-lists';
import { deletePlan } from '@/plans/stored/plan-orders';
import { stopOnGateway } from '@/plans/stored/stop-on-gateway';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import { ALL_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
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
    remove: deleteByServer('T', (at) => void stopOnGateway(at)),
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
  const dated = mode === 'I' ? await askForDatedPlan(at, record, startDateOrToday(at, record)) : record;
  const options = { isEdited: !!stored, timerIndex: mode === 'T' ? positionToSend(plan, at.device) : undefined };
  if (!dated || !(await sendPlan(at.device.macaddr, mode, dated as LocalPlans[PlanMode], options))) return;
  // The answer may have come late, when the user had already left this plan.
  if (draft.value !== plan) return forgetLeftDraft(mode, at.device.macaddr);
  discardDraft();
  closePanel('device');
}

/** Sends a stored interval plan to the gateway like a new one. */
async function activateIntervalPlan({ macaddr, intervalMode }: EndDeviceRecord, index: number): Promise<void> {
  const at = findDevice(macaddr);
  const stored = intervalMode[index];
  if (!at || refusesTooFine('I', stored) || refusesUnsoundPulses(at, 'I', stored)) return;
  // The gateway keeps one plan. Through the server, this one would water beside the others.
  const replacesOther = chosenPositions(at.device, 'I').some((position) => position !== index);
  if (replacesOther && !(await ask(Lan.note, Lan.replacePlan))) return;
  const plan = await askForDatedPlan(at, stored);
  if (plan && (await sendPlan(macaddr, 'I', plan)) && shown.device === macaddr) closePanel('device');
}

/** Asks for the first day of an interval plan. Returns the plan with that day, or `undefined` if the user cancels. */
async function askForDatedPlan(
  at: DeviceAt,
  plan: AnyPlan,
  earliest?: PickedDate,
): Promise<LocalPlans['I'] | undefined> {
  const start = await askForFirstDay(at, plan, 'activate', earliest);
  return start && ({ ...plan, ...start } as LocalPlans['I']);
}
