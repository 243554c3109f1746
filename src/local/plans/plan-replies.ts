import type { Sent } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { wrapHandlers, type Handler, type Switchboard } from '@/app/link/switchboard';
import { isIdle } from '@/devices/list/work-mode';
import type { ServerEvent } from '@/protocol/events';
import type { PlanReplies } from '@/protocol/plan-messages';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { directPlans, doubtPlans, dropDirectPlan } from './direct-plans';
import { fetchStoredPlans } from './follow-server';
import { forgetSentPlan, hasTypedPlans } from './typed-plans';

interface PlanReply {
  result?: string;
  gMacaddr?: string;
  tMacaddr?: string;
  /** The positions of paused devices, joined by commas. */
  st?: string;
  /** The deleted plan was in force. */
  flag?: boolean;
}

/**
 * What the success of each answer means for a direct plan. "replacing": the gateway has got another plan from the
 * server, or has dropped the one that it had. "storing": only the plans that the server stores have changed.
 */
const effects: Record<keyof PlanReplies | 'activateManualMode-res', 'replacing' | 'storing' | 'none'> = {
  'activateTimerMode-res': 'replacing',
  'activateDelayMode-res': 'replacing',
  'activateOddEvenMode-res': 'replacing',
  'activateIntervalMode-res': 'replacing',
  'activateMonthMode-res': 'replacing',
  'activateManualMode-res': 'replacing',
  'activateMVMode-res': 'replacing',
  'deactMasterValve-res': 'replacing',
  'reqWorkModeSync-res': 'replacing',
  'deleteActivatedTimer-res': 'replacing',
  'deleteCalendarTimer-res': 'replacing',
  'deleteOddEvenTimer-res': 'replacing',
  'deleteIntervalTimer-res': 'replacing',
  'deleteMonthTimer-res': 'replacing',

  'addOrEditTimer-res': 'storing',
  'removeTimer-res': 'storing',
  'saveTimerCalendar-res': 'storing',
  'saveOddEvenSlot-res': 'storing',
  'saveIntervalSlot-res': 'storing',
  'saveMonthTimer-res': 'storing',
  'adjustSevenDayDuration-res': 'storing',
  'adjustCalendarDuration-res': 'storing',
  'adjustOddEvenDuration-res': 'storing',
  'adjustIntervalDuration-res': 'storing',
  'adjustMonthDuration-res': 'storing',

  // After another phone's copy the device list is asked for anyway. A pause gets this answer only if it fails.
  'copyPlan-res': 'none',
  'pausePlan-res': 'none',
};

/**
 * Answers are about the plans that the server stores. A direct plan hides those in the record, so a new list follows.
 */
export function withDirectPlans(switchboard: Switchboard): Switchboard {
  const replacing = wrapHandlers(switchboard, answersThatAre('replacing'), replacingPlans);
  return {
    ...wrapHandlers(replacing, answersThatAre('storing'), storingPlans),
    wateringOff(report, sent) {
      switchboard.wateringOff(report, sent);
      const plan = directPlans.get(report.tId);
      if (plan && isIdle(plan)) fetchStoredPlans(gatewayOf(report.gId));
    },
    /**
     * The plan that comes back may replace a direct one, so the gateway is asked. Without a direct plan it isn't: it
     * may hear of the resumed plan only later, and would still tell the old state.
     */
    resumeWorkMode(report, sent) {
      switchboard.resumeWorkMode(report, sent);
      const { gId, tId } = report;
      const resumed = tId ? [tId] : (gatewayOf(gId)?.pendravel ?? []).map(({ macaddr }) => macaddr);
      if (resumed.some((macaddr) => directPlans.has(macaddr))) doubtPlans();
    },
  };
}

const answersThatAre = (effect: 'replacing' | 'storing'): ServerEvent[] =>
  (Object.keys(effects) as (keyof typeof effects)[]).filter((event) => effects[event] === effect);

const replacingPlans =
  (handle: Handler<PlanReply>): Handler<PlanReply> =>
  (reply, sent) => {
    if (wasOnlyStored(reply, sent)) return storingPlans(handle)(reply, sent);
    const devices = directAmong(reply);
    devices.forEach(dropDirectPlan);
    handle(reply, sent);
    if (devices.length) fetchTree();
  };

const storingPlans =
  (handle: Handler<PlanReply>): Handler<PlanReply> =>
  (reply, sent) => {
    const isHidden = directAmong(reply).length > 0;
    if (!isHidden) handle(reply, sent);
    // The answer may hold only a part of a plan, while the record shows the rest as it was typed, not as the server has
    // it.
    if (isHidden || hasTypedPlans(reply.tMacaddr)) fetchTree();
    if (!sent) forgetSentPlan(reply.tMacaddr);
  };

/** Whether a plan was deleted without telling the gateway. */
const wasOnlyStored = ({ flag }: PlanReply, sent?: Sent): boolean =>
  (sent ? (sent.payload as { sendToGFlag?: boolean }).sendToGFlag : flag) === false;

/** The devices that a success is about, as far as they have a direct plan. */
function directAmong({ result, gMacaddr, tMacaddr, st }: PlanReply): EndDeviceRecord[] {
  if (result !== 'Succeed') return [];
  const devices = gatewayOf(gMacaddr)?.pendravel ?? [];
  const positions = st?.split(',').map(Number);
  return devices.filter(
    ({ macaddr }, position) => directPlans.has(macaddr) && (st ? positions!.includes(position) : macaddr === tMacaddr),
  );
}
