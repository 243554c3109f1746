import { computed, watchEffect } from 'vue';
import { shownDevices, shownGateway } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { isStoppable } from '@/devices/live/stop-first';
import { planModesAhead } from '@/devices/live/work-ahead';
import { alarmNames } from '@/protocol/alarm-fields';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';

// A hidden device comes back into view while it waters, or has a plan that it will water by: somebody may have to stop
// it. It also comes back with an alarm, which only its card shows. When that is over, the device stays until the user
// turns to something else. Otherwise another card would take its place, and the tap that was meant for it.

/** The hidden devices that are back in view, also if there is nothing left to do for the user, by their IDs. */
const staying = mainState(() => ({ devices: new Set<string>() }));

const needsUser = (device: EndDeviceRecord): boolean =>
  isStoppable(device, shownGateway.value) ||
  planModesAhead(device).length > 0 ||
  hasOpenAlarm(device, shownGateway.value);

/**
 * An alarm doesn't count while its gateway is offline: nobody could dismiss it, and it would keep the device in view all
 * winter.
 */
export const hasOpenAlarm = (device: EndDeviceRecord, gateway: GatewayRecord | undefined): boolean =>
  gateway?.status !== 'Not connected' && alarmNames.some((alarm) => device[alarm]);

const hiddenDevices = computed(() => shownDevices.value.filter(({ hide }) => hide));
const hiddenToShow = computed(() => hiddenDevices.value.filter(needsUser).map(({ macaddr }) => macaddr));

watchEffect(() => hiddenToShow.value.forEach((id) => staying.devices.add(id)));

/**
 * The watering devices of the shown gateway that have a name button and a card. Hidden ones stand last, so that no other
 * moves when they come and go.
 */
export const devicesInView = computed<EndDeviceRecord[]>(() => {
  const back = new Set([...hiddenToShow.value, ...staying.devices]);
  return [
    ...shownDevices.value.filter(({ hide }) => !hide),
    ...hiddenDevices.value.filter(({ macaddr }) => back.has(macaddr)),
  ];
});

/** Takes hidden devices with nothing left to do for the user out of view again, but for the one on screen. */
export function letHiddenDevicesGo(onScreen?: string): void {
  staying.devices = new Set(hiddenToShow.value);
  if (onScreen && hiddenDevices.value.some(({ macaddr }) => macaddr === onScreen)) staying.devices.add(onScreen);
}

/** To be called when a device is hidden, as it may have been back in view before it was shown again. */
export const takeOutOfView = (id: string): void => void staying.devices.delete(id);
