import type { DeviceAt } from '@/app/garden/find-device';
import { sentence } from '@/app/values/sentence';
import { modeAfterInstant } from '@/devices/live/work-ahead';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';

/** Whether a device opens together with its zone valves, now or as soon as its instant watering is over. */
export const isMasterValve = (device: EndDeviceRecord): boolean => modeAfterInstant(device) === 'Z';

/** The master valves that open together with this outlet. */
export const mastersOf = ({ gateway, device }: DeviceAt): EndDeviceRecord[] =>
  (gateway.pendravel ?? []).filter((one) => isMasterValve(one) && one.slaveV?.includes(device.macaddr));

/** The zone valves that open together with a master valve. */
export const zoneValvesOf = ({ slaveV = [] }: EndDeviceRecord, { pendravel = [] }: GatewayRecord): EndDeviceRecord[] =>
  slaveV.flatMap((id) => pendravel.find(({ macaddr }) => macaddr === id) ?? []);

/**
 * Asks whether a device may stop being the master valve of these zone valves, which would get no water any more. Empty
 * if there are none.
 */
export function questionOfDuty(master: EndDeviceRecord, zoneValves: EndDeviceRecord[]): string[] {
  if (!zoneValves.length) return [];
  const names = zoneValves.map(({ name }) => name).join(', ');
  return [sentence(Lan.setMaster3, master.name, Lan.setMaster4), names, Lan.setMaster18];
}
