import type { EndDeviceRecord } from '@/protocol/records';
import { fromPhoneStamp, MINUTE, plus, wallTime, type WallTime } from '@/services/wall-time';
import { isWatering } from './live-run';

/** Minutes until an instant watering that was put off begins; none when it has begun, or its gateway has no clock. */
export function manualModeCount(device: EndDeviceRecord, time: WallTime | undefined): number | undefined {
  const [instant] = device.manualMode ?? [];
  if (device.currentMode !== 'M' || !instant?.action || time === undefined || isWatering(device)) return undefined;
  const { Y, X, Z, H, M } = instant;
  if (!Y || !X || !Z) return undefined;
  const minutes = Math.ceil((wallTime({ Y, X, Z, H, M }) - time) / MINUTE);
  return minutes > 0 ? minutes : undefined;
}

/** Of several instant runs the one that waters now, or else the next to start. */
export function currentRun(
  device: EndDeviceRecord,
  time: WallTime | undefined,
): { index: number; waits: boolean } | undefined {
  if (time === undefined) return undefined;
  const times = runTimes(device);
  const running = times.findIndex(({ start, end }) => start < time && time < end);
  // The valve opens when the device has heard of it.
  if (running >= 0) return { index: running, waits: !isWatering(device) };
  const next = times.findIndex(({ start }, index) => index > 0 && times[index - 1].end < time && time < start);
  return next > 0 ? { index: next, waits: true } : undefined;
}

/**
 * The runs by the gateway's clock. Their stamps were read in the zone of the phone that sent them; the start of the
 * whole watering tells how far that is from this phone's.
 */
function runTimes({ manualMode, multiInst = [] }: EndDeviceRecord): { start: WallTime; end: WallTime }[] {
  if (!multiInst.length) return [];
  const { Y, X, Z, H, M } = manualMode?.[0] ?? {};
  const first = fromPhoneStamp(multiInst[0].sTs);
  const offset = Y && X && Z ? Math.round((wallTime({ Y, X, Z, H, M }) - first) / QUARTER) * QUARTER : 0;
  const timeOf = (stamp: number) => plus(first, offset + stamp - multiInst[0].sTs);
  return multiInst.map(({ sTs, eTs }) => ({ start: timeOf(sTs), end: timeOf(eTs) }));
}

/** Time zones differ by quarters of an hour; the rest is the time that a command takes. */
const QUARTER = 15 * MINUTE;
