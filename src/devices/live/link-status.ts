import type { DeviceStatus, GatewayRecord } from '@/protocol/records';
import { isReachedDirectly, systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';

interface Linked {
  status: DeviceStatus;
  signal?: number;
}

/** The state of a device's link: not available while its gateway is offline, unless the app reaches that directly. */
export const linkStatus = (device: Linked, gateway: GatewayRecord | undefined): DeviceStatus =>
  gateway?.status === 'Not connected' && !isReachedDirectly(gateway) ? 'Not available' : device.status;

/** A device's link in a word, and the colour of its badge. */
export function linkLabel(status: DeviceStatus) {
  if (status === 'Connected') return { text: Lan.conn, tone: 'success' } as const;
  if (status === 'Not connected') return { text: Lan.nConn, tone: 'danger' } as const;
  return { text: Lan.nAval, tone: 'warning' } as const;
}

/** The bars of the signal icon, 20 to 100; 0 without a link. */
export function signalLevel(device: Linked, gateway: GatewayRecord | undefined): number {
  const { signal = 0 } = device;
  if (linkStatus(device, gateway) !== 'Connected') return 0;
  if (signal <= 0 || signal >= 90) return 20;
  if (signal >= 85) return 40;
  if (signal >= 75) return 60;
  return signal > 50 ? 80 : 100;
}

/** Strength of a radio signal in percent; `signal` is the magnitude in dBm, 0 when there is none. */
export function signalPercent(signal = 0): number {
  if (signal <= 0 || signal > 90) return 0;
  if (signal < 40) return 100;
  if (signal < 71) return 140 - signal;
  return signal < 81 ? 280 - 3 * signal : 360 - 4 * signal;
}

/** "(-62 dBm) 78%". */
export const signalText = (signal = 0): string => `(-${signal} dBm) ${signalPercent(signal)}%`;

export const isWeakSignal = (signal = 0): boolean => signal >= systemParameters.value.signalThreshold;
