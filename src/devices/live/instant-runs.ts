import type { EndDeviceRecord, InstantModeRecord } from '@/protocol/records';
import { fromPhoneStamp, MINUTE, plus, wallTime, type WallTime } from '@/services/wall-time';
import { isWatering } from './live-run';

/** When an instant watering begins, by its gateway's clock. The devices of a batch may have to wait for their start. */
export const startOf = ({ Y, X, Z, H, M }: Partial<InstantModeRecord> = {}): WallTime | undefined =>
  Y && X && Z ? wallTime({ Y, X, Z, H, M }) : undefined;

/** Minutes until an instant watering that was put off begins; undefined if it has begun, or the time isn't known. */
export function minutesToStart(device: EndDeviceRecord, time: WallTime | undefined): number | undefined {
  const [instant] = device.manualMode ?? [];
  if (device.currentMode !== 'M' || !instant?.action || time === undefined || isWatering(device)) return undefined;
  const start = startOf(instant);
  if (start === undefined) return undefined;
  const minutes = Math.ceil((start - time) / MINUTE);
  return minutes > 0 ? minutes : undefined;
}

/** The one of several instant runs that waters now, or otherwise the next to start. */
export function currentRun(
  device: EndDeviceRecord,
  time: WallTime | undefined,
): { index: number; waits: boolean } | undefined {
  if (time === undefined) return undefined;
  const times = runTimes(device);
  const running = times.findIndex(({ start, end }) => start < time && time < end);
  // A sleeping device gets its order late. Until its valve opens, the run still waits.
  if (running >= 0) return { index: running, waits: !isWatering(device) };
  const next = times.findIndex(({ start }, index) => index > 0 && times[index - 1].end < time && time < start);
  return next > 0 ? { index: next, waits: true } : undefined;
}

/**
 * The runs by the gateway's clock. Their stamps were made in the time zone of the phone that sent them. The start of
 * the whole watering is told by the gateway's clock: so it shows how far that zone is from this phone's.
 */
function runTimes({ manualMode, multiInst = [] }: EndDeviceRecord): { start: WallTime; end: WallTime }[] {
  if (!multiInst.length) return [];
  const first = fromPhoneStamp(multiInst[0].sTs);
  const start = startOf(manualMode?.[0]) ?? first;
  const offset = Math.round((start - first) / QUARTER) * QUARTER;
  const timeOf = (stamp: number) => plus(first, offset + stamp - multiInst[0].sTs);
  return multiInst.map(({ sTs, eTs }) => ({ start: timeOf(sTs), end: timeOf(eTs) }));
}

/** Time zones differ by quarters of an hour; the rest is the time that a command takes. */
const QUARTER = 15 * MINUTE;
