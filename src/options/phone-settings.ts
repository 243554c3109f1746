import { shown } from '@/app/garden/shown';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import type { DatePattern, TemperatureUnit } from '@/protocol/records';
import { setPreference } from '@/services/preferences';

// Settings that the phone keeps: every screen follows at once. The server hears of the order of dates and the unit of
// temperature when an owner next signs in, and of the others never.

/** Light, dark, or as the phone's own look. */
export const changeAppearance = (choice: 'L' | 'D' | 'F'): void => void setPreference('appearance', choice);

/** The order of day, month and year. The dates of the next waterings are checked again. */
export function changeDatePattern(pattern: DatePattern): void {
  void setPreference('DatePattern', pattern);
  warnOfWrongDates(shown.gateway);
}

/** "1" lets the week start on Monday, "0" on Sunday. */
export const changeWeekStart = (day: '0' | '1'): void => void setPreference('fDay', day);

export const changeCurrency = (code: string): void => void setPreference('currency', code);

export const changeTemperatureUnit = (unit: TemperatureUnit): void => void setPreference('tUnit', unit);
