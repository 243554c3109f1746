import { computed, watch } from 'vue';
import { shown, shownGateway } from '@/app/garden/shown';
import { isAwaited } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { treeStamps } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { linked } from '@/services/socket';
import { MINUTE, plus, startOfDay, type WallTime } from '@/services/wall-time';
import { warnOfWrongDates } from './interval-dates';

/** The shown gateway's wall clock to the minute: what only changes with it is not worked out every second. */
export const gatewayMinute = computed<WallTime | undefined>(() => {
  const time = gatewayTime(shownGateway.value);
  return time === undefined ? undefined : ((time - (time % MINUTE)) as WallTime);
});

/**
 * Warns of interval plans whose next watering has no date: at the gateway's midnight, and when its clock becomes known.
 */
export function watchGatewayDay(): void {
  const day = computed(() => gatewayMinute.value && startOfDay(gatewayMinute.value));
  watch([day, () => shown.gateway], ([, gateway], [, before]) => {
    if (gateway === before) warnOfWrongDates(gateway);
  });
}

/** In ms after midnight. If summer time begins or ends in a night, it has done so by half past three. */
const HALF_PAST_THREE = 210 * MINUTE;

/** Each phone asks in another second of that minute, so that the server is not asked by all at once. */
const lateness = Math.random() * MINUTE;

/**
 * Only a device list tells that summer time has begun or ended: each night brings one, if need be when the phone wakes.
 */
export function renewTreeAtNight(): void {
  let last = '';
  const isOld = () => nightAt(treeStamps.receivedAt) < nightAt(now.value);
  watch(
    () => linked.value && isOld() && `${shown.gateway} ${nightAt(now.value)}`,
    (night) => {
      // When summer time ends, the new list sets this clock back an hour, and half past three comes again. One list is
      // enough.
      if (!night || night === last) return;
      last = night;
      if (!isAwaited('getAllDevices')) fetchTree();
    },
  );
}

/** The day of the last half past three before this moment, by the shown gateway's clock. */
function nightAt(moment: number): number {
  const time = gatewayTime(shownGateway.value, moment);
  return time === undefined ? 0 : startOfDay(plus(time, -HALF_PAST_THREE - lateness));
}
