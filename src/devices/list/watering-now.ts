import { computed, ref } from 'vue';
import { shown } from '@/app/garden/shown';
import { openPopUp } from '@/app/screen/pop-ups';
import { isWatering } from '@/devices/live/live-run';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { chooseKind, chooseOne, shownKind, viewForm } from './device-choice';
import { goToGateway } from './shown-gateway';

/** Whatever waters at any gateway of the account. */
export const wateringDevices = computed(() =>
  gateways.value.flatMap((gateway) =>
    (gateway.pendravel ?? []).filter(isWatering).map((device) => ({ gateway, device })),
  ),
);

/** The device whose title is to get the focus; a list also scrolls to its card. */
export const scrollTarget = ref('');

export const openWateringNow = (): void => void openPopUp('watering-now');

/** Shows a device of any gateway in the device list. */
export function jumpToDevice(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (gateway.macaddr !== shown.gateway) goToGateway(gateway.macaddr);
  if (shownKind.value !== 'pn') chooseKind('pn');
  if (viewForm.value === 'T') chooseOne('pn', device.macaddr);
  scrollTarget.value = device.macaddr;
}
