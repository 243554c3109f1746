import { computed, watch } from 'vue';
import { shown, shownGateway } from '@/app/garden/shown';
import { gatewayTime } from '@/services/gateway-clock';
import { MINUTE, startOfDay, type WallTime } from '@/services/wall-time';
import { nextWaterCycleCheck } from './interval-dates';

/** The shown gateway's wall clock to the minute: what only changes with it is not worked out every second. */
export const gatewayMinute = computed<WallTime | undefined>(() => {
  const time = gatewayTime(shownGateway.value);
  return time === undefined ? undefined : ((time - (time % MINUTE)) as WallTime);
});

/** A new day begins at the gateway's own midnight; the first one when its clock becomes known. */
export function watchGatewayDay(): void {
  const day = computed(() => gatewayMinute.value && startOfDay(gatewayMinute.value));
  watch([day, () => shown.gateway], ([, gateway], [, before]) => {
    if (gateway === before) nextWaterCycleCheck(gateway);
  });
}
