import type { HistoryRecord } from '@/protocol/history';
import { DAY, partsOf, plus, type WallTime } from '@/services/wall-time';

/** What can have happened to a planned watering, in the order in which the history shows it. */
export const historyKinds = ['watering', 'rainSkip', 'tempSkip'] as const;
export type HistoryKind = (typeof historyKinds)[number];

/** One watering, or one that was skipped: its length is never below 0, and no number is missing. */
export interface HistoryEntry extends Pick<HistoryRecord, 'Y' | 'H' | 'M' | 'x' | 'fl'> {
  kind: HistoryKind;
  ss: number;
  D: number;
  S: number;
  /** mL; 0 where nothing was measured. */
  vol: number;
}

export interface HistoryDay {
  date: WallTime;
  /** In the order of time. */
  entries: HistoryEntry[];
  /** How long was watered, and skipped. */
  seconds: Record<HistoryKind, number>;
  /** mL watered. */
  volume: number;
}

/**
 * The days from the first to today, with what happened on each. For a gateway further east tomorrow may have begun
 * already: then that day is added.
 */
export function historyDays(records: HistoryRecord[], first: WallTime, today: WallTime): HistoryDay[] {
  const entries = withoutCopies([...records].sort(compareRecord)).map(entryOf);
  const byDay = new Map<number, HistoryEntry[]>();
  for (const entry of entries) byDay.set(entry.Y, [...(byDay.get(entry.Y) ?? []), entry]);

  const tomorrow = plus(today, DAY);
  const last = byDay.has(dayNumber(tomorrow)) ? tomorrow : today;
  const days: HistoryDay[] = [];
  for (let date = first; date <= last; date = plus(date, DAY)) days.push(sumUp(date, byDay.get(dayNumber(date)) ?? []));
  return days;
}

/**
 * Seconds and mL of all days. For skipped waterings these are the mL that were saved, estimated by the average flow.
 */
export function totalsOf(days: HistoryDay[]): Record<HistoryKind, { seconds: number; volume: number }> {
  const seconds = (kind: HistoryKind) => days.reduce((sum, day) => sum + day.seconds[kind], 0);
  const volume = days.reduce((sum, day) => sum + day.volume, 0);
  const watered = seconds('watering');
  const skipped = (kind: HistoryKind) => ({
    seconds: seconds(kind),
    volume: watered ? (volume * seconds(kind)) / watered : 0,
  });
  return { watering: { seconds: watered, volume }, rainSkip: skipped('rainSkip'), tempSkip: skipped('tempSkip') };
}

/** A date as the number YYYYMMDD. */
export function dayNumber(date: WallTime): number {
  const { Y, X, Z } = partsOf(date);
  return Y * 10_000 + X * 100 + Z;
}

export const secondsOf = ({ D, S }: Pick<HistoryEntry, 'D' | 'S'>): number => D * 60 + S;

const compareRecord = (a: HistoryRecord, b: HistoryRecord): number =>
  a.Y - b.Y || a.H - b.H || a.M - b.M || number(a.ss) - number(b.ss);

/** The server may hold a watering twice, maybe with different volumes: so these are not compared. */
function withoutCopies(records: HistoryRecord[]): HistoryRecord[] {
  const seen = new Set<string>();
  return records.filter(({ mac, Y, H, M, ss, D, S }) => {
    const key = [mac, Y, H, M, number(ss), number(D), number(S)].join('-');
    return !seen.has(key) && seen.add(key);
  });
}

function entryOf(record: HistoryRecord): HistoryEntry {
  const { Y, H, M, x, fl } = record;
  const [D, S] = [number(record.D), number(record.S)];
  const length = secondsOf({ D, S });
  // Length 0 has two meanings: with a reason (`fl`) the watering was skipped for rain, without one it took less than a
  // minute.
  const kind = record.st ? 'tempSkip' : length < 0 || (!length && fl) ? 'rainSkip' : 'watering';
  const vol = kind === 'watering' ? Math.max(number(record.vol), 0) : 0;
  return { kind, Y, H, M, ss: number(record.ss), D: Math.abs(D), S: Math.abs(S), vol, x, fl };
}

function sumUp(date: WallTime, entries: HistoryEntry[]): HistoryDay {
  const seconds = { watering: 0, rainSkip: 0, tempSkip: 0 };
  for (const entry of entries) seconds[entry.kind] += secondsOf(entry);
  return { date, entries, seconds, volume: entries.reduce((sum, { vol }) => sum + vol, 0) };
}

/** Records may lack a number, or hold a damaged one: both count as 0. */
const number = (value: unknown): number => Number(value) || 0;
