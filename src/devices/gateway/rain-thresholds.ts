import { computed } from 'vue';
import { abilities } from '@/app/garden/capabilities';
import { shownGateway } from '@/app/garden/shown';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';

const inInches = (gateway = shownGateway.value): boolean => (gateway?.rUnit ?? 'mm') !== 'mm';

/** The unit in which the shown gateway counts rain. */
export const rainUnit = computed(() => (inInches() ? Lan.inch_ : Lan.mm_));

/** From how much past and forecast rain on a device skips a watering, in the unit of its gateway. */
export function rainThresholds(
  { rainP, rainF }: EndDeviceRecord,
  gateway?: GatewayRecord,
): { past: number; future: number } {
  const { rainPTh, rainFTh, rainPThI, rainFThI } = systemParameters.value;
  const [past, future] = inInches(gateway) ? [rainPThI, rainFThI] : [rainPTh, rainFTh];
  return { past: rainP ?? past, future: rainF ?? future };
}

/** Over how many days a gateway counts past and forecast rain. Without the second, it has neither set. */
export const rainWindowsOf = ({ rPhour, rFhour }: GatewayRecord): { rPhour: number; rFhour: number } => ({
  rPhour: (rFhour && rPhour) || abilities.rainWindow,
  rFhour: rFhour || abilities.rainWindow,
});
