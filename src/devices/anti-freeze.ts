import { DeviceType } from '@/protocol/device-types';
import type { EndDeviceRecord, GatewayRecord, OutletNumber } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { preferences } from '@/services/preferences';

/** How a device keeps itself from freezing, in the user's units. */
export interface AntiFreeze {
  /** Protection on, and longer flushes in deeper cold. */
  isOn: boolean;
  escalates: boolean;
  /** Hours between two looks at the thermometer. */
  tf: number;
  /** Degrees below which it flushes. */
  saft: number;
  /** Minutes of the first flush; below 1 hundredths of a minute stand for seconds. */
  safd: number;
  /** Each step of so many degrees makes the flush so many percent longer. */
  saff: number;
  safg: number;
  /** The outlet that flushes, where there are several. */
  zone?: { safz: OutletNumber | ''; safzName: string };
}

/** Devices with several outlets, of which one flushes; the settings stand in the record of the first. */
const multiZone: ReadonlySet<number> = new Set([
  DeviceType.twinTapTimer,
  DeviceType.twinTapTimerN32,
  DeviceType.valveController4N32,
  DeviceType.valveController2N32,
]);

/** What a device was told, or what the server goes by until then. */
export function antiFreeze(gateway: GatewayRecord, device: EndDeviceRecord): AntiFreeze {
  const isMultiZone = multiZone.has(device.tType ?? DeviceType.tapTimer);
  const outlets = isMultiZone ? outletsOf(gateway, device) : [];
  const { safp, safe, tf = 0, saft, safd, saff, safg, safz } = outlets[0] ?? device;
  const inFahrenheit = preferences.tUnit !== 'C';
  return {
    isOn: !safp,
    escalates: !safe,
    tf: tf > 0 ? Math.round(tf / 3600) : 1,
    saft: inFahrenheit ? Math.round((saft ?? 0) * 1.8 + 32) : (saft ?? 0),
    safd: safd ?? 0.1,
    saff: inFahrenheit ? Math.round(((saff ?? 2) * 9) / 5) : (saff ?? 2),
    safg: Math.round((safg ?? 0.2) * 100),
    zone: isMultiZone ? flushingZone(outlets, safz) : undefined,
  };
}

/** The outlets of a device in their order; all of them have a record. */
export const outletsOf = ({ pendravel = [] }: GatewayRecord, { macaddr }: EndDeviceRecord): EndDeviceRecord[] =>
  pendravel
    .filter((device) => device.macaddr.slice(0, 16) === macaddr.slice(0, 16))
    .sort((a, b) => (a.macaddr < b.macaddr ? -1 : 1));

/** Until one is chosen, the first outlet flushes that isn't a master valve. */
function flushingZone(outlets: EndDeviceRecord[], safz?: OutletNumber | ''): AntiFreeze['zone'] {
  const chosen = safz
    ? outlets.find(({ macaddr }) => macaddr.endsWith(`_${safz}`))
    : outlets.find(({ currentMode }) => currentMode !== 'Z');
  return { safz: safz || ((chosen?.macaddr.at(-1) ?? '') as OutletNumber | ''), safzName: chosen?.name ?? '' };
}

/** The length of a flush in words. */
export function flushText(safd: number): string {
  const seconds = Math.round(safd * 100);
  if (safd === 1) return `1 ${Lan.minute_}`;
  if ([3, 5, 10, 15, 20, 30, 60, 120].includes(safd)) return `${safd} ${Lan.minutes_}`;
  return `${[3, 5, 10, 15, 30].includes(seconds) ? seconds : 10} ${Lan.setMaster10}`;
}
