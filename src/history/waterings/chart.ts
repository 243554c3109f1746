import { Lan, words } from '@/services/texts';
import { DAY, partsOf, twoDigits, type WallTime } from '@/services/wall-time';
import type { HistoryKind } from './days';

/** The colours of the history, the same in both appearances. */
export const historyColors = { watering: '#5DA54E', rainSkip: '#ccc', tempSkip: '#89CFF0' } as const;

/** What a screen reader says for such a colour. */
export const spokenKind = (kind: HistoryKind): string =>
  ({ watering: Lan.whW, rainSkip: Lan.whRs, tempSkip: words.lowTempSkip })[kind];

/** "09:05", or "09:05′07". */
export function durationLabel(seconds: number, showSeconds: boolean): string {
  const [H, M, S] = [seconds / 3600, (seconds % 3600) / 60, seconds % 60].map(Math.floor).map(twoDigits);
  return showSeconds ? `${H}:${M}′${S}` : `${H}:${M}`;
}

/** Day and month in the user's order. */
export function dayLabel(date: WallTime, pattern: string): string {
  const { X, Z } = partsOf(date);
  const [month, day] = [X, Z].map(twoDigits);
  return pattern === 'D' ? `${day}-${month}` : `${month}-${day}`;
}

/**
 * Whether a day lies on one of the chart's bands. Every second week has one, counted back from the last week that is
 * over. Weeks begin on Monday, and on a Sunday the present week counts as over.
 */
export function isInBand(date: WallTime, today: WallTime): boolean {
  const latestSunday = today - partsOf(today).weekday * DAY;
  const weeksAgo = Math.floor((latestSunday - date) / (7 * DAY));
  return weeksAgo >= 0 && weeksAgo % 2 === 0;
}

/**
 * The marks of the scale in whole minutes, the last one not below the longest day. Long numbers need more room, so
 * there are fewer.
 */
export function minuteMarks(longestSeconds: number): number[] {
  const minutes = Math.max(longestSeconds / 60, 1);
  const parts = minutes < 100 ? 5 : 3;
  const step = steps.find((one) => one * parts >= minutes) ?? Math.ceil(minutes / parts);
  return Array.from({ length: Math.ceil(minutes / step) + 1 }, (_, index) => index * step);
}

const steps = [1, 2, 5, 10, 15, 20, 30, 60, 120, 180, 240, 300, 600, 1200];
