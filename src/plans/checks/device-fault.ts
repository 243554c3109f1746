import { abilities, canMakePulses, wateringTypeOf } from '@/app/garden/capabilities';
import type { DeviceAt } from '@/app/garden/find-device';
import { roundToHundredths } from '@/app/values/rounding';
import type { Fault } from '@/plans/rules/fault';
import { countFault, toCome, wholeMinutesFault } from '@/plans/rules/plan-check';
import { chosenPlanLists, type PlanLists } from '@/plans/rules/slot-lists';
import { scaled } from '@/plans/rules/temperature';
import { ecoMax } from '@/protocol/limits';
import { gatewayFullByActivating } from './gateway-total';
import { mostSlots, shortestPause, watersToTheSecond } from './limits';
import { masterFault } from './valve-opening';

// A stored plan may have become wrong for its device: it was copied from a device that can do more, the flow meter is
// gone, or a master valve has been set up. Whatever puts a plan into force asks here, also the end of a pause.

/** What the device can't do, although the editor of another device allows it. */
export function deviceFault({ gateway, device }: DeviceAt, plan: PlanLists): Fault | undefined {
  const { wType, pulses, mode } = plan;
  if (wType === 'v' && device.fms !== 'on') return ['flowMeterMissing'];
  if (wType === 'v' && abilities.volumes && wateringTypeOf(device, gateway.gVer) !== 'v') return ['volumesUnknown'];
  // The gateway's sleep mode limits only what is typed: when that mode changes, stored plans go on as they are.
  const least = shortestPause({ tsd: 'P' }, device);
  const most = pulses && canMakePulses(gateway.gVer, device) ? ecoMax : mostSlots(device, mode);
  return (
    (watersToTheSecond(device) ? undefined : wholeMinutesFault(plan)) ??
    (pulses && pulses.off < least ? ['pauseTooShort', least] : undefined) ??
    countFault(toCome(plan), most)
  );
}

/**
 * Finds a watering that is over before its master valve has opened, or would be on a cold day, when it is shorter by
 * `share`.
 */
export function masterFaultInCold(at: DeviceAt, plan: PlanLists, share = coldOf(at)): Fault | undefined {
  const fault = masterFault(at, plan);
  if (fault) return fault;
  const [, shortest] = masterFault(at, scaled(plan, 1 - share)) ?? [];
  return shortest === undefined
    ? undefined
    : ['tooShortForMasterInCold', Math.ceil(roundToHundredths(shortest / (1 - share)))];
}

/** What keeps the paused plans of a device from being in force again. */
export function resumingFault(at: DeviceAt): Fault | undefined {
  const plans = chosenPlanLists(at.device, at.device.pausedMode);
  return gatewayFullByActivating(at, plans) ?? plans.map((plan) => wateringFault(at, plan)).find(Boolean);
}

/** What keeps a device from watering by one of its plans as the plan says. */
export const wateringFault = (at: DeviceAt, plan: PlanLists): Fault | undefined =>
  deviceFault(at, plan) ?? masterFaultInCold(at, plan);

/** The share by which a device waters shorter on cold days. */
export const coldOf = ({ device: { tcl, tclp = 0 } }: DeviceAt): number => (tcl ? Math.max(0, tclp) : 0);
