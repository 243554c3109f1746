import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import type { Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { onceAgreed } from '@/app/link/once-agreed';
import type { Placing } from '@/app/link/once-known';
import { ask } from '@/app/screen/pop-ups';
import { sentence } from '@/app/values/sentence';
import { holdsSeveralPlans, shortestPause, takesSeconds } from '@/plans/checks/limits';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { refusesToKeepInForce, refusesToStore } from '@/plans/checks/soundness';
import { modes } from '@/plans/modes/modes';
import { pulseTimesFault } from '@/plans/rules/pulses';
import { planAt, planLists, type AnyPlan } from '@/plans/rules/slot-lists';
import { changeBy, noteOpenChange } from '@/plans/stored/open-changes';
import { areAlike, findPlan, handleSentWith, noteSentPlan, planAsSent, plansSentFor } from '@/plans/stored/plan-handle';
import { activateIfWanted } from '@/plans/stored/plan-orders';
import { standingOf } from '@/plans/stored/standing';
import { goOnWithChange } from '@/plans/stored/tell-gateway';
import { change } from '@/protocol/change';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { closeSavedDraft, draft, draftAt, editedIndex, type PlanDraft } from './draft';
import { ecoFields, rememberEco, rememberEcoMinutes } from './eco-settings';
import type { StartOccasion } from './interval-start';

/** Sends the plan in the editor to be stored. The gateway gets it only when it is activated. */
export function savePlan(): void {
  if (draft.value) void onceAgreed(draft.value.ref.device, sendDraft);
}

function sendDraft(place: Placing, isAgreed: (question: string) => boolean): void {
  const [plan, at] = [draft.value, draftAt.value];
  if (!plan || !at || refused(gatewayOffline(at.gateway))) return;
  const { mode } = plan;
  // A plan that was deleted meanwhile is saved as a new one.
  const edited = editedIndex(plan);
  const isOnlyInterval = mode === 'I' && !holdsSeveralPlans(at.gateway);
  // An older gateway keeps only one interval plan, which a new one replaces, in force or not.
  const index = edited ?? (isOnlyInterval ? 0 : undefined);
  const { active, paused, interrupted, wpVerFlag } = standingOf(at.device, mode, index);
  if (refused(refuseIf(wpVerFlag === 1 && plan.wType === 'v', Lan.note, Lan.noDoBack))) return;

  const record = recordOf(plan, at.device, edited);
  const lists = planLists(mode, record);
  if ((record.eco && refusesEcoTimes(plan, at)) || refusesToStore(at, lists, { eco: plan.eco })) return;
  if (record.eco) keepEcoTimes(plan);
  const isRefused =
    modes[mode].refusesSave?.(at, record, index) ?? ((active || paused) && refusesToKeepInForce(at, lists));
  if (isRefused || refused(ownerNotFollowed) || !isAgreed(questionOfChange(plan, at.device, index))) return;
  const sent = modes[mode].save({ at: { ...at, place }, plan: record, index, wpVerFlag });
  noteSentPlan(plan.ref, record, sent);
  // With `wpVerFlag` the server itself sees to it that the plan comes back as it is now. But the only interval plan of
  // an older gateway would come back without its first day.
  const comesBackWhole = !!wpVerFlag && !isOnlyInterval;
  if ((active || paused || interrupted) && !comesBackWhole) noteOpenChange(sent, mode, record);
}

/** The question whether the draft may replace what another phone has stored since the editor opened; empty if nothing. */
function questionOfChange({ mode, ref, stored, replaced }: PlanDraft, device: EndDeviceRecord, index = -1): string {
  const present = planAt(device, mode, index);
  if (!present) return '';
  const isKnown = [stored ?? replaced ?? {}, ...plansSentFor(ref)].some((plan) =>
    areAlike({ ...plan, name: present.name }, present),
  );
  return isKnown ? '' : sentence(words.planChanged, Lan.cpp4);
}

/**
 * Goes on when the server has stored this phone's plan. If the device keeps to it, the gateway gets it at once; if not,
 * a user who still waits is asked whether to activate it.
 */
export function goOnAfterSaving(sent: Sent): void {
  const handle = handleSentWith(sent);
  if (!handle) return;
  // A new plan may be found only in the next device list. Until then the plan counts as it was sent.
  const { plan = handle.sentPlan ?? {}, index } = findPlan(handle) ?? {};
  closeSavedDraft(handle, plan, sent.late);
  const at = findDevice(handle.device);
  if (!at) return;
  const { askForFirstDay } = modes[handle.mode];
  // For an older gateway the server stores a plan without its start date, so a new device list may lack the date.
  const dated = plan.Y ? plan : (planAsSent(sent) ?? plan);
  const askForStart =
    askForFirstDay && ((occasion: StartOccasion) => keepFirstDay(sent, askForFirstDay(at, dated, occasion)));
  const activateFrom = askForStart && (() => activateIfWanted(handle, askForStart('changed')));
  if (goOnWithChange(sent, activateFrom) || sent.late) return;
  // Somebody else may have paused the plan meanwhile, and a "Yes" ends that pause.
  const isPaused = standingOf(at.device, handle.mode, index).paused;
  const answer =
    askForStart?.(isPaused ? 'paused' : plan.act ? 'changed' : 'saved') ??
    ask(isPaused ? words.modePaused : Lan.note, sentence(Lan.savePlan, Lan.activateIt));
  void activateIfWanted(handle, answer);
}

/** Keeps the chosen first day, as the gateway may get it only later. */
async function keepFirstDay(sent: Sent, chosen: Promise<PickedDate | undefined>): Promise<PickedDate | undefined> {
  const start = await chosen;
  if (start) change(changeBy(sent), { start });
  return start;
}

/** The draft as it is stored: all slots as they are, without any earlier adjustment. */
export function recordOf(
  { mode, stored, lists, ownFields, eco, wType }: PlanDraft,
  device: EndDeviceRecord,
  index?: number,
): AnyPlan {
  // Fields that the editor doesn't show may have changed since it opened, so they come from the present record.
  const before = index === undefined ? stored : planAt(device, mode, index);
  const { ecoOnS, ecoOffS, ...times } = ecoFields({ ...eco, status: eco.status && wType === 'd' });
  const hasSeconds = takesSeconds(device) || !!before?.ecoOnS || !!before?.ecoOffS;
  const seconds = hasSeconds && { ecoOnS, ecoOffS };
  return { ...before, ...lists, ...ownFields, ...times, ...seconds, adjDur: 0, adjPer: 0, wType };
}

const refusesEcoTimes = ({ eco }: PlanDraft, { gateway, device }: DeviceAt): boolean =>
  refusesFault(pulseTimesFault(eco, shortestPause(gateway, device)), { eco });

function keepEcoTimes({ eco }: PlanDraft): void {
  rememberEco(eco);
  rememberEcoMinutes(eco);
}
