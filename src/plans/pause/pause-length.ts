import { isBetween } from '@/app/input/ask-for-number';
import { roundToTenths } from '@/app/values/rounding';
import { ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { clockText, weekdayText } from '@/services/gateway-clock';
import { preferences } from '@/services/preferences';
import { MINUTE, partsOf, plus, twoDigits, type WallTime } from '@/services/wall-time';

/** Hours that everybody can choose from. */
export const pausePresets = [6, 12, 24, 48];

/**
 * How long a plan pauses, in hours: a preset, which may be `ENDLESS_PAUSE`, or the user's own time. That is kept even
 * if a preset is chosen.
 */
export interface PauseLength {
  preset?: number;
  own: number;
}

const FIRST_OWN = 72;
const SHORTEST = 0.1;

export interface PauseHoursProps {
  last: number;
  close: (hours?: number) => void;
}

/** What was chosen for this device the last time. */
export function lastLength({ pauseDur, selfPauseDur, pdType }: EndDeviceRecord): PauseLength {
  const isPreset = pdType === 0 && !!pauseDur && [...pausePresets, ENDLESS_PAUSE].includes(pauseDur);
  return { preset: isPreset ? pauseDur : undefined, own: selfPauseDur && selfPauseDur > 0 ? selfPauseDur : FIRST_OWN };
}

export const hoursOf = ({ preset, own }: PauseLength): number => preset ?? own;

/** Whether a pause can last as many hours as typed, and the number as it then stands in the field. */
export function checkHours(typed: number | null): { isValid: boolean; hours: number | null } {
  const isValid = isBetween(typed, SHORTEST, systemParameters.value.maxPauseDur);
  return { isValid, hours: typed && roundToTenths(typed) };
}

/** When a pause ends, such as "8/3/2024, Fri, 09:07"; for one without an end, when it began. */
export function pauseEndText(gateway: GatewayRecord, time: WallTime, hours: number): string {
  if (hours < 0) return clockText(gateway);
  const end = plus(time, Math.round(hours * 60) * MINUTE);
  const { Y, X, Z, H, M } = partsOf(end);
  const date = { D: [Z, X, Y], M: [X, Z, Y], Y: [Y, X, Z] }[preferences.DatePattern] ?? [Y, X, Z];
  const clock = [H, M].map(twoDigits).join(':');
  return [date.join('/'), weekdayText(end), clock].join(', ');
}
