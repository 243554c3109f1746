import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { treeStamps, zoneOffset } from '@/services/nexora';
import { isWatering } from './live-run';

/** Seconds until the next pulse of an eco watering; 0 while its report is awaited, none without a pause. */
export function ecoPause(device: EndDeviceRecord, gateway: GatewayRecord, moment = now.value): number | undefined {
  if (!device.ecoW || gateway.status !== 'Connected' || device.status !== 'Connected') return undefined;
  if (isWatering(device)) return undefined;
  const left = secondsLeft(device, gateway, moment);
  return left === undefined ? undefined : Math.max(0, left);
}

/** A pause of so many seconds begins; 0 ends the present one. */
export function startEcoPause(device: EndDeviceRecord, gateway: GatewayRecord, seconds: number): void {
  const stamp = calcGTs(gateway, now.value);
  device.ecoW = seconds > 0 && stamp !== undefined ? stamp + seconds * 1000 : 0;
}

/** Records keep the end of their last pause, however old. */
export function forgetPastEcoPause(device: EndDeviceRecord, gateway: GatewayRecord): void {
  if (device.ecoW && (secondsLeft(device, gateway, Date.now()) ?? 0) <= 1) device.ecoW = 0;
}

function secondsLeft({ ecoW = 0 }: EndDeviceRecord, gateway: GatewayRecord, moment: number): number | undefined {
  const stamp = calcGTs(gateway, moment);
  return stamp === undefined ? undefined : Math.floor((ecoW - stamp) / 1000);
}

/** The gateway's wall clock in the server's stamps, as `ecoW` has it. */
function calcGTs(gateway: GatewayRecord, moment: number): number | undefined {
  const told = treeStamps.gateway.get(gateway.macaddr);
  if (!told) return undefined;
  return told.stamp + moment - told.receivedAt + ((zoneOffset(gateway) ?? told.offset) - told.offset) * 1000;
}
