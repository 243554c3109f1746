import { ADAYMINUTES, ADAYSECONDS, MINDURSEC } from '@/protocol/limits';
import { areSeconds, shortestTime, toSeconds, type TypedTime } from './durations';
import type { Fault } from './fault';

/** Seconds of a pulse and of the pause after it. */
export interface Pulses {
  on: number;
  off: number;
}

/** On and off take so long together that at most four pulses begin in a minute. */
const SHORTEST_CYCLE = 15;

/** The times of an eco watering by themselves; the shortest pause depends on the device. */
export function ecoCheck({ on, off }: { on: TypedTime; off: TypedTime }, shortestPause: number): Fault | undefined {
  return (
    timeCheck(on) ??
    (toSeconds(on) < MINDURSEC ? ['pulseTooShort', MINDURSEC] : undefined) ??
    timeCheck(off) ??
    (toSeconds(off) < shortestPause ? ['pauseTooShort', shortestPause] : undefined) ??
    (toSeconds(on) + toSeconds(off) < SHORTEST_CYCLE ? ['pulsesTooFrequent'] : undefined)
  );
}

/** Whether a watering of so many seconds can be cut into these pulses; one that starts at a time ends on that day. */
export function pulseCheck(length: number, pulses: Pulses, mostPulses: number, start = 0): Fault | undefined {
  const count = pulseCount(length, pulses);
  const last = length - (count - 1) * pulses.on;
  if (pulses.on > length) return ['pulseOverDuration'];
  if (spanOf(length, pulses) > ADAYSECONDS) return ['pulsesOverDay'];
  if (start + spanOf(length, pulses) > ADAYSECONDS) return ['pulsesEndNextDay'];
  if (last < MINDURSEC) return ['lastPulseTooShort', last];
  return count > mostPulses ? ['tooManyPulses', mostPulses] : undefined;
}

export const pulseCount = (length: number, { on }: Pulses): number => Math.ceil(length / on);

/** Seconds from the first drop to the last, pauses included. */
export const spanOf = (length: number, pulses?: Pulses): number =>
  pulses ? length + (pulseCount(length, pulses) - 1) * pulses.off : length;

function timeCheck(time: TypedTime): Fault | undefined {
  const { minutes, seconds } = time;
  const isMissing = minutes === null || minutes > ADAYMINUTES || (seconds === undefined && minutes < 1);
  if (isMissing) return ['ecoTimeMissing', shortestTime(time)];
  return areSeconds(seconds) ? undefined : ['ecoSecondsMissing'];
}
