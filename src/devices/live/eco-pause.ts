import { reactive } from 'vue';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { treeStamps, zoneOffset } from '@/services/account';
import { now } from '@/services/heartbeat';
import { isWatering } from './live-run';

/** By the ID of the device: when its pause ends by the phone's clock, as the gateway's may be unknown. */
const pauseEnds = reactive(new Map<string, number>());

/** Seconds until the next pulse of an eco watering; 0 while its report is awaited, undefined without a pause. */
export function ecoPause(device: EndDeviceRecord, moment = now.value): number | undefined {
  const end = pauseEnds.get(device.macaddr);
  if (end === undefined || device.status !== 'Connected' || isWatering(device)) return undefined;
  return Math.max(0, secondsUntil(end, moment));
}

/** Begins a pause of so many seconds; 0 ends the present one. */
export function startEcoPause(device: EndDeviceRecord, seconds: number): void {
  endEcoPause(device);
  if (seconds > 0) pauseEnds.set(device.macaddr, now.value + seconds * 1000);
}

/** Forgets a pause: the next pulse has begun, or the watering is over, replaced or out of reach. */
export function endEcoPause(device: EndDeviceRecord): void {
  device.ecoW = 0;
  pauseEnds.delete(device.macaddr);
}

/** Keeps the end of a pause, which the gateway tells by its own clock. */
export function setEcoPauseEnd(device: EndDeviceRecord, gateway: GatewayRecord, ecoW: number): void {
  device.ecoW = ecoW;
  countDownTo(device, toldEnd(device, gateway) ?? pauseEnds.get(device.macaddr));
}

/** Counts down the pauses that came with a gateway's new records. */
export function resumeEcoPauses(gateway: GatewayRecord): void {
  for (const device of gateway.pendravel ?? []) {
    countDownTo(device, gateway.status === 'Connected' ? toldEnd(device, gateway) : undefined);
  }
}

/**
 * Forgets a pause that has run out. This is called when the device reports, and when its gateway comes on screen: until
 * then the card shows 0 seconds.
 */
export const forgetPastEcoPause = (device: EndDeviceRecord): void => countDownTo(device, pauseEnds.get(device.macaddr));

/** Counts down to the end of a pause, unless that has passed: records keep the end of their last pause, however old. */
function countDownTo({ macaddr }: EndDeviceRecord, end: number | undefined): void {
  if (end !== undefined && secondsUntil(end, Date.now()) > 1) pauseEnds.set(macaddr, end);
  else pauseEnds.delete(macaddr);
}

const secondsUntil = (end: number, moment: number): number => Math.floor((end - moment) / 1000);

/** When the pause in a record ends, by the phone's clock; undefined while the gateway has no clock. */
function toldEnd({ ecoW = 0 }: EndDeviceRecord, gateway: GatewayRecord): number | undefined {
  const moment = Date.now();
  const stamp = gatewayStampAt(gateway, moment);
  return stamp === undefined ? undefined : moment + ecoW - stamp;
}

/** The gateway's wall clock in the server's stamps, as `ecoW` has it. */
function gatewayStampAt(gateway: GatewayRecord, moment: number): number | undefined {
  const told = treeStamps.gateway.get(gateway.macaddr);
  if (!told) return undefined;
  return told.stamp + moment - told.receivedAt + ((zoneOffset(gateway) ?? told.offset) - told.offset) * 1000;
}
