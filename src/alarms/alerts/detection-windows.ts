import { checkAdv } from '@/app/garden/capabilities';
import { refused, stopIf } from '@/app/link/guards';
import { sendPnp } from '@/devices/details/device-parameters';
import { changeGwSetting } from '@/devices/gateway/gateway-settings';
import { isWatering } from '@/devices/live/live-run';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/nexora';
import { Lan } from '@/services/texts';

/** Sets how many seconds without water, after the valve has opened, count as a cut-off. */
export const updateNWThrd = (gateway: GatewayRecord, device: EndDeviceRecord, value: number): void =>
  sendPnp(gateway, device, { field: 'nWThrd', value });

/**
 * Sets how long water may flow after the valve has closed, as a code. Devices without advanced flow monitoring share
 * the setting of their gateway.
 */
export function updateVaBrk(gateway: GatewayRecord, device: EndDeviceRecord, value: number): void {
  if (checkAdv(gateway, device)) return sendPnp(gateway, device, { field: 'vaBrk', value });
  if (refused(stopIf(isWatering(device), Lan.note, Lan.stopW))) return;
  changeGwSetting(gateway, { item: 'vaBrk', value });
}

/** Another client of the account has changed the cut-off window. */
export function onEditNWThrdRes({ result, gMacaddr, tMacaddr, nWThrd }: ServerEvents['editNWThrd-res']): void {
  const device = deviceOf(gMacaddr, tMacaddr);
  if (result === 'Succeed' && device) device.nWThrd = nWThrd;
}
