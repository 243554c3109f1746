import { computed, watchEffect } from 'vue';
import { shownDevices } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { planModesAhead, watersOrWaits } from '@/devices/live/work-ahead';
import type { EndDeviceRecord } from '@/protocol/records';

// A hidden device comes back into view while it waters, or has a plan that it will water by: somebody may have to stop
// it. When that is over, it stays until the user turns to something else. Otherwise another card would take its place,
// and the tap that was meant for it.

/** The hidden devices that are back in view, also if their work is over by now, by their IDs. */
const staying = mainState(() => ({ devices: new Set<string>() }));

const hasWork = (device: EndDeviceRecord): boolean => watersOrWaits(device) || planModesAhead(device).length > 0;

const hiddenDevices = computed(() => shownDevices.value.filter(({ hide }) => hide));
const hiddenAtWork = computed(() => hiddenDevices.value.filter(hasWork).map(({ macaddr }) => macaddr));

watchEffect(() => hiddenAtWork.value.forEach((id) => staying.devices.add(id)));

/**
 * The watering devices of the shown gateway that have a name button and a card. Hidden ones stand last, so that no other
 * moves when they come and go.
 */
export const devicesInView = computed<EndDeviceRecord[]>(() => {
  const back = new Set([...hiddenAtWork.value, ...staying.devices]);
  return [
    ...shownDevices.value.filter(({ hide }) => !hide),
    ...hiddenDevices.value.filter(({ macaddr }) => back.has(macaddr)),
  ];
});

/** Takes the hidden devices whose work is over out of view again, but for the one whose card is on screen. */
export function letHiddenDevicesGo(onScreen?: string): void {
  staying.devices = new Set(hiddenAtWork.value);
  if (onScreen && hiddenDevices.value.some(({ macaddr }) => macaddr === onScreen)) staying.devices.add(onScreen);
}

/** To be called when a device is hidden, as it may have been back in view before it was shown again. */
export const takeOutOfView = (id: string): void => void staying.devices.delete(id);
