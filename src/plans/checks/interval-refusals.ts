import { makesOwnPulses } from '@/app/garden/capabilities';
import type { DeviceAt } from '@/app/garden/find-device';
import { isFollowed, markedPlans } from '@/app/garden/interval-plans';
import type { PickedDate } from '@/app/input/date-picker';
import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { startDateOrToday, undated } from '@/plans/editor/interval-start';
import type { Fault } from '@/plans/rules/fault';
import { slotsHeld } from '@/plans/rules/gateway-slots';
import { haveCommonDay, meetingSlots } from '@/plans/rules/interval-overlap';
import { limitFault, slotOrPulseCount } from '@/plans/rules/plan-check';
import { planLists, type AnyPlan, type PlanLists } from '@/plans/rules/slot-lists';
import { scaled } from '@/plans/rules/temperature';
import { planColumns, planRows, type PlanViewRow } from '@/plans/stored/plan-view';
import type { IntervalPlanRecord, WateringSlot } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { deviceFault } from './device-fault';
import { gatewayFullByActivating, gatewayFullBySaving } from './gateway-total';
import { holdsSeveralPlans, mostPulses, mostSlots } from './limits';
import { faultTexts, refusesFault } from './refuse-fault';
import { heatOf, refusesInCold, refusesInHeat, refusesInWeather, refusesTooShortForMaster } from './soundness';

// A device may keep to several interval plans. These checks tell the user what stands in the way of one more.

/** Whether a plan can't be saved because of the others that its device keeps to. */
export function refusesIntervalSave(at: DeviceAt, saved: AnyPlan, index?: number): boolean {
  const { gateway, device } = at;
  const others = holdsSeveralPlans(gateway) ? markedPlans(device, index) : [];
  // The start date may still change, so the plan is compared without one: only plans count that it would overlap
  // whatever its start date is.
  const plan = undated(saved);
  if (refusesOverlap(plan, others, () => (plan.wType === 'v' ? Lan.planOverlap1 : Lan.planOverlap))) return true;
  if (device.currentMode !== 'I' && device.pausedMode !== 'I') return false;
  const all = listsOf([plan, ...others]);
  if (refusesFault(deviceFullBy(at, all) ?? gatewayFullBySaving(at, all))) return true;
  if (index === undefined || !isFollowed(device, index)) return false;
  const [ownLists, heat] = [all[0], heatOf(at)];
  const refusesBesideOthers = () =>
    refusesTooManySlots(at, all, Lan.errorTitle) || refusesOverlapInHeat(plan, others, heat);
  return (
    refusesTooShortForMaster(at, ownLists) ||
    refusesInHeat(at, ownLists) ||
    (heat > 0 && others.length > 0 && refusesBesideOthers()) ||
    refusesInCold(at, ownLists)
  );
}

/** Whether a stored plan can't be activated from this day on: 'overlap' if another plan is the reason. */
export function refusesIntervalStart(at: DeviceAt, index: number, start: PickedDate): boolean | 'overlap' {
  const [plan, others] = [{ ...at.device.intervalMode[index], ...start }, markedPlans(at.device, index)];
  const all = listsOf([plan, ...others]);
  const [ownLists] = all;
  if (refusesTooManySlots(at, all, Lan.note) || refusesFault(gatewayFullByActivating(at, all))) return true;
  if (refusesInWeather(at, ownLists)) return true;
  if (refusesOverlapAtWorst(at, plan, others, Lan.planOverlap2)) return 'overlap';
  return refusesFault(deviceFault(at, ownLists)) || refusesTooShortForMaster(at, ownLists);
}

