import { longestInterval } from '@/plans/checks/limits';
import { weekdays } from '@/protocol/plans';
import type { MonthKey, WeekdayKey } from '@/protocol/records';
import { preferences } from '@/services/preferences';
import { Lan } from '@/services/texts';

/** The days in the order that the user's week has. */
export const usersWeek = (): readonly WeekdayKey[] =>
  preferences.fDay === '1' ? weekdays : ['Su', ...weekdays.slice(0, -1)];

/** The name of a weekday or a month; empty for any other list. */
export const shortName = (list: string): string => nameOf(list, 0);
export const fullName = (list: string): string => nameOf(list, 1);

/** "Single Day", "2 Days" … for the intervals from 1 day on. */
export const intervalNames = (): string[] =>
  Array.from({ length: longestInterval }, (_, index) => Lan[`i${index}` as 'i0']);

const nameOf = (list: string, length: 0 | 1): string => (list in keys ? Lan[keys[list as Key][length]].trim() : '');

type Key = WeekdayKey | MonthKey;

const keys = {
  Mo: ['Mon', 'mon'],
  Tu: ['Tue', 'tue'],
  We: ['Wed', 'wed'],
  Th: ['Thu', 'thu'],
  Fr: ['Fri', 'fri'],
  Sa: ['Sat', 'sat'],
  Su: ['Sun', 'sun'],
  Jan: ['mjan', 'jan'],
  Feb: ['mfeb', 'feb'],
  Mar: ['mmar', 'mar'],
  Apr: ['mapr', 'apr'],
  May: ['mmay', 'may'],
  Jun: ['mjun', 'jun'],
  Jul: ['mjul', 'jul'],
  Aug: ['maug', 'aug'],
  Sep: ['msep', 'sep'],
  Oct: ['moct', 'oct'],
  Nov: ['mnov', 'nov'],
  Dec: ['mdec', 'dec'],
} as const satisfies Record<Key, readonly [short: string, full: string]>;
