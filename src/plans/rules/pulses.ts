import { LAST_MINUTE_OF_DAY, LAST_SECOND_OF_DAY, MINDURSEC } from '@/protocol/limits';
import { areSeconds, shortestTime, toSeconds, type TypedTime } from './durations';
import type { Fault } from './fault';

/** Seconds of a pulse and of the pause after it. */
export interface Pulses {
  on: number;
  off: number;
}

/** A watering on a day, in seconds. */
export interface Stretch {
  start: number;
  length: number;
}

/** The shortest time in seconds from one pulse to the next: at most four begin in a minute. */
const SHORTEST_CYCLE = 15;

/** No more pulses fit into a day. */
export const MOST_DAILY_PULSES = (24 * 60 * 60) / SHORTEST_CYCLE;

export interface TypedPulses {
  on: TypedTime;
  off: TypedTime;
}

export const toPulses = ({ on, off }: TypedPulses): Pulses => ({ on: toSeconds(on), off: toSeconds(off) });

/** Checks the times of an eco watering by themselves. The shortest pause depends on the device. */
export function pulseTimesFault({ on, off }: TypedPulses, shortestPause: number): Fault | undefined {
  return (
    unfinishedTimeFault(on) ??
    (toSeconds(on) < MINDURSEC ? ['pulseTooShort', MINDURSEC] : undefined) ??
    unfinishedTimeFault(off) ??
    (toSeconds(off) < shortestPause ? ['pauseTooShort', shortestPause] : undefined) ??
    (toSeconds(on) + toSeconds(off) < SHORTEST_CYCLE ? ['pulsesTooFrequent'] : undefined)
  );
}

/**
 * Checks whether a watering of so many seconds can be cut into these pulses. With a `start` it must also end on the
 * same day.
 */
export function pulseFault(length: number, pulses: Pulses, mostPulses: number, start = 0): Fault | undefined {
  const slot = { start, length };
  return (
    pulseLengthFault(slot, pulses) ??
    (spanOf(length, pulses) > LAST_SECOND_OF_DAY ? ['pulsesOverDay'] : undefined) ??
    nextDayFault(slot, pulses) ??
    lastPulseFault(slot, pulses) ??
    (pulseCount(length, pulses) > mostPulses ? ['tooManyPulses', mostPulses] : undefined)
  );
}

export const pulseLengthFault = ({ length }: Pick<Stretch, 'length'>, pulses?: Pulses): Fault | undefined =>
  pulses && pulses.on > length ? ['pulseOverDuration'] : undefined;

/** A valve doesn't open for a second or two. */
export function lastPulseFault({ length }: Pick<Stretch, 'length'>, pulses?: Pulses): Fault | undefined {
  const last = pulses ? length - (pulseCount(length, pulses) - 1) * pulses.on : MINDURSEC;
  return last < MINDURSEC ? ['lastPulseTooShort', last] : undefined;
}

export const nextDayFault = (slot: Stretch, pulses?: Pulses): Fault | undefined =>
  stretchEnd(slot, pulses) > LAST_SECOND_OF_DAY ? [pulses ? 'pulsesEndNextDay' : 'endsNextDay'] : undefined;

export const stretchEnd = ({ start, length }: Stretch, pulses?: Pulses): number => start + spanOf(length, pulses);

export const pulseCount = (length: number, { on }: Pulses): number => Math.ceil(length / on);

/** Seconds from the first drop to the last, pauses included. */
export const spanOf = (length: number, pulses?: Pulses): number =>
  pulses ? length + (pulseCount(length, pulses) - 1) * pulses.off : length;

/** Checks the time of a pulse or of a pause: whether it is complete, not yet whether it is long enough. */
export function unfinishedTimeFault(time: TypedTime): Fault | undefined {
  const { minutes, seconds } = time;
  const isMissing = minutes === null || minutes > LAST_MINUTE_OF_DAY || (seconds === undefined && minutes < 1);
  if (isMissing) return ['ecoTimeMissing', shortestTime(time)];
  return areSeconds(seconds) ? undefined : ['ecoSecondsMissing'];
}
