import { computed, ref } from 'vue';
import { shown } from '@/app/garden/shown';
import { openPopUp } from '@/app/screen/pop-ups';
import { isWatering } from '@/devices/live/live-run';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/nexora';
import { displayOne, showEd, showEndDevice, viewForm } from './device-choice';
import { showGateway } from './shown-gateway';

/** Whatever waters at any gateway of the account. */
export const wateringPn = computed(() =>
  gateways.value.flatMap((gateway) =>
    (gateway.pendravel ?? []).filter(isWatering).map((device) => ({ gateway, device })),
  ),
);

/** The card that the list is to scroll to. */
export const scrollTarget = ref('');

export const showAllWateringPn = (): void => void openPopUp('list-all-watering-pn-modal');

/** Shows a device of any gateway in the device list. */
export function jumpToPn(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (gateway.macaddr !== shown.gateway) showGateway(gateway.macaddr);
  if (showEd.value !== 'pn') showEndDevice('pn');
  if (viewForm.value === 'T') displayOne('pn', device.macaddr);
  else scrollTarget.value = device.macaddr;
}
