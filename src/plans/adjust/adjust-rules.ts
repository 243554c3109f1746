import type { Stretch } from '@/plans/rules/pulses';
import { LAST_MINUTE_OF_DAY, LAST_SECOND_OF_DAY, MINDURSEC } from '@/protocol/limits';

/** By how much all waterings of a plan are longer. A negative offset makes them shorter. */
export interface Adjustment {
  /** True for percent, false for minutes. */
  adjTy: boolean;
  offset: number;
}

/** How long a watering becomes. Adjusted by minutes, it keeps its seconds, and ends at 23:59 at the latest. */
export function adjustedLength({ start, length }: Stretch, { adjTy, offset }: Adjustment, inSeconds: boolean): number {
  if (adjTy) return inWhole(inSeconds, Math.floor((length * (100 + offset)) / 100));
  const seconds = length % 60;
  const minutes = Math.min((length - seconds) / 60 + offset, LAST_MINUTE_OF_DAY - start / 60);
  return Math.max(minutes, seconds ? 0 : 1) * 60 + seconds;
}

/** How long a watering was before it was adjusted. If several lengths are possible, this is the shortest. */
export function baseLength(length: number, { adjTy, offset }: Adjustment, inSeconds: boolean): number {
  const unit = inSeconds ? 1 : 60;
  if (adjTy) return Math.ceil(((length / unit) * 100) / (100 + offset)) * unit;
  return Math.max(length - offset * 60, length % 60 || 60);
}

/** How far the waterings of a plan can be adjusted together; their lengths are those without any adjustment. */
export function offsetLimits(slots: Stretch[], adjTy: boolean, inSeconds: boolean): { floor: number; ceil: number } {
  if (!slots.length) return { floor: 0, ceil: 0 };
  const [floor, ceil] = adjTy ? percentLimits(slots, inSeconds) : minuteLimits(slots);
  return { floor: Math.min(floor, 0) || 0, ceil: Math.max(ceil, 0) };
}

/** The shortest watering stays long enough for its valve, and no watering runs on after midnight. */
function percentLimits(slots: Stretch[], inSeconds: boolean): [floor: number, ceil: number] {
  const least = inSeconds ? MINDURSEC : 60;
  const shortest = Math.max(least, Math.min(...slots.map(({ length }) => length)));
  const rooms = slots.map(({ start, length }) => Math.floor(((LAST_SECOND_OF_DAY - start - length) * 100) / length));
  return [-Math.floor(((shortest - least) * 100) / shortest), Math.min(200, ...rooms)];
}

/**
 * No slot gets shorter than a minute. All can grow by the length of the longest one, or only by the time that is left
 * until midnight if a slot can't double.
 */
function minuteLimits(slots: Stretch[]): [floor: number, ceil: number] {
  const minutes = slots.map(({ length }) => Math.floor(length / 60));
  const rooms = slots.map(({ start }, index) => LAST_MINUTE_OF_DAY - start / 60 - minutes[index]);
  const tight = rooms.filter((room, index) => minutes[index] > room);
  return [1 - Math.min(...minutes), tight.length ? Math.min(...tight) : Math.max(...minutes)];
}

const inWhole = (inSeconds: boolean, length: number): number => (inSeconds ? length : length - (length % 60));
