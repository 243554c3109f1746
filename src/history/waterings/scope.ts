import { flowMeter, secondsCapable, valveController } from '@/protocol/device-types';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, startOfDay, type WallTime } from '@/services/wall-time';

/** Whose history it is: of one device, or of all; `gatewayId` is the one that was shown, and tells the price of water. */
export interface HistoryScope {
  gatewayId: string;
  /** Missing for all devices. */
  deviceId?: string;
  /** All devices of the account, not of the gateway alone. */
  allGateways?: boolean;
}

/** How the values of these devices are told. */
export interface HistoryTraits {
  showSeconds: boolean;
  /** Some device has a flow meter. */
  hasVolumes: boolean;
  /** Decimals of volumes: small flow meters count finer. */
  volDecimal: 1 | 2;
}

export function devicesIn({ gatewayId, deviceId, allGateways }: HistoryScope): EndDeviceRecord[] {
  const searched =
    deviceId || allGateways ? gateways.value : gateways.value.filter(({ macaddr }) => macaddr === gatewayId);
  const devices = searched.flatMap(({ pendravel }) => pendravel ?? []);
  return deviceId ? devices.filter(({ macaddr }) => macaddr === deviceId) : devices;
}

export const traitsOf = (devices: EndDeviceRecord[]): HistoryTraits => ({
  showSeconds: devices.some(({ tType = 0 }) => secondsCapable.has(tType)),
  hasVolumes: devices.some(
    ({ tType = 0, fms }) => flowMeter.has(tType) || (valveController.has(tType) && fms === 'on'),
  ),
  volDecimal: devices.some(({ tType = 0, fmt }) => smallMeter.has(tType) && fmt === 1) ? 2 : 1,
});

const smallMeter: ReadonlySet<number> = new Set([5, 10, 28]);

/** The date at the gateway, or the latest one at several gateways. If no clock is known, the phone's date. */
export function todayIn({ gatewayId, allGateways }: HistoryScope): WallTime {
  const covered = gateways.value.filter(({ macaddr }) => allGateways || macaddr === gatewayId);
  const times = covered.map((one: GatewayRecord) => gatewayTime(one)).filter((time) => time !== undefined);
  return startOfDay(times.length ? (Math.max(...times) as WallTime) : fromPhoneStamp(Date.now()));
}
