import { checkEco2 } from '@/app/capabilities';
import type { PickedDate } from '@/app/date-picker';
import { openPopUp } from '@/app/pop-ups';
import type { IntervalPlanRecord, WateringSlot } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { calcTotalActivatedSlotCntSec } from './gateway-total';
import { undated } from './interval-start';
import { holdsSeveralPlans, mostPulses, mostSlots } from './limits';
import type { DeviceAt } from './place';
import { planColumns, planRows } from './plan-view';
import { refuse, refuseTemperature } from './refuse';
import type { Fault } from './rules/fault';
import { slotsHeld } from './rules/gateway-slots';
import { checkIntervalPlanOverlap, waterTogether } from './rules/interval-overlap';
import { slotCount } from './rules/plan-check';
import { activeBeside, planLists, type AnyPlan, type PlanLists } from './rules/slot-lists';
import { scaled } from './rules/temperature';

// A device may keep to several interval plans. Whatever stands in the way of one more is told to the user.

/** Whether a plan can't be saved because of the others that its device keeps to. */
export function refusesSave(at: DeviceAt, saved: AnyPlan, index?: number): boolean {
  const { gateway, device } = at;
  const others = holdsSeveralPlans(gateway) ? activeBeside(device, index) : [];
  // Its start date may still change: it is held against those only that it meets whenever it starts.
  const plan = undated(saved);
  if (meetsAnother(plan, others, () => (plan.wType === 'v' ? Lan.planOverlap1 : Lan.planOverlap))) return true;
  if (device.currentMode !== 'I' && device.pausedMode !== 'I') return false;
  const lists = listsOf([plan, ...others]);
  const isActive = index !== undefined && device.intervalMode[index].act;
  return (
    refuse(roomInDevice(at, lists)) ||
    refuse(calcTotalActivatedSlotCntSec(at, 'I', lists)) ||
    (isActive && heatOf(at) > 0 && collideInHeat(at, [plan, ...others], heatOf(at)))
  );
}

/** Whether device or gateway can't hold a plan beside the others in force. */
export function hasNoRoom(at: DeviceAt, index: number): boolean {
  const lists = listsOf([at.device.intervalMode[index], ...activeBeside(at.device, index)]);
  const heat = heatOf(at);
  const fault = roomForPulses(at, lists, 1 + heat);
  return (heat ? refuseTemperature(fault) : refuse(fault)) || refuse(calcTotalActivatedSlotCntSec(at, 'I', lists));
}

/** Whether a plan would water at the same time as another one if it started on this day. */
export function collidesFrom(at: DeviceAt, index: number, start: PickedDate, advice = Lan.planOverlap2): boolean {
  const plan = { ...at.device.intervalMode[index], ...start };
  const text = (heatOf(at) ? Lan.TCW : '') + advice;
  return meetsAnother(plan, activeBeside(at.device, index), () => text, 1 + heatOf(at));
}

/** Whether interval plans no longer go together on hot days, when each watering is longer by a share. */
export function collideInHeat(at: DeviceAt, plans: IntervalPlanRecord[], share: number): boolean {
  const textFor = (...pair: IntervalPlanRecord[]) =>
    Lan.TCW + (pair.some(({ wType }) => wType === 'v') ? Lan.planOverlap5 : Lan.planOverlap4);
  return (
    refuseTemperature(roomForPulses(at, listsOf(plans), 1 + share)) ||
    plans.some((plan, index) => meetsAnother(plan, plans.slice(index + 1), (other) => textFor(plan, other), 1 + share))
  );
}

/** Whether a plan meets one of the others on a common day; shows the slots that do. */
function meetsAnother(
  plan: IntervalPlanRecord,
  others: IntervalPlanRecord[],
  textFor: (other: IntervalPlanRecord) => string,
  factor = 1,
): boolean {
  return others.some((other) => {
    const hit = waterTogether(plan, other) && checkIntervalPlanOverlap(plan, other, factor);
    if (hit) showIntervalPlanOverlap(plan.slot[hit[0]], other.slot[hit[1]], textFor(other));
    return !!hit;
  });
}

function showIntervalPlanOverlap(slot: WateringSlot, otherSlot: WateringSlot, text: string): void {
  const table = (title: string, one: WateringSlot) => ({
    title,
    columns: planColumns('I', one.volExp !== undefined),
    rows: planRows('I', { slot: [one] } as object),
  });
  const slots = [table(Lan.intervalPlanErr1, slot), table(Lan.intervalPlanErr2, otherSlot)];
  openPopUp('overlapped-interval-slots', { text, slots });
}

const listsOf = (plans: IntervalPlanRecord[]): PlanLists[] => plans.map((plan) => planLists('I', plan));

const heatOf = ({ device: { tch, tchp = 0 } }: DeviceAt): number => (tch ? Math.max(0, tchp) : 0);

/** The slots that a device keeps for all its plans. */
function roomInDevice({ gateway, device }: DeviceAt, plans: PlanLists[]): Fault | undefined {
  const makesPulses = checkEco2(gateway.gVer, device);
  const count = plans.reduce((sum, plan) => sum + slotsHeld('I', plan, makesPulses), 0);
  const most = mostSlots(device, 'I');
  return count > most ? ['tooManySlots', most] : undefined;
}

/** The same for all pulses of its plans, each longer by the factor. */
function roomForPulses({ gateway, device }: DeviceAt, plans: PlanLists[], factor: number): Fault | undefined {
  const count = plans.reduce((sum, plan) => sum + slotCount(scaled(plan, factor)), 0);
  const most = plans.some(({ pulses }) => pulses) ? mostPulses(gateway, device, 'I') : mostSlots(device, 'I');
  return count > most ? ['tooManySlots', most] : undefined;
}
