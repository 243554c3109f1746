import { computed } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { mainState } from '@/app/screen/main-state';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { MINUTE, type WallTime } from '@/services/wall-time';
import { startOf } from './instant-runs';
import { linkStatus } from './link-status';
import { isWatering, runKind } from './live-run';

// A device that watered when it was turned off goes back to its plan, and one that did nothing stays off. Their records
// look the same: OFF sets `doBack` in both, and `prevMode` still names the plan that an earlier watering interrupted.

/** How a device was turned off, or its instant watering ended, as this phone has heard it. */
interface Stop {
  /** The time in the instant order. If the record has another one, this phone has missed a later order. */
  order?: WallTime;
  /** In ms, by the phone's clock. */
  at: number;
  /** There was nothing to turn off, so there is nothing to go back to either. */
  didNothing: boolean;
}

/** By the ID of the device. */
const heard = mainState(() => ({ stops: new Map<string, Stop>() }));

/** Notes that a device was turned off, or that its instant watering is over. The record must say so already. */
export const noteStop = ({ macaddr, manualMode }: EndDeviceRecord, didNothing: boolean): void =>
  void heard.stops.set(macaddr, { order: startOf(manualMode[0]), at: Date.now(), didNothing });

/** How long a device in reach may take to be back in its plan after OFF, in ms. If it isn't by then, it has no plan. */
const BACK_BY = 2 * MINUTE;

/** The present minute: what depends on it isn't worked out anew each second. */
const minute = computed(() => Math.floor(now.value / MINUTE) * MINUTE);

/** The device was turned off, and had nothing to go back to, or would be back by now. */
export function staysOff(device: EndDeviceRecord): boolean {
  const [instant] = device.manualMode ?? [];
  // A timed watering that ended by itself keeps its length.
  if (!instant || instant.action || instant.duration) return false;
  // While water flows, the device hasn't heard of OFF, unless somebody has opened the valve with the device's button.
  if (isWatering(device) && runKind(device) !== 'openEnded') return false;
  const gateway = findDevice(device.macaddr)?.gateway;
  const order = startOf(instant);
  const stop = heard.stops.get(device.macaddr);
  if (stop && stop.order === order) {
    // Out of reach, the device may not have heard of OFF yet, and can't tell that it is back in its plan.
    const isInReach = linkStatus(device, gateway) === 'Connected';
    return stop.didNothing || (isInReach && minute.value - stop.at > BACK_BY);
  }
  const time = gatewayTime(gateway, minute.value);
  return order !== undefined && time !== undefined && time - order > BACK_BY;
}
