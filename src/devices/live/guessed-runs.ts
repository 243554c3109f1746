import { computed, ref, watch } from 'vue';
import { mainState } from '@/app/screen/main-state';
import { online } from '@/phone/network';
import { tsdS } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { treeStamps } from '@/services/account';
import { now } from '@/services/heartbeat';
import { linked } from '@/services/socket';
import { runStamps, runStart } from './live-run';

/** After so many ms a device has received an order, and the phone has received the device's next report. */
export const HEARD_MS = (tsdS + 5) * 1000;

/** A broken link is usually back sooner than this, in ms. */
const BACK_SOON = 5000;

/** When an order last ended what a device watered, by the ID of the device. */
const callingOff = mainState(() => ({ orders: new Map<string, number>() }));

/**
 * Notes that a device was ordered to end its watering. The valve stays open until the device wakes and gets the order.
 */
export const noteRunCalledOff = ({ macaddr }: EndDeviceRecord): void => void callingOff.orders.set(macaddr, Date.now());

/** Whether a card only guesses how far a run is: its end has been ordered, or no reports reach the phone. */
export const isGuessed = (device: EndDeviceRecord): boolean => isCutOff.value || isCalledOff(device);

/**
 * Whether the present run was ordered to end. A run that began after the order doesn't count, nor one that the device
 * still reports when it must have received the order.
 */
function isCalledOff(device: EndDeviceRecord): boolean {
  const order = callingOff.orders.get(device.macaddr);
  const reported = runStamps.get(device.macaddr)?.reported;
  return !!order && !!reported && runStart(device)! <= order && reported < order + HEARD_MS;
}

const linkLost = ref(0);
watch(
  () => linked.value,
  (isUp) => !isUp && (linkLost.value = Date.now()),
  { flush: 'sync' },
);

/** Whether no reports reach the phone. Only the server sends them, even for a gateway on the home network. */
export const isCutOff = computed(
  () => !online.value || (!linked.value && now.value - Math.max(linkLost.value, treeStamps.receivedAt) > BACK_SOON),
);
