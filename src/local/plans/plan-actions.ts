import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import type { PickedDate } from '@/app/input/date-picker';
import { closePanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { stopOnGateway } from '@/plans/answers/removed-timer';
import { discardDraft, draft, draftAt, editedIndex, forgetLeftOver, type PlanDraft } from '@/plans/editor/draft';
import { rememberEcoMinutes } from '@/plans/editor/eco-settings';
import { editing } from '@/plans/editor/editing';
import { selectIntervalDate, usualStart } from '@/plans/editor/interval-start';
import { recordOf } from '@/plans/editor/save-plan';
import { modeActions } from '@/plans/modes/mode-actions';
import type { ModeTraits } from '@/plans/modes/mode-traits';
import { modes } from '@/plans/modes/modes';
import type { AnyPlan } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import { ALL_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { direct } from './direct-plans';
import type { LocalPlans } from './plan-records';
import { deleteMonthTimer, sendPlan } from './send-plan';
import {
  ecoDurationChange,
  refusesTooManyPulses,
  refusesUnsoundPulses,
  refusesPastMinute,
  refusesTooFine,
  refusesNoDuration,
} from './slot-checks';

/** The position of the seven-day plan that was last shown or edited; a new one is sent with it, too. */
let timerIndex = 0;

/** The position with which each device got its last one. A direct plan stands first in its record, but not on the server. */
const sentWith = new Map<string, number>();

/** Has the editors hand their plans straight to the gateway; activating and deleting stored ones stays the server's. */
export function takeOverPlans(): void {
  Object.assign(editing, {
    ...{ cancel: 'discard', save: 'activate', finish: () => void activateDraft() },
    ...{ cutOff: () => false, refusesPlan: refusesTooFine, ecoChanged: ecoDurationChange },
    ...{ slotAdded: () => rememberEcoMinutes(draft.value!.eco), ecoEndsWithSlots: false, testsRoom: false },
  } satisfies typeof editing);
  takeOverSlotChecks();
  takeOverDeleting();
  for (const actions of Object.values(modeActions)) delete actions.deactivate;
  modeActions.I.activate = (device, index) => void activateIntervalMode(device, index);
  const showTimer = modeActions.T.edit;
  modeActions.T.edit = (device, index) => {
    timerIndex = storedPosition(device, index);
    showTimer(device, index);
  };
}

const storedPosition = ({ macaddr }: EndDeviceRecord, index: number): number =>
  direct.has(macaddr) ? (sentWith.get(macaddr) ?? index) : index;

function positionToSend(plan: PlanDraft, device: EndDeviceRecord): number {
  const index = editedIndex(plan);
  if (index !== undefined) timerIndex = storedPosition(device, index);
  sentWith.set(device.macaddr, timerIndex);
  return timerIndex;
}

function takeOverSlotChecks(): void {
  const checks: Record<PlanMode, ModeTraits['refusesSlot'][]> = {
    D: [refusesPastMinute],
    T: [refusesNoDuration],
    Y: [modes.Y.refusesSlot, refusesNoDuration],
    O: [],
    I: [],
  };
  for (const [mode, own] of Object.entries(checks)) {
    modes[mode as PlanMode].refusesSlot = (at, entry) => [...own, refusesTooManyPulses].some((one) => one?.(at, entry));
  }
  modes.D.mayOverlap = true;
}

/** A deletion must hit no other plan than the one on screen. */
function takeOverDeleting(): void {
  // The gateway drops whatever plan the device keeps to.
  const removeStoredMonth = modeActions.Y.remove;
  modeActions.Y.remove = (device, index) =>
    device.currentMode === 'Y' ? void deleteMonthTimer(device.macaddr) : removeStoredMonth(device, index);

  // The server may have another plan at a direct one's position: it only has the gateway drop its own.
  const unlessDirect = (remove: ModeTraits['remove'], stop: (at: DeviceAt) => void): ModeTraits['remove'] => {
    return (at, index) => (direct.has(at.device.macaddr) ? stop(at) : remove(at, index));
  };
  modes.T.remove = unlessDirect(modes.T.remove, stopOnGateway);
  modes.I.remove = unlessDirect(modes.I.remove, (at) => modes.I.deactivate(at, ALL_PLANS));
}

/** The plan in the editor becomes the only one of its device. */
async function activateDraft(): Promise<void> {
  const [plan, at] = [draft.value, draftAt.value];
  // The same tap may have left an eco field, whose check has just spoken.
  if (!plan || !at || popUps.length || ecoDurationChange()) return;
  const { mode, stored } = plan;
  const record = recordOf(plan, at.device);
  const dated = mode === 'I' ? await withStart(at, record, usualStart(at, record)) : record;
  const options = { isEdited: !!stored, timerIndex: mode === 'T' ? positionToSend(plan, at.device) : undefined };
  if (!dated || !(await sendPlan(at.device.macaddr, mode, dated as LocalPlans[PlanMode], options))) return;
  // After a late answer the user may be somewhere else.
  if (draft.value !== plan) return forgetLeftOver(mode, at.device.macaddr);
  discardDraft();
  closePanel('pendravel');
}

/** A stored interval plan goes to the gateway like a new one. */
async function activateIntervalMode({ macaddr, intervalMode }: EndDeviceRecord, index: number): Promise<void> {
  const at = findDevice(macaddr);
  const stored = intervalMode[index];
  if (!at || refusesTooFine('I', stored) || refusesUnsoundPulses(at, 'I', stored)) return;
  const plan = await withStart(at, stored);
  if (plan && (await sendPlan(macaddr, 'I', plan)) && shown.device === macaddr) closePanel('pendravel');
}

async function withStart(at: DeviceAt, plan: AnyPlan, earliest?: PickedDate): Promise<LocalPlans['I'] | undefined> {
  const start = await selectIntervalDate(at, plan, 'activate', earliest);
  return start && ({ ...plan, ...start } as LocalPlans['I']);
}
