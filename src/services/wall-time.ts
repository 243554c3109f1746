/**
 * A gateway's wall clock: milliseconds whose UTC fields read as the gateway's local date and time. Neither the phone's
 * zone nor its summer time can touch it. Only this file converts.
 */
export type WallTime = number & { readonly __wall: unique symbol };

/** Date and time as plans and commands carry them: full year, month 1 to 12, day, hour, minute. */
export interface DateTimeParts {
  Y: number;
  X: number;
  Z: number;
  H: number;
  M: number;
}

export const MINUTE = 60_000;
export const DAY = 24 * 60 * MINUTE;

export const wallTime = (parts: Partial<DateTimeParts> & { Y: number; X: number; Z: number }): WallTime =>
  Date.UTC(parts.Y, parts.X - 1, parts.Z, parts.H ?? 0, parts.M ?? 0) as WallTime;

export function partsOf(time: WallTime): DateTimeParts & { S: number; weekday: number } {
  const date = new Date(time);
  return {
    Y: date.getUTCFullYear(),
    X: date.getUTCMonth() + 1,
    Z: date.getUTCDate(),
    H: date.getUTCHours(),
    M: date.getUTCMinutes(),
    S: date.getUTCSeconds(),
    /** 0 is Sunday. */
    weekday: date.getUTCDay(),
  };
}

export const plus = (time: WallTime, ms: number): WallTime => (time + ms) as WallTime;

export const startOfDay = (time: WallTime): WallTime => (time - (time % DAY)) as WallTime;

/** The wall clock that a gateway shows at a moment of real time; offsets in seconds east of UTC. */
export const wallTimeAt = (moment: number, offsetSeconds: number): WallTime =>
  (moment + offsetSeconds * 1000) as WallTime;

/**
 * A wall clock as a stamp that other phones read in their own zone, as a run's start and end are sent: ms whose
 * phone-local fields are that clock.
 */
export function toPhoneStamp(time: WallTime): number {
  const { Y, X, Z, H, M, S } = partsOf(time);
  return new Date(Y, X - 1, Z, H, M, S).getTime();
}

export function fromPhoneStamp(stamp: number): WallTime {
  const date = new Date(stamp);
  return Date.UTC(
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
  ) as WallTime;
}

/** A month, day, hour or minute with its leading zero. */
export const twoDigits = (value: number): string => String(value).padStart(2, '0');
