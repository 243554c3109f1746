import { computed, watch } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { isAwaited } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { mainState } from '@/app/screen/main-state';
import { isIdle } from '@/devices/list/work-mode';
import { change } from '@/protocol/change';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways, treeStamps } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { MINUTE, type WallTime } from '@/services/wall-time';
import { ecoPause, endEcoPause, resumeEcoPauses } from './eco-pause';
import { startOf } from './instant-runs';
import { linkStatus } from './link-status';
import { isWatering, runKind } from './live-run';

// A device that watered when it was turned off goes back to its plan, and one that did nothing stays off. Their records
// look the same: OFF sets `doBack` in both, and `prevMode` still names the plan that an earlier watering interrupted. The
// server need not report that a device is back. So some minutes after OFF a device list is asked for: one that is still
// off by then stays off.

/** How a device was turned off, or its instant watering ended, as this phone has heard it. */
interface Stop {
  /** The time in the instant order. If the record has another one, this phone has missed a later order. */
  order?: WallTime;
  /** In ms, by the phone's clock. */
  at: number;
  /** There was nothing to turn off, so there is nothing to go back to either. */
  didNothing: boolean;
  /** The device has reported its end, or has come back into reach since. Otherwise it may not have heard of OFF yet. */
  isHeard: boolean;
}

/** By the ID of the device. */
const heard = mainState(() => ({ stops: new Map<string, Stop>() }));

/** Notes that a device was turned off, or that its instant watering is over. The record must say so already. */
export const noteStop = ({ macaddr, manualMode }: EndDeviceRecord, didNothing: boolean, isHeard = false): void =>
  void heard.stops.set(macaddr, { order: startOf(manualMode[0]), at: Date.now(), didNothing, isHeard });

/** To be called when a device has got a new order to water. */
export const forgetStop = ({ macaddr }: EndDeviceRecord): void => void heard.stops.delete(macaddr);

/** What was noted about the last order to stop. Undefined if this phone hasn't heard it. */
export function heardStop({ macaddr, manualMode }: EndDeviceRecord): Stop | undefined {
  const stop = heard.stops.get(macaddr);
  if (!stop) return undefined;
  const order = startOf(manualMode?.[0]);
  // An answer may leave the time out. Then the phone has noted its own, which may be in the next minute.
  const isSame = stop.order === order || Math.abs(Number(stop.order) - Number(order)) <= MINUTE;
  return isSame ? stop : undefined;
}

/** How long a device in reach may take to be back in its plan after OFF, in ms. */
const BACK_BY = 2 * MINUTE;

/** The present minute: what depends on it isn't worked out anew each second. */
const minute = computed(() => Math.floor(now.value / MINUTE) * MINUTE);

/** Whether a device that has heard of OFF would have been back in its plan at that moment, by the phone's clock. */
function isDue(device: EndDeviceRecord, gateway: GatewayRecord | undefined, moment: number): boolean {
  const stop = heardStop(device);
  if (stop) return moment - stop.at > BACK_BY;
  const order = startOf(device.manualMode?.[0]);
  const time = gatewayTime(gateway, moment);
  // The order may have come at the end of its minute.
  return order !== undefined && time !== undefined && time - order > BACK_BY + MINUTE;
}

const isInReach = (device: EndDeviceRecord, gateway: GatewayRecord | undefined): boolean =>
  linkStatus(device, gateway) === 'Connected';

/** The device was turned off, and has nothing to go back to. */
export function staysOff(device: EndDeviceRecord): boolean {
  const [instant] = device.manualMode ?? [];
  const stop = heardStop(device);
  // A timed watering that ended by itself keeps its length, and the time of its start.
  if (!instant || instant.action || (instant.duration && !stop)) return false;
  if (stop?.didNothing) return true;
  // The server may have lost that a watering is on: water flows, or comes with the next pulse. But water without an end
  // comes from the device's button.
  if (ecoPause(device) !== undefined || (isWatering(device) && runKind(device) !== 'openEnded')) return false;
  // An instant watering can't have interrupted a plan that pauses.
  if (device.pausedMode && device.prevMode?.startsWith(device.pausedMode)) return true;
  const gateway = findDevice(device.macaddr)?.gateway;
  const mayBeUnheard = !!stop && !stop.isHeard && !isInReach(device, gateway);
  return !mayBeUnheard && isDue(device, gateway, treeStamps.receivedAt);
}

/** Counts down the pauses between pulses in new records, but for those that OFF has ended: records may still have them. */
export function resumePauses(gateway: GatewayRecord): void {
  resumeEcoPauses(gateway);
  gateway.pendravel?.filter((device) => isIdle(device) && heardStop(device)).forEach(endEcoPause);
}

/** The devices that should be back in their plans by now, while no device list has come that tells. */
const lateReturns = computed(() =>
  gateways.value.flatMap((gateway) =>
    (gateway.pendravel ?? []).filter((device) => isLate(device, gateway)).map(({ macaddr }) => macaddr),
  ),
);

const isLate = (device: EndDeviceRecord, gateway: GatewayRecord): boolean =>
  device.currentMode === 'M' &&
  device.doBack &&
  device.prevMode !== 'N' &&
  // Water that flows without a new order may be that of the plan.
  (isIdle(device) || !!heardStop(device)) &&
  isInReach(device, gateway) &&
  isDue(device, gateway, minute.value) &&
  !isDue(device, gateway, treeStamps.receivedAt);

/** The devices out of reach that may not have heard of OFF yet. */
const unheardStops = computed(() =>
  [...heard.stops].flatMap(([id, { isHeard, didNothing }]) => {
    const at = findDevice(id);
    return at && !isHeard && !didNothing && !isInReach(at.device, at.gateway) ? id : [];
  }),
);

/** Lets the device list tell what devices do after OFF, as soon as they should be back in their plans. */
export function watchReturns(): void {
  watch(
    () => lateReturns.value.join(),
    (devices) => devices && !isAwaited('getAllDevices') && fetchTree(),
  );
  // A device that comes back into reach hears of OFF only now.
  watch(unheardStops, (unheard, before) => {
    for (const [id, stop] of heard.stops)
      if (before.includes(id) && !unheard.includes(id)) change(stop, { at: Date.now(), isHeard: true });
  });
}
