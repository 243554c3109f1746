import { errorPopUp } from '@/app/screen/pop-ups';
import { isSameDevice } from '@/protocol/ids';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** A device with its gateway. */
export interface DeviceAt {
  gateway: GatewayRecord;
  device: EndDeviceRecord;
}

/** Where a device is now: its record may have been replaced, and it may have moved. */
export function findDevice(macaddr: string): DeviceAt | undefined {
  for (const gateway of gateways.value) {
    const device = gateway.pendravel?.find((one) => one.macaddr === macaddr);
    if (device) return { gateway, device };
  }
  return undefined;
}

/** Where a device is now, for a pop-up that is about to send: the user is told when the device is gone. */
export const findOrTellGone = (macaddr: string): DeviceAt | undefined => findDevice(macaddr) ?? tellDeviceGone();

/** The gateway that a watering device or an extender is on now. */
export const gatewayHolding = (macaddr: string): GatewayRecord | undefined =>
  gateways.value.find(({ pendravel = [], ext = [] }) => [...pendravel, ...ext].some((one) => one.macaddr === macaddr));

export const tellDeviceGone = (): undefined => void errorPopUp(Lan.note, words.deviceGone);

/** The records of a device, one for each outlet, in the outlets' order. */
export const outletsOf = (gateway: GatewayRecord | undefined, macaddr: string): EndDeviceRecord[] =>
  (gateway?.pendravel ?? [])
    .filter((outlet) => isSameDevice(outlet, macaddr))
    .sort((a, b) => (a.macaddr < b.macaddr ? -1 : 1));
