import { makesOwnPulses } from '@/app/garden/capabilities';
import { isInstantOn } from '@/devices/list/work-mode';
import type { EndDeviceRecord, GatewayRecord, MonthKey } from '@/protocol/records';
import { splitDuration, toSeconds } from './durations';
import type { Fault } from './fault';
import { slotOrPulseCount } from './plan-check';
import { pulseCount } from './pulses';
import { chosenPlanLists, planPulses, type PlanLists } from './slot-lists';

/** A gateway must hold fewer slots than its limit. */
export const totalFault = (total: number, limit: number): Fault | undefined =>
  total >= limit ? ['gatewayFull', limit] : undefined;

/**
 * The slots that a gateway holds for its devices, or for all but one. Of month plans only the slots of `month` count.
 */
export function slotsAtGateway(gateway: GatewayRecord, except?: string, month?: MonthKey): number {
  return (gateway.pendravel ?? [])
    .filter(({ macaddr }) => macaddr !== except)
    .reduce((total, device) => total + slotsInForce(device, makesOwnPulses(gateway.gVer, device), month), 0);
}

/**
 * One slot for each instant watering that is on, on devices that make their pulses themselves. `slotsAtGateway` leaves
 * these slots out.
 */
export const instantSlots = (gateway: GatewayRecord, except: string): number =>
  (gateway.pendravel ?? []).filter(
    (device) => device.macaddr !== except && isInstantOn(device) && makesOwnPulses(gateway.gVer, device),
  ).length;

/**
 * The slots that a plan takes up in its gateway: one for each pulse, unless the device makes the pulses itself. A
 * gateway holds only one month of a month plan.
 */
export const slotsHeld = (plan: PlanLists, makesPulses: boolean, month?: MonthKey): number =>
  slotOrPulseCount({
    lists: plan.mode === 'Y' ? plan.lists.filter(({ key }) => key === month) : plan.lists,
    pulses: makesPulses ? undefined : plan.pulses,
  });

function slotsInForce(device: EndDeviceRecord, makesPulses: boolean, month?: MonthKey): number {
  const mode = device.currentMode;
  if (mode === 'M') return makesPulses ? 0 : instantPulses(device);
  return chosenPlanLists(device, mode).reduce((count, plan) => count + slotsHeld(plan, makesPulses, month), 0);
}

/** An instant watering takes up slots only for its pulses, and while it is on. */
function instantPulses({ manualMode }: EndDeviceRecord): number {
  const [instant] = manualMode ?? [];
  const pulses = instant?.action ? planPulses(instant) : undefined;
  return pulses ? pulseCount(toSeconds(splitDuration(instant.duration)), pulses) : 0;
}
