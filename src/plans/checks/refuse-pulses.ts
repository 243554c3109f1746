import { makesOwnPulses } from '@/app/garden/capabilities';
import type { DeviceAt } from '@/app/garden/find-device';
import { rememberEco, type EcoSettings } from '@/plans/editor/eco-settings';
import { editing } from '@/plans/editor/editing';
import type { Fault } from '@/plans/rules/fault';
import { pulseCount, pulseFault, pulseTimesFault, toPulses } from '@/plans/rules/pulses';
import type { PlanMode } from '@/protocol/device-types';
import { gatewayFullBy } from './gateway-total';
import { mostPulses, shortestPause, takesSeconds } from './limits';
import { refusesFault } from './refuse-fault';

/**
 * Tells the user why a device can't water so many seconds in these pulses, or why its gateway has no room for them, and
 * answers true. Only a plan's slot has a `start`. Accepted times are offered for the next plan.
 */
export function refusesPulses(
  at: DeviceAt,
  mode: PlanMode | 'M',
  eco: EcoSettings,
  length: number,
  start = 0,
): boolean {
  const { gateway, device } = at;
  const pulses = toPulses(eco);
  // The pulses of a seven-day plan are counted for the whole week.
  const most = mode === 'T' ? Infinity : mostPulses(gateway, device, mode);
  const isRefused = refusesFault(
    pulseTimesFault(eco, shortestPause(gateway, device)) ??
      pulseFault(length, pulses, most, start) ??
      gatewayFullByPulses(at, mode, pulseCount(length, pulses)),
    { eco },
  );
  if (!isRefused) rememberEco(eco);
  return isRefused;
}

/**
 * The pulses of an instant watering take the place of the device's plan; those of a new slot come on top of it. Slots
 * of a device that takes seconds are not checked here.
 */
function gatewayFullByPulses({ gateway, device }: DeviceAt, mode: PlanMode | 'M', count: number): Fault | undefined {
  if (mode === 'M') return gatewayFullBy(gateway, makesOwnPulses(gateway.gVer, device) ? 1 : count, device);
  return takesSeconds(device) || !editing.testsRoom ? undefined : gatewayFullBy(gateway, count);
}
