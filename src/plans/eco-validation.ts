import { checkEco2 } from '@/app/capabilities';
import type { EndDeviceRecord, GatewayRecord, MonthKey } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { partsOf } from '@/services/wall-time';
import { rememberEco, type EcoSettings } from './eco-settings';
import { gatewayLimit, shortestPause } from './limits';
import { refuse } from './refuse';
import { toSeconds } from './rules/durations';
import { calcTotalActivatedSlotCnt2Sec, totalCheck } from './rules/gateway-slots';
import { ecoCheck, pulseCheck, pulseCount } from './rules/pulses';
import { months } from './rules/slot-lists';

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
      totalCheck(
        slotsOfOthers(gateway, device) + (checkEco2(gateway.gVer, device) ? 1 : pulseCount(length, pulses)),
        gatewayLimit(gateway),
      ),
  );
  if (!isRefused) rememberEco(eco);
  return isRefused;
}

const slotsOfOthers = (gateway: GatewayRecord, { macaddr }: EndDeviceRecord): number =>
  calcTotalActivatedSlotCnt2Sec(gateway, macaddr, monthAt(gateway));

function monthAt(gateway: GatewayRecord): MonthKey | undefined {
  const time = gatewayTime(gateway);
  return time === undefined ? undefined : months[partsOf(time).X - 1];
}
