import type { PickedDate } from '@/app/input/date-picker';
import type { SendOptions } from '@/app/link/commands';
import type { Command } from '@/protocol/commands';
import type { DeviceAddress, DeviceKey } from '@/protocol/messages';
import type { EndDeviceRecord, GatewayRecord, VolumeUnit } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { gateways, user } from '@/services/nexora';
import { fromPhoneStamp, partsOf } from '@/services/wall-time';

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

/** The gateway's day, or the phone's while that isn't known. */
export function today({ gateway }: DeviceAt): PickedDate {
  const { Y, X, Z } = partsOf(gatewayTime(gateway) ?? fromPhoneStamp(Date.now()));
  return { Y, X, Z };
}

// The two ways in which plan commands name a device, and how long they wait for its answer.

export const keyOf = ({ gateway, device }: DeviceAt): DeviceKey => ({ gId: gateway._id, tId: device.macaddr });

export const addressOf = ({ gateway, device }: DeviceAt): DeviceAddress => ({
  gMacaddr: gateway.macaddr,
  tMacaddr: device.macaddr,
});

export const awaiting = ({ device }: DeviceAt, units: number): Pick<SendOptions<Command>, 'about' | 'units'> => ({
  about: device.macaddr,
  units,
});

/** The unit of every volume that is sent. */
export const volU = (): VolumeUnit => user.value.volU ?? 'L';
