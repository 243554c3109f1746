import { outletsOf } from '@/app/garden/find-device';
import { shownDegrees, userScale } from '@/app/values/degrees';
import { isMasterValve } from '@/devices/list/master-valves';
import { openingFault } from '@/plans/checks/valve-opening';
import type { Fault } from '@/plans/rules/fault';
import { DeviceType } from '@/protocol/device-types';
import type { EndDeviceRecord, GatewayRecord, OutletNumber } from '@/protocol/records';
import { Lan } from '@/services/texts';

/** How a device keeps itself from freezing, in the user's units. */
export interface AntiFreeze {
  /** Whether the device protects itself, and whether it flushes longer in deeper cold. */
  isOn: boolean;
  escalates: boolean;
  /** Hours between two measurements of the temperature. */
  tf: number;
  /** Degrees below which it flushes. */
  saft: number;
  /** How long the first flush takes, in minutes; 0.15 stands for 15 seconds. */
  safd: number;
  /** Each step of so many degrees makes the flush so many percent longer. */
  saff: number;
  safg: number;
  /** The outlet that flushes, where there are several. */
  safz?: OutletNumber | '';
}

/** The first flushes to choose from, in the same form as `safd`. */
export const firstFlushes: readonly number[] = [0.03, 0.05, 0.1, 0.15, 0.3, 1, 3, 5, 10, 15, 20, 30, 60, 120];

/** Devices with several outlets, of which one flushes; the settings stand in the record of the first. */
const multiZone: ReadonlySet<number> = new Set([
  DeviceType.twinTapTimer,
  DeviceType.twinTapTimerN32,
  DeviceType.valveController4N32,
  DeviceType.valveController2N32,
]);

const isMultiZone = ({ tType = DeviceType.tapTimer }: EndDeviceRecord): boolean => multiZone.has(tType);

/** The anti-freeze settings of a device. Until the user has chosen some, the server's defaults count. */
export function antiFreeze(gateway: GatewayRecord, device: EndDeviceRecord): AntiFreeze {
  const { safp, safe, tf, saft, safd, saff, safg } = antiFreezeFields(gateway, device);
  return {
    isOn: !safp,
    escalates: !safe,
    tf: Math.max(1, Math.round(tf / 3600)),
    saft: shownDegrees(saft, 'C'),
    safd: firstFlushes.includes(safd) ? safd : 0.1,
    saff: userScale() === 'F' ? Math.round((saff * 9) / 5) : saff,
    safg: Math.round(safg * 100),
    safz: isMultiZone(device) ? flushingZone(gateway, device) : undefined,
  };
}

/** The anti-freeze settings in force as they are stored. */
export function antiFreezeFields(gateway: GatewayRecord, device: EndDeviceRecord) {
  const { safp, safe, tf, saft, safd, saff, safg } = antiFreezeRecord(gateway, device);
  return {
    tf: tf && tf > 0 ? tf : 3600,
    safp: !!safp,
    saft: saft ?? 0,
    safd: safd ?? 0.1,
    safe: !!safe,
    saff: saff ?? 2,
    safg: safg ?? 0.2,
  };
}

/** The record that holds the settings of a device. */
export const antiFreezeRecord = (gateway: GatewayRecord, device: EndDeviceRecord): EndDeviceRecord =>
  (isMultiZone(device) && outletsOf(gateway, device.macaddr)[0]) || device;

export const outletNumber = ({ macaddr }: EndDeviceRecord): OutletNumber => macaddr.slice(-1) as OutletNumber;

/** The name of an outlet by its number. */
export const outletName = (gateway: GatewayRecord, device: EndDeviceRecord, safz: AntiFreeze['safz']): string =>
  outletsOf(gateway, device.macaddr).find((outlet) => outletNumber(outlet) === safz)?.name ?? '';

/**
 * Whether a first flush is over before the master valve has opened: then nothing flows. The device may be the zone valve
 * of several.
 */
export function flushFault(
  gateway: GatewayRecord,
  device: EndDeviceRecord,
  { isOn, safd, safz } = antiFreeze(gateway, device),
): Fault | undefined {
  const zone = safz ? outletsOf(gateway, device.macaddr).find((outlet) => outletNumber(outlet) === safz) : device;
  const seconds = safd < 1 ? Math.round(safd * 100) : safd * 60;
  return isOn && zone ? openingFault({ gateway, device: zone }, seconds) : undefined;
}

/** The length of a first flush in words. */
export function flushText(safd: number): string {
  if (safd < 1) return `${Math.round(safd * 100)} ${Lan.setMaster10}`;
  return `${safd} ${safd === 1 ? Lan.minute_ : Lan.minutes_}`;
}

/** The outlet that flushes. Until the user chooses one, it is the first that isn't a master valve. */
function flushingZone(gateway: GatewayRecord, device: EndDeviceRecord): OutletNumber | '' {
  const { safz } = antiFreezeRecord(gateway, device);
  const first = outletsOf(gateway, device.macaddr).find((outlet) => !isMasterValve(outlet));
  return safz || (first ? outletNumber(first) : '');
}
