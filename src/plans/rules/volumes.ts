import { LAST_MINUTE_OF_DAY } from '@/protocol/limits';
import type { VolumeUnit } from '@/protocol/users';
import type { Fault } from './fault';

/** Smallest and largest volume of one watering, in litres and in US gallons. */
const limits: Record<VolumeUnit, [min: number, max: number]> = { L: [1, 60_000], G: [0.3, 16_000] };

export function volumeFault(volume: number | null, unit: VolumeUnit): Fault | undefined {
  const [min, max] = limits[unit];
  if (volume === null) return ['volumeMissing'];
  if (volume < min) return ['volumeTooSmall', min];
  return volume > max ? ['volumeTooLarge', max] : undefined;
}

/** Checks the fail-safe time: the minutes after which a watering by volume ends at the latest. */
export function failSafeFault(minutes: number | null): Fault | undefined {
  if (minutes === null) return ['failSafeMissing'];
  if (minutes < 1) return ['failSafeTooShort'];
  return minutes > LAST_MINUTE_OF_DAY ? ['failSafeTooLong'] : undefined;
}
