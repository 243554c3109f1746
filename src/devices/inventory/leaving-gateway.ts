import { outletsOf } from '@/app/garden/find-device';
import type { Guard } from '@/app/link/guards';
import { errorPopUp, joinText } from '@/app/screen/pop-ups';
import { isMasterValve, questionOfDuty, zoneValvesOf } from '@/devices/list/master-valves';
import { someWater } from '@/devices/live/stop-first';
import { bareId, isSameDevice } from '@/protocol/ids';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';

// What must be settled before devices leave their gateway, be it that they are removed or go to another one.

/** A device, or one of its outlets: all of them leave together. */
type Leaving = Pick<EndDeviceRecord, 'macaddr'>;

/** What keeps a device at its gateway. */
export const reasonsToStay = (gateway: GatewayRecord, device: Leaving): Guard[] => [
  outletsWater(gateway, device),
  servesMaster(gateway, device),
];

/** An outlet waters. A master valve is open as long as one of its zone valves is. */
export function outletsWater(gateway: GatewayRecord, device: Leaving): Guard {
  const outlets = outletsOf(gateway, device.macaddr);
  const zoneValves = outlets.filter(isMasterValve).flatMap((master) => zoneValvesOf(master, gateway));
  return someWater(gateway, [...new Set([...outlets, ...zoneValves])], device);
}

/** A zone valve has to be taken off its master valve first. */
const servesMaster =
  (gateway: GatewayRecord, device: Leaving): Guard =>
  () => {
    const master = masterOf(gateway, device);
    const hint = canEditZoneValves(gateway) ? '' : `<p>${words.masterValveFirst}</p>`;
    if (master) errorPopUp(Lan.note, joinText(Lan.masterValveErr1, { name: master.name }, Lan.masterValveErr2, hint));
    return !!master;
  };

/** The master valve of another device that has one of this device's outlets as its zone valve. */
export const masterOf = ({ pendravel = [] }: GatewayRecord, { macaddr }: Leaving): EndDeviceRecord | undefined =>
  pendravel
    .filter((one) => isMasterValve(one) && !isSameDevice(one, macaddr))
    .find(({ slaveV = [] }) => slaveV.some((id) => bareId(id) === bareId(macaddr)));

/** The gateway itself keeps the list of zone valves. */
export const canEditZoneValves = ({ status }: GatewayRecord): boolean => status !== 'Not connected';

/**
 * Asks whether the master valves of a device may end their duty, as they do when they leave their gateway. Empty if it
 * has none. When a device is removed, its own outlets need no master valve any more.
 */
export function questionsOfDuty(gateway: GatewayRecord, device: Leaving, { removes = false } = {}): string[] {
  const masters = outletsOf(gateway, device.macaddr).filter(isMasterValve);
  const needsMaster = (zoneValve: EndDeviceRecord) => !removes || !isSameDevice(zoneValve, device.macaddr);
  return masters.flatMap((master) => questionOfDuty(master, zoneValvesOf(master, gateway).filter(needsMaster)));
}
