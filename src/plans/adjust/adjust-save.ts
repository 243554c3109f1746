import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { keyOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { outOfReach, ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { changeByPosition } from '@/app/link/link';
import { onceAgreed } from '@/app/link/once-agreed';
import type { Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { sentence } from '@/app/values/sentence';
import { gatewayFullByActivating } from '@/plans/checks/gateway-total';
import { refusesAdjustedInterval } from '@/plans/checks/interval-refusals';
import { refusesFault } from '@/plans/checks/refuse-fault';
import { refusesInWeather, refusesTooShortForMaster, refusesUnsound } from '@/plans/checks/soundness';
import { listKeys, planAt, planLists, slotsIn, type AnyPlan } from '@/plans/rules/slot-lists';
import { areAlike, findPlan, handleSentWith, noteSentPlan } from '@/plans/stored/plan-handle';
import { questionOfMaster } from '@/plans/stored/plan-orders';
import { standingOf } from '@/plans/stored/standing';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { Place } from '@/protocol/place';
import type { CalendarSlot, EndDeviceRecord, MonthPlanRecord, SevenDayPlanRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { setElapsed } from '@/services/calendar-marks';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { adjustedPlan, adjuster } from './adjust-duration';

/** Makes the device water by the adjusted plan from now on. If the plan is paused or off, the user is asked before. */
export const saveAdjustment = (): void => void onceAgreed(adjuster.value!.handle.device, saveAdjusted);

function saveAdjusted(place: Placing, isAgreed: (question: string) => boolean): void {
  if (!adjuster.value) return;
  const { handle, mode, stored, sentAs, adjTy, offset } = adjuster.value;
  const at = findDevice(handle.device);
  if (!at || refused(outOfReach(at.gateway, at.device))) return;
  const found = findPlan(handle);
  if (!found) return void errorPopUp(Lan.note, words.planGone);
  const { index } = found;
  // The adjusted slots are worked out from the plan as it was when the page opened. So the stored plan must still be
  // that one, or one that was sent from this page.
  const isSame = (plan: AnyPlan) => (found.plan.wType === 'v') === (plan.wType === 'v') && areAlike(found.plan, plan);
  const isKnown = isSame(stored) || sentAs.some(isSame);
  if (refused(refuseIf(!isKnown, Lan.note, words.planChanged))) return;
  // The command always changes the seven-day plan that is in force, so no other one can be adjusted.
  if (refused(refuseIf(mode === 'T' && index !== at.device.timerIndex, Lan.note, words.otherPlanActive))) return;

  const offsets = { adjDur: adjTy ? 0 : offset, adjPer: adjTy ? offset : 0 };
  const lists = Object.fromEntries(listKeys[mode].map((key) => [key, slotsIn(adjustedPlan.value, key)]));
  const plan: AnyPlan = { ...found.plan, ...lists, ...offsets };
  if (refusesAdjusted(at, mode, plan, index) || refused(ownerNotFollowed)) return;
  const delayModeIndex = mode === 'D' ? firstToCome(at, slotsIn(plan, 'slot') as CalendarSlot[]) : 0;
  if (refused(refuseIf(delayModeIndex < 0, Lan.note, Lan.elapsed)) || !isAgreed(questionFor(at, mode, index))) return;
  sentAs.push(plan);
  noteSentPlan(handle, plan, send(at, mode, plan, { planIndex: place(index), delayModeIndex, adjTy, ...offsets }));
}

/** Asks whether to activate a plan that is paused or off, as the command does that, too. */
function questionFor(at: DeviceAt, mode: PlanMode, index: number): string {
  if (standingOf(at.device, mode, index).active) return '';
  const ofMaster = questionOfMaster(at);
  return ofMaster ? `${words.adjustActivates}\n\n${ofMaster}` : sentence(words.adjustActivates, Lan.activateIt);
}

/** Tells the user why the plan can't be in force with these durations, and answers true. */
function refusesAdjusted(at: DeviceAt, mode: PlanMode, plan: AnyPlan, index: number): boolean {
  const lists = planLists(mode, plan);
  if (refusesUnsound(at, lists)) return true;
  if (mode === 'I') return refusesAdjustedInterval(at, plan, index);
  return (
    refusesInWeather(at, lists) ||
    refusesTooShortForMaster(at, lists) ||
    refusesFault(gatewayFullByActivating(at, [lists]))
  );
}

function firstToCome({ gateway }: DeviceAt, slots: CalendarSlot[]): number {
  const time = gatewayTime(gateway);
  if (time !== undefined) setElapsed(slots, time);
  return slots.findIndex(({ e }) => !e);
}

interface Order {
  planIndex: Place;
  delayModeIndex: number;
  adjTy: boolean;
  adjDur: number;
  adjPer: number;
}

function send(at: DeviceAt, mode: PlanMode, plan: AnyPlan, { planIndex, delayModeIndex, ...offsets }: Order): Sent {
  const order = { ...keyOf(at), gMacaddr: at.gateway.macaddr, ...offsets, ...userFields() };
  const slot = slotsIn(plan, 'slot');
  const options = waitOptions(at, { periods: 2 });
  switch (mode) {
    case 'T':
      return sendSocketCmd('adjustSevenDayDuration', { ...order, slot: plan as SevenDayPlanRecord }, options);
    case 'Y':
      return sendSocketCmd('adjustMonthDuration', { ...order, slot: plan as MonthPlanRecord }, options);
    case 'O':
      return sendSocketCmd('adjustOddEvenDuration', { ...order, slot }, options);
    case 'I':
      return sendSocketCmd('adjustIntervalDuration', { ...order, slot, planIndex }, options);
    case 'D': {
      const calendar = { ...order, slot: slot as CalendarSlot[], delayModeIndex };
      return sendSocketCmd('adjustCalendarDuration', calendar, options);
    }
  }
}

type AdjustCommand =
  | 'adjustSevenDayDuration'
  | 'adjustCalendarDuration'
  | 'adjustOddEvenDuration'
  | 'adjustIntervalDuration'
  | 'adjustMonthDuration';
type AdjustReply = ServerEvents[`${AdjustCommand}-res`];

/** A plan was adjusted, by this phone or another one. The page stays open until the device has taken the plan. */
export const onAdjustDurationRes =
  (mode: PlanMode) =>
  (reply: AdjustReply, sent?: Sent<AdjustCommand>): void => {
    if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
    const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
    if (device) changeByPosition(sent, () => keepAdjusted(device, mode, reply));
    if (sent) rememberStored(sent);
  };

/**
 * Notes the plan as the server has stored it, perhaps with other rounding. If the plan isn't activated, the page stays
 * open and must recognise it.
 */
function rememberStored(sent: Sent): void {
  const open = adjuster.value;
  if (!open || open.handle !== handleSentWith(sent)) return;
  const stored = findPlan(open.handle)?.plan;
  if (stored) open.sentAs.push(plainCopy(stored));
}

/** The slots contain one offset. The one of the other type has no meaning any more, and becomes 0. */
function keepAdjusted(device: EndDeviceRecord, mode: PlanMode, reply: AdjustReply): void {
  const { slot, adjTy, adjDur = 0, adjPer = 0 } = reply;
  const offsets = adjTy ? { adjDur: 0, adjPer } : { adjDur, adjPer: 0 };
  const position = mode === 'T' ? device.timerIndex : 'planIndex' in reply ? reply.planIndex : 0;
  const plan = planAt(device, mode, position);
  if (!plan) return;
  device.adjTy = !!adjTy;
  if (mode !== 'D') return void change(plan, { ...(Array.isArray(slot) ? { slot } : slot), ...offsets });
  change(device, { delayMode: slot as CalendarSlot[], dAdjDur: offsets.adjDur, dAdjPer: offsets.adjPer });
}
