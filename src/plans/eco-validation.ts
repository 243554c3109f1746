import { checkEco2 } from '@/app/capabilities';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { rememberEco, type EcoSettings } from './eco-settings';
import { roomFor } from './gateway-total';
import { shortestPause } from './limits';
import { refuse } from './refuse';
import { toSeconds } from './rules/durations';
import { ecoCheck, pulseCheck, pulseCount } from './rules/pulses';

/**
 * Whether a device can't water so many seconds in these pulses, or its gateway has no room for them; the user then knows
 * why. Times that are accepted are offered for the next plan.
 */
export function ecoValidation(
  gateway: GatewayRecord,
  device: EndDeviceRecord,
  length: number,
  eco: EcoSettings,
  mostPulses: number,
): boolean {
  const pulses = { on: toSeconds(eco.on), off: toSeconds(eco.off) };
  const isRefused = refuse(
    ecoCheck(eco, shortestPause(gateway, device)) ??
      pulseCheck(length, pulses, mostPulses) ??
      roomFor({ gateway, device }, checkEco2(gateway.gVer, device) ? 1 : pulseCount(length, pulses)),
  );
  if (!isRefused) rememberEco(eco);
  return isRefused;
}
