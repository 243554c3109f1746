import { refuseIf, type Guard } from '@/app/link/guards';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { linkStatus } from './link-status';
import { watersOrWaits } from './work-ahead';

/**
 * The device waters, or waits for its turn in a batch, and the user can still stop it. One that is out of reach is
 * left out, as it may count as watering for good.
 */
export const isStoppable = (device: EndDeviceRecord, gateway: GatewayRecord | undefined): boolean =>
  watersOrWaits(device) && linkStatus(device, gateway) === 'Connected';

export const stoppableDevices = (gateway: GatewayRecord, devices = gateway.pendravel ?? []): EndDeviceRecord[] =>
  devices.filter((device) => isStoppable(device, gateway));

/**
 * For orders after which nobody can stop these devices any more. The user reads which ones water, unless it is the one
 * that he has `chosen`.
 */
export function someWater(
  gateway: GatewayRecord,
  devices?: EndDeviceRecord[],
  chosen?: Pick<EndDeviceRecord, 'macaddr'>,
): Guard {
  const watering = stoppableDevices(gateway, devices);
  const isChosen = watering.some(({ macaddr }) => macaddr === chosen?.macaddr);
  const names = watering.map(({ name }) => name).join(', ');
  return refuseIf(watering.length > 0, Lan.note, isChosen ? Lan.stopW : `${names}: ${Lan.stopW}`);
}
