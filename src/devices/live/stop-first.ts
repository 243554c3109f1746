import { refuseIf, type Guard } from '@/app/link/guards';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { linkStatus } from './link-status';
import { watersOrWaits } from './work-ahead';

/**
 * For orders after which the app can't reach devices any more: those that water, or wait for their turn in a batch, must
 * be stopped first. One that is out of reach can't be stopped now either, and may count as watering for good. The user
 * reads which devices are meant, unless it is the one that he has `chosen`.
 */
export function someWater(
  gateway: GatewayRecord,
  devices = gateway.pendravel ?? [],
  chosen?: Pick<EndDeviceRecord, 'macaddr'>,
): Guard {
  const isInReach = (device: EndDeviceRecord) => linkStatus(device, gateway) === 'Connected';
  const watering = devices.filter((device) => isInReach(device) && watersOrWaits(device));
  const isChosen = watering.some(({ macaddr }) => macaddr === chosen?.macaddr);
  const names = watering.map(({ name }) => name).join(', ');
  return refuseIf(watering.length > 0, Lan.note, isChosen ? Lan.stopW : `${names}: ${Lan.stopW}`);
}
