import type { DeviceAt } from '@/app/garden/find-device';
import type { PickedTime } from '@/app/input/time-picker';
import { takesSeconds } from '@/plans/checks/limits';
import { ecoPulses, type EcoSettings } from '@/plans/editor/eco-settings';
import { toSeconds, type TypedTime } from '@/plans/rules/durations';
import { spanOf } from '@/plans/rules/pulses';
import type { ChainRow } from '@/protocol/records';
import { DAY, MINUTE, partsOf, plus, startOfDay, type WallTime } from '@/services/wall-time';

/** When a device starts in a batch. */
export const RowStart = {
  atOnce: '0',
  /** `delay` minutes from now. */
  afterDelay: '1',
  /** `delay` minutes after the previous device that takes part has finished. */
  afterPrevious: '2',
  atTime: '3',
} as const;
export type RowStart = (typeof RowStart)[keyof typeof RowStart];

/** What one device does in a batch, as the user edits it. */
export interface BatchRow {
  /** The ID of the gateway. */
  gateway: string;
  /** The ID of the device. */
  device: string;
  /** Whether the device takes part. */
  use: boolean;
  /** The user has taken the tick away on this page: "Stop" must leave the device alone. */
  isSpared?: boolean;
  time: TypedTime;
  eco: EcoSettings;
  start: RowStart;
  /** Minutes. */
  delay: number | null;
  clock: PickedTime;
}

/** The row that a device has in a batch; an empty one where none was saved. */
export function batchRow({ gateway, device }: DeviceAt, number: number): BatchRow {
  const { use, dm, ds, eco, ecoOn, ecoOnS, ecoOff, ecoOffS, start, delay, H, M } = device.chainMode?.[number] ?? {};
  const time = (minutes: unknown, seconds: unknown): TypedTime =>
    takesSeconds(device) ? { minutes: whole(minutes), seconds: whole(seconds) ?? 0 } : { minutes: whole(minutes) };
  return {
    gateway: gateway.macaddr,
    device: device.macaddr,
    use: !!use,
    time: time(dm, ds),
    eco: { status: !!eco, on: time(ecoOn, ecoOnS), off: time(ecoOff, ecoOffS) },
    start: start ?? RowStart.atOnce,
    delay: whole(delay),
    clock: { hour: whole(H) ?? 0, min: whole(M) ?? 0 },
  };
}

/** The row as it is saved; `begins` is its start, if it takes part. */
export function savedRow(row: BatchRow, isFirst: boolean, begins?: WallTime): ChainRow {
  const { use, time, eco, start, delay, clock } = row;
  const [[dm, ds], [ecoOn, ecoOnS], [ecoOff, ecoOffS]] = [time, eco.on, eco.off].map(savedTime);
  return {
    use,
    dm,
    ds,
    eco: eco.status,
    ecoOn,
    ecoOff,
    ecoOnS,
    ecoOffS,
    start,
    delay: delay ?? undefined,
    timePickerRes: clock,
    fs: isFirst,
    ...(begins === undefined ? { H: clock.hour, M: clock.min } : dateAndTime(begins)),
  };
}

/** When a row begins by its gateway's clock, to the minute; undefined if it should follow a row, but is the first. */
export function rowBegin({ start, delay, clock }: BatchRow, now: WallTime, lastEnd?: WallTime): WallTime | undefined {
  const wait = (delay ?? 0) * MINUTE;
  if (start === RowStart.afterDelay) return toMinute(plus(now, wait));
  if (start === RowStart.afterPrevious) return lastEnd === undefined ? undefined : toMinute(plus(lastEnd, wait));
  if (start !== RowStart.atTime) return toMinute(now);
  const today = plus(startOfDay(now), (clock.hour * 60 + clock.min) * MINUTE);
  return today < toMinute(now) ? plus(today, DAY) : today;
}

/** When a row has finished, pauses included. */
export const rowEnd = (row: BatchRow, begins: WallTime): WallTime =>
  plus(begins, spanOf(toSeconds(row.time), ecoPulses(row.eco)) * 1000);

/** A time as it is saved. Without minutes, the 0 seconds that the page offers aren't saved either. */
const savedTime = ({ minutes, seconds }: TypedTime): [minutes?: number, seconds?: number] =>
  minutes === null && !seconds ? [] : [minutes ?? undefined, seconds ?? undefined];

const toMinute = (time: WallTime): WallTime => plus(time, -(time % MINUTE));

function dateAndTime(time: WallTime): Required<Pick<ChainRow, 'Y' | 'X' | 'Z' | 'H' | 'M'>> {
  const { Y, X, Z, H, M } = partsOf(time);
  return { Y, X, Z, H, M };
}

/** Other phones may have saved anything: what is no whole number counts as empty. */
const whole = (value: unknown): number | null =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 ? value : null;
