import { LAST_MINUTE_OF_DAY, MINDURSEC } from '@/protocol/limits';
import type { Fault } from './fault';

/** A time as it is typed: an empty field is `null`, and a device that takes whole minutes has no seconds at all. */
export interface TypedTime {
  minutes: number | null;
  seconds?: number | null;
}

export const toSeconds = ({ minutes, seconds }: TypedTime): number => (minutes ?? 0) * 60 + (seconds ?? 0);

/** Checks the duration of one watering. */
export function durationFault(time: TypedTime): Fault | undefined {
  const shortest = shortestTime(time);
  if (time.minutes === null) return ['durationMissing', shortest];
  if (!areSeconds(time.seconds)) return ['secondsMissing'];
  if (time.minutes > LAST_MINUTE_OF_DAY) return ['durationOverDay'];
  return toSeconds(time) < shortest ? ['durationTooShort', shortest] : undefined;
}

/** The shortest watering in seconds. It depends on whether the device takes seconds, or only whole minutes. */
export const shortestTime = ({ seconds }: TypedTime): number => (seconds === undefined ? 60 : MINDURSEC);

/** Whether a number can stand as the seconds after the minutes. */
export const areSeconds = (seconds: number | null | undefined): boolean => seconds !== null && (seconds ?? 0) < 60;

/** Which part of a refused time is at fault: the minutes, unless only the seconds can be meant. */
export const faultyPart = ({ minutes, seconds }: TypedTime): keyof TypedTime =>
  minutes !== null && (!areSeconds(seconds) || (minutes === 0 && seconds)) ? 'seconds' : 'minutes';

/** Minutes and seconds of an instant watering, whose duration travels as minutes + seconds / 100. */
export function splitDuration(duration: number): { minutes: number; seconds: number } {
  const minutes = Math.floor(duration);
  return { minutes, seconds: Math.round((duration - minutes) * 100) };
}
