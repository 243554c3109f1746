import { checkEco2 } from '@/app/capabilities';
import type { EndDeviceRecord, GatewayRecord, MonthKey } from '@/protocol/records';
import { splitDuration, toSeconds } from './durations';
import type { Fault } from './fault';
import { pulseCount } from './pulses';
import { plansInForce, pulsesOf, type PlanLists } from './slot-lists';

/** A gateway must not hold more than so many slots; its limit itself is too much. */
export const totalCheck = (total: number, limit: number): Fault | undefined =>
  total >= limit ? ['gatewayFull', limit] : undefined;

/** The slots that a gateway holds for all its devices but one, in the month that it has. */
export function calcTotalActivatedSlotCnt2Sec(gateway: GatewayRecord, except: string, month?: MonthKey): number {
  return (gateway.pendravel ?? [])
    .filter(({ macaddr }) => macaddr !== except)
    .reduce((total, device) => total + slotsInForce(device, checkEco2(gateway.gVer, device), month), 0);
}

/** The slots that a plan takes up in its gateway: one for each pulse, unless the device makes the pulses itself. */
export function slotCount({ lists, pulses }: PlanLists, makesPulses: boolean): number {
  const slots = lists.flatMap((list) => list.slots);
  if (!pulses || makesPulses) return slots.length;
  return slots.reduce((count, { length }) => count + pulseCount(length, pulses), 0);
}

function slotsInForce(device: EndDeviceRecord, makesPulses: boolean, month?: MonthKey): number {
  const mode = device.currentMode;
  if (mode === 'M') return makesPulses ? 0 : instantPulses(device);
  const plans = plansInForce(device, mode).map((plan) => (mode === 'Y' ? only(plan, month) : plan));
  return plans.reduce((count, plan) => count + slotCount(plan, makesPulses), 0);
}

/** An instant watering takes up slots only for its pulses, and while it is on. */
function instantPulses({ manualMode }: EndDeviceRecord): number {
  const [instant] = manualMode ?? [];
  const pulses = instant?.action ? pulsesOf(instant) : undefined;
  return pulses ? pulseCount(toSeconds(splitDuration(instant.duration)), pulses) : 0;
}

/** A gateway holds one month of a month plan. */
const only = (plan: PlanLists, month?: MonthKey): PlanLists => ({
  ...plan,
  lists: plan.lists.filter(({ key }) => key === month),
});
