import { computed } from 'vue';
import { abilities } from '@/app/garden/capabilities';
import { shownGateway } from '@/app/garden/shown';
import { rainUnitOf, rainUnitText } from '@/app/values/rain';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';

/** The unit in which the shown gateway counts rain, in the user's language. */
export const rainUnit = computed(() => rainUnitText(shownGateway.value));

/** The amounts of past and of forecast rain from which a device skips a watering, in the unit of its gateway. */
export function rainThresholds(
  { rainP, rainF }: EndDeviceRecord,
  gateway = shownGateway.value,
): { past: number; future: number } {
  const { rainPTh, rainFTh, rainPThI, rainFThI } = systemParameters.value;
  const [past, future] = rainUnitOf(gateway) === 'inch' ? [rainPThI, rainFThI] : [rainPTh, rainFTh];
  return { past: rainP ?? past, future: rainF ?? future };
}

/**
 * Over how many days a gateway counts past and forecast rain: days, though the names say "hour". Without `rFhour`,
 * neither was ever set.
 */
export const rainWindowsOf = ({ rPhour, rFhour }: GatewayRecord): { rPhour: number; rFhour: number } => ({
  rPhour: (rFhour && rPhour) || abilities.rainWindow,
  rFhour: rFhour || abilities.rainWindow,
});
