import { computed } from 'vue';
import { shownGateway } from '@/app/shown';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';

const inInches = (): boolean => (shownGateway.value?.rUnit ?? 'mm') !== 'mm';

/** The unit in which the shown gateway counts rain. */
export const rainUnit = computed(() => (inInches() ? Lan.inch_ : Lan.mm_));

/** From how much past and forecast rain on a device of the shown gateway skips a watering. */
export function rainThresholds({ rainP, rainF }: EndDeviceRecord): { past: number; future: number } {
  const { rainPTh, rainFTh, rainPThI, rainFThI } = systemParameters.value;
  return { past: rainP ?? (inInches() ? rainPThI : rainPTh), future: rainF ?? (inInches() ? rainFThI : rainFTh) };
}
