import { computed } from 'vue';
import { mainState } from '@/app/screen/main-state';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf, gatewayOf, gateways } from '@/services/account';

/** What the main screen shows, by ID, because positions in the lists change while a page is open. */
export const shown = mainState(() => ({
  /** The gateway whose devices are listed. */
  gateway: '',
  /** The device whose page or editor was opened last, and its gateway. */
  device: '',
  deviceGateway: '',
}));

export const shownGateway = computed<GatewayRecord | undefined>(() => gatewayOf(shown.gateway));

export const shownDevices = computed<EndDeviceRecord[]>(() => shownGateway.value?.pendravel ?? []);

/** The position of the shown gateway, as the address and some messages carry it. */
export const shownGatewayIndex = computed(() => gateways.value.findIndex(({ macaddr }) => macaddr === shown.gateway));

export const gatewayOfSelectedDevice = computed<GatewayRecord | undefined>(() => gatewayOf(shown.deviceGateway));

export const selectedDevice = computed<EndDeviceRecord | undefined>(() => deviceOf(shown.deviceGateway, shown.device));

export function selectDevice(device: EndDeviceRecord, gateway = shownGateway.value): void {
  shown.device = device.macaddr;
  shown.deviceGateway = gateway?.macaddr ?? '';
}
