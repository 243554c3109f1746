import { ADAYMINUTES, MINDURSEC } from '@/protocol/limits';
import type { Fault } from './fault';

/** A time as it is typed: an empty field is `null`, and a device that takes whole minutes has no seconds at all. */
export interface TypedTime {
  minutes: number | null;
  seconds?: number | null;
}

export const toSeconds = ({ minutes, seconds }: TypedTime): number => (minutes ?? 0) * 60 + (seconds ?? 0);

/** The duration of one watering. */
export function durationCheck(time: TypedTime): Fault | undefined {
  const shortest = shortestTime(time);
  if (time.minutes === null) return ['durationMissing', shortest];
  if (!areSeconds(time.seconds)) return ['secondsMissing'];
  if (time.minutes > ADAYMINUTES) return ['durationOverDay'];
  return toSeconds(time) < shortest ? ['durationTooShort', shortest] : undefined;
}

/** Seconds that a valve must be open at least: it takes whole minutes, or seconds too. */
export const shortestTime = ({ seconds }: TypedTime): number => (seconds === undefined ? 60 : MINDURSEC);

/** Whether this can stand after the minutes. */
export const areSeconds = (seconds: number | null | undefined): boolean => seconds !== null && (seconds ?? 0) < 60;

/** Where a time that can't be is at fault: in its minutes, unless only the seconds can be meant. */
export const faultyPart = ({ minutes, seconds }: TypedTime): keyof TypedTime =>
  minutes !== null && (!areSeconds(seconds) || (minutes === 0 && seconds)) ? 'seconds' : 'minutes';

/** Minutes and seconds of an instant watering, whose duration travels as minutes + seconds / 100. */
export function splitDuration(duration: number): { minutes: number; seconds: number } {
  const minutes = Math.floor(duration);
  return { minutes, seconds: Math.round((duration - minutes) * 100) };
}