/** Whether a plan can't stay in force with adjusted durations. */
export function refusesAdjustedInterval(at: DeviceAt, adjusted: AnyPlan, index: number): boolean {
  const plan = { ...adjusted, ...startDateOrToday(at, adjusted) } as IntervalPlanRecord;
  const others = markedPlans(at.device, index);
  const all = listsOf([plan, ...others]);
  return (
    refusesTooManySlots(at, all, Lan.errorTitle) ||
    refusesInWeather(at, all[0]) ||
    refusesOverlapAtWorst(at, plan, others, Lan.planOverlap) ||
    refusesTooShortForMaster(at, all[0]) ||
    refusesFault(gatewayFullByActivating(at, all))
  );
}

/** Whether interval plans no longer go together on hot days, when each watering is longer by a share. */
export const refusesTogetherInHeat = (at: DeviceAt, plans: IntervalPlanRecord[], share: number): boolean =>
  refusesTooManySlots(at, listsOf(plans), Lan.invalidDurEco, share) ||
  plans.some((plan, index) => refusesOverlapInHeat(plan, plans.slice(index + 1), share));

function refusesOverlapInHeat(plan: IntervalPlanRecord, others: IntervalPlanRecord[], share: number): boolean {
  const textFor = ({ wType }: IntervalPlanRecord) =>
    Lan.TCW + (wType === 'v' || plan.wType === 'v' ? Lan.planOverlap5 : Lan.planOverlap4);
  return refusesOverlap(plan, others, textFor, 1 + share);
}

/** Whether a plan would water at the same time as another one, on the device's hottest days. */
function refusesOverlapAtWorst(
  at: DeviceAt,
  plan: IntervalPlanRecord,
  others: IntervalPlanRecord[],
  advice: string,
): boolean {
  const heat = heatOf(at);
  return refusesOverlap(plan, others, () => (heat ? Lan.TCW : '') + advice, 1 + heat);
}

/** Whether a plan meets one of the others on a common day; shows the slots that do. */
function refusesOverlap(
  plan: IntervalPlanRecord,
  others: IntervalPlanRecord[],
  textFor: (other: IntervalPlanRecord) => string,
  factor = 1,
): boolean {
  return others.some((other) => {
    const hit = haveCommonDay(plan, other) && meetingSlots(plan, other, factor);
    if (hit) openOverlappedPlans(plan.slot[hit[0]], other.slot[hit[1]], textFor(other));
    return !!hit;
  });
}

export interface OverlappedPlansProps {
  text: string;
  slots: { title: string; columns: string[]; rows: PlanViewRow[] }[];
  close: () => void;
}

function openOverlappedPlans(slot: WateringSlot, otherSlot: WateringSlot, text: string): void {
  const table = (title: string, one: WateringSlot) => ({
    title,
    columns: planColumns('I', one.volExp !== undefined),
    rows: planRows('I', { slot: [one] } as object),
  });
  const slots = [table(Lan.intervalPlanErr1, slot), table(Lan.intervalPlanErr2, otherSlot)];
  openPopUp('overlapped-plans', { text, slots });
}

const listsOf = (plans: IntervalPlanRecord[]): PlanLists[] => plans.map((plan) => planLists('I', plan));

/** The fault if a device has no room for the slots of all its plans. */
function deviceFullBy({ gateway, device }: DeviceAt, plans: PlanLists[]): Fault | undefined {
  const makesPulses = makesOwnPulses(gateway.gVer, device);
  const count = plans.reduce((sum, plan) => sum + slotsHeld(plan, makesPulses), 0);
  return limitFault(count, mostSlots(device, 'I'));
}

/** Whether the plans of a device have too many pulses, or slots, when each watering is longer by the share. */
function refusesTooManySlots(at: DeviceAt, plans: PlanLists[], title: string, share = heatOf(at)): boolean {
  const { gateway, device } = at;
  const count = plans.reduce((sum, plan) => sum + slotOrPulseCount(scaled(plan, 1 + share)), 0);
  const most = plans.some(({ pulses }) => pulses) ? mostPulses(gateway, device, 'I') : mostSlots(device, 'I');
  const fault = limitFault(count, most);
  if (fault) errorPopUp(title, (share ? Lan.TCW : '') + faultTexts(fault)[1]);
  return !!fault;
}
