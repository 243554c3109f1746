import { LAST_MINUTE_OF_DAY } from '@/protocol/limits';
import type { HomeSchedule, LocalMode } from '@/protocol/local';
import { months, weekdays } from '@/protocol/plans';
import type { DurationSlot } from '@/protocol/records';
import { noPlans, planFields, type LocalPlanFields, type LocalPlans } from './plan-records';

/** A device's plan as its gateway tells it. What is damaged is left out. */
export function decodePlan(sch: HomeSchedule | undefined): LocalPlanFields {
  if (sch?.mode === 'Z') return { ...noPlans(), currentMode: 'Z' };
  if (!sch?.mode || !Object.keys(readers).includes(sch.mode)) return noPlans();
  return fieldsFrom(sch.mode as LocalMode, sch);
}

function fieldsFrom<Mode extends LocalMode>(mode: Mode, sch: HomeSchedule): LocalPlanFields {
  const plan = readers[mode](sch);
  return plan ? planFields(mode, plan) : { ...noPlans(), currentMode: mode };
}

const readers: { [Mode in LocalMode]: (sch: HomeSchedule) => LocalPlans[Mode] | undefined } = {
  M: ({ manualMode: told }) =>
    told && { action: !!told.action, ...numbersIn(told, 'duration', 'Y', 'X', 'Z', 'H', 'M') },
  T: ({ timer }) => ({ name: 'Timer', ...listsBy(weekdays, (index) => timer?.[index]) }),
  I: ({ intervalMode: told }) => told && { ...numbersIn(told, 'interval', 'Y', 'X', 'Z'), slot: slotsFrom(told.slot) },
  Y: ({ monthMode: told }) => listsBy(months, (index) => (index + 1 === told?.month ? told.slot : [])),
  O: ({ oddEvenMode: told }) => told && { date: !!told.date, slot: slotsFrom(told.slot) },
  D: ({ delayMode }) => ({
    slot: rowsIn(delayMode, [...dateRanges, ...slotRanges]).map(([YY, X, Z, H, M, D]) => ({
      Y: YY + 2000,
      X,
      Z,
      H,
      M,
      D,
      e: false,
    })),
  }),
};

type Range = [least: number, most: number];

/** Year less 2000, month, day; hour, minute, duration. */
const dateRanges: Range[] = [[0, 99], [1, 12], [1, 31]]; // prettier-ignore
const slotRanges: Range[] = [[0, 23], [0, 59], [1, LAST_MINUTE_OF_DAY]]; // prettier-ignore

const numbersIn = <Key extends string>(told: Record<NoInfer<Key>, unknown>, ...keys: Key[]) =>
  Object.fromEntries(keys.map((key) => [key, Number(told[key]) || 0])) as Record<Key, number>;

const listsBy = <Key extends string>(keys: readonly Key[], listAt: (index: number) => unknown) =>
  Object.fromEntries(keys.map((key, index) => [key, slotsFrom(listAt(index))])) as Record<Key, DurationSlot[]>;

const slotsFrom = (slots: unknown): DurationSlot[] => rowsIn(slots, slotRanges).map(([H, M, D]) => ({ H, M, D }));

/** The numbers of each slot. One whose first numbers aren't within these ranges is left out. */
const rowsIn = (slots: unknown, ranges: Range[]): number[][] =>
  (Array.isArray(slots) ? slots : [])
    .map((slot) => String(slot).split(',').map(wholeNumber))
    .filter((row) => ranges.every(([least, most], index) => row[index] >= least && row[index] <= most));

const wholeNumber = (text: string): number => (/^\s*\d+\s*$/.test(text) ? Number(text) : NaN);
