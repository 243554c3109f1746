import { hasAdvancedFlow } from '@/app/garden/capabilities';
import { refused, refuseIf } from '@/app/link/guards';
import { changeParameter } from '@/devices/details/device-parameters';
import { changeGatewaySetting } from '@/devices/gateway/gateway-settings';
import { isWatering } from '@/devices/live/live-run';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** Sets how many seconds without water, after the valve has opened, count as a cut-off. */
export const changeCutOffWindow = (gateway: GatewayRecord, device: EndDeviceRecord, value: number): void =>
  changeParameter(gateway, device, { field: 'nWThrd', value });

/**
 * Sets how long water may flow after the valve has closed, as a code. Devices without advanced flow monitoring share
 * the setting of their gateway.
 */
export function changeShutOffWindow(gateway: GatewayRecord, device: EndDeviceRecord, value: number): void {
  if (hasAdvancedFlow(gateway, device)) return changeParameter(gateway, device, { field: 'vaBrk', value });
  if (refused(refuseIf(isWatering(device), Lan.note, Lan.stopW))) return;
  changeGatewaySetting(gateway, { item: 'vaBrk', value });
}

/** Another program than this app has changed the cut-off window. */
export function onEditNWThrdRes({ result, gMacaddr, tMacaddr, nWThrd }: ServerEvents['editNWThrd-res']): void {
  const device = deviceOf(gMacaddr, tMacaddr);
  if (result === 'Succeed' && device) device.nWThrd = nWThrd;
}
