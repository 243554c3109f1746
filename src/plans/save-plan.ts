import { checkContractorStatus, gatewayOffline, phoneOffline, refused, stopIf } from '@/app/guards';
import { ask } from '@/app/pop-ups';
import { sentence } from '@/app/sentence';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { activateIfWanted, activatePlan } from './activate-plan';
import { copy, discardDraft, draft, draftAt, type PlanDraft } from './draft';
import { ecoFields, rememberEco, rememberEcoMinutes } from './eco-settings';
import { shortestPause, takesSeconds } from './limits';
import { traitsOf } from './modes';
import { placeOf, type DeviceAt } from './place';
import { refuse } from './refuse';
import { ecoCheck } from './rules/pulses';
import { planAt, planLists, type AnyPlan } from './rules/slot-lists';
import { cantBeStored, cantStayInForce } from './soundness';
import { positionNow, standingOf } from './standing';

/** Sends the plan in the editor to be stored. The gateway gets it only when it is activated. */
export function savePlan(): void {
  const [plan, at] = [draft.value, draftAt.value];
  if (!plan || !at || refused(phoneOffline, gatewayOffline(at.gateway))) return;
  const { mode } = plan;
  // A plan that is gone meanwhile becomes a new one.
  const index = plan.stored && positionNow(at.device, mode, plan.index!, plan.stored);
  const { active, paused, wpVerFlag } = standingOf(at.device, mode, index);
  if (refused(stopIf(wpVerFlag === 1 && plan.wType === 'v', Lan.note, Lan.noDoBack))) return;

  const record = recordOf(plan, at.device, index);
  const lists = planLists(mode, record);
  if ((record.eco && refuseEco(plan, at)) || cantBeStored(at, lists)) return;
  if (record.eco) keepEcoTimes(plan);
  const isRefused =
    traitsOf(mode).refusesSave?.(at, record, index) ?? ((active || paused) && cantStayInForce(at, lists));
  if (isRefused || refused(checkContractorStatus)) return;
  traitsOf(mode).save({ at, plan: record, index, wpVerFlag });
}

/**
 * This phone's plan is stored. A device that keeps to it gets it at once; else the user is asked. Who was told that the save
 * has failed goes on editing, now the stored plan.
 */
export async function planSaved(
  mode: PlanMode,
  { macaddr }: EndDeviceRecord,
  index: number,
  late?: boolean,
): Promise<void> {
  const device = placeOf(macaddr)!.device;
  const stored = planAt(device, mode, index)!;
  const isActive = standingOf(device, mode, index).active;
  if (!late) discardDraft();
  else if (draft.value?.mode === mode && draftAt.value?.device === device) {
    Object.assign(draft.value, { index, stored: copy(stored) });
  }
  const { selectStart } = traitsOf(mode);
  if (isActive && !selectStart) return activatePlan(mode, device, index);
  if (late && !isActive) return;
  const answer =
    selectStart?.(placeOf(macaddr)!, stored, isActive) ?? ask(Lan.note, sentence(Lan.savePlan, Lan.activateIt));
  await activateIfWanted(mode, device, index, answer);
}

/** The draft as it is stored: all slots as they are, without any earlier adjustment. */
function recordOf(
  { mode, stored, lists, own, eco, wType }: PlanDraft,
  device: EndDeviceRecord,
  index?: number,
): AnyPlan {
  // What the editor doesn't show may have changed since it opened.
  const before = index === undefined ? stored : planAt(device, mode, index);
  const { ecoOnS, ecoOffS, ...times } = ecoFields({ ...eco, status: eco.status && wType === 'd' });
  const seconds = takesSeconds(device) && { ecoOnS, ecoOffS };
  return { ...before, ...lists, ...own, ...times, ...seconds, adjDur: 0, adjPer: 0, wType };
}

const refuseEco = ({ eco }: PlanDraft, { gateway, device }: DeviceAt): boolean =>
  refuse(ecoCheck(eco, shortestPause(gateway, device)));

function keepEcoTimes({ eco }: PlanDraft): void {
  rememberEco(eco);
  rememberEcoMinutes(eco);
}
