import { months, weekdays } from '@/plans/rules/slot-lists';
import type { LanSchedule, LanSlot, LocalMode } from '@/protocol/local';
import { noPlans, planFields, type LocalPlanFields, type LocalPlans, type LocalSlot } from './plan-records';

/** A device's plan as its gateway tells it. */
export function decodePlan(sch: LanSchedule | undefined): LocalPlanFields {
  if (!sch?.mode || !Object.hasOwn(readers, sch.mode)) return noPlans();
  return fieldsFrom(sch.mode as LocalMode, sch);
}

function fieldsFrom<Mode extends LocalMode>(mode: Mode, sch: LanSchedule): LocalPlanFields {
  const plan = readers[mode](sch);
  return plan ? planFields(mode, plan) : { ...noPlans(), currentMode: mode };
}

const readers: { [Mode in LocalMode]: (sch: LanSchedule) => LocalPlans[Mode] | undefined } = {
  M: ({ manualMode }) => manualMode && { ...manualMode, eco: false },
  T: ({ timer }) => ({ name: 'Timer', ...listsBy(weekdays, (index) => timer?.[index]) }),
  I: ({ intervalMode }) => intervalMode && { ...intervalMode, slot: slotsFrom(intervalMode.slot) },
  Y: ({ monthMode }) => listsBy(months, (index) => (index + 1 === monthMode?.month ? monthMode.slot : [])),
  O: ({ oddEvenMode }) => oddEvenMode && { date: oddEvenMode.date, slot: slotsFrom(oddEvenMode.slot) },
  D: ({ delayMode = [] }) => ({
    slot: delayMode
      .map(numbersOf)
      .filter(areNumbers(6))
      .map(([YY, X, Z, H, M, D]) => ({ Y: YY + 2000, X, Z, H, M, D, e: false })),
  }),
};

const listsBy = <Key extends string>(keys: readonly Key[], listAt: (index: number) => LanSlot[] | undefined) =>
  Object.fromEntries(keys.map((key, index) => [key, slotsFrom(listAt(index))])) as Record<Key, LocalSlot[]>;

const slotsFrom = (slots: LanSlot[] = []): LocalSlot[] =>
  slots
    .map(numbersOf)
    .filter(areNumbers(3))
    .map(([H, M, D]) => ({ H, M, D }));

const numbersOf = (slot: LanSlot): number[] => (typeof slot === 'string' ? slot.split(',') : slot).map(Number);

/** A damaged slot is left out. */
const areNumbers =
  (count: number) =>
  (numbers: number[]): boolean =>
    numbers.length >= count && numbers.slice(0, count).every(Number.isInteger);
