import { computed, watchEffect } from 'vue';
import { shownDevices, shownGateway } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { isStoppable } from '@/devices/live/stop-first';
import { planModesAhead } from '@/devices/live/work-ahead';
import { alarmNames } from '@/protocol/alarm-fields';
import type { EndDeviceRecord } from '@/protocol/records';

// A hidden device comes back into view while it waters, or has a plan that it will water by: somebody may have to stop
// it. It also comes back with an alarm, which only its card shows. When that is over, the device stays until the user
// turns to something else. Otherwise another card would take its place, and the tap that was meant for it.

/** The hidden devices that are back in view, also if they need nobody any more, by their IDs. */
const staying = mainState(() => ({ devices: new Set<string>() }));

const needsUser = (device: EndDeviceRecord): boolean =>
  isStoppable(device, shownGateway.value) || planModesAhead(device).length > 0 || hasOpenAlarm(device);

/** While its gateway is offline, nobody can dismiss an alarm: it would keep the device in view all winter. */
const hasOpenAlarm = (device: EndDeviceRecord): boolean =>
  shownGateway.value?.status !== 'Not connected' && alarmNames.some((alarm) => device[alarm]);

const hiddenDevices = computed(() => shownDevices.value.filter(({ hide }) => hide));
const hiddenInNeed = computed(() => hiddenDevices.value.filter(needsUser).map(({ macaddr }) => macaddr));

watchEffect(() => hiddenInNeed.value.forEach((id) => staying.devices.add(id)));

/**
 * The watering devices of the shown gateway that have a name button and a card. Hidden ones stand last, so that no other
 * moves when they come and go.
 */
export const devicesInView = computed<EndDeviceRecord[]>(() => {
  const back = new Set([...hiddenInNeed.value, ...staying.devices]);
  return [
    ...shownDevices.value.filter(({ hide }) => !hide),
    ...hiddenDevices.value.filter(({ macaddr }) => back.has(macaddr)),
  ];
});

/** Takes hidden devices that need nobody any more out of view again, but for the one whose card is on screen. */
export function letHiddenDevicesGo(onScreen?: string): void {
  staying.devices = new Set(hiddenInNeed.value);
  if (onScreen && hiddenDevices.value.some(({ macaddr }) => macaddr === onScreen)) staying.devices.add(onScreen);
}

/** To be called when a device is hidden, as it may have been back in view before it was shown again. */
export const takeOutOfView = (id: string): void => void staying.devices.delete(id);
