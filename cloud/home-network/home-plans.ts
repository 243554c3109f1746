/*
 * Converts between the plans in a device's record and the plain slots that its gateway exchanges.
 * On the way out, toldPlan picks the plan of the current mode and rowsOf breaks its slots into
 * rows, eco pulses included. On the way in, takenPlan has numbersOf check the rows, and the record
 * builders add defaults for what a phone doesn't send. Neither changes the device: takenPlan
 * returns just the fields to merge.
 */
import type { HomePlan, HomeSchedule, HomeSlot } from '../../src/protocol/local.ts';
import { months, weekdays } from '../../src/protocol/plans.ts';
import type { CalendarSlot, DurationSlot, EcoFields, EndDeviceRecord } from '../../src/protocol/records.ts';
import { intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan } from '../records.ts';

/** What decides how a gateway writes plans. */
export interface Dialect {
  /** Slots are texts, else lists of numbers. */
  asText: boolean;
  /** The present month, 1 to 12. */
  month: number;
}

/** The plan in force as its gateway tells it: plain slots in whole minutes, without names. */
export function toldPlan(device: EndDeviceRecord, { asText, month }: Dialect): HomeSchedule {
  // The defaults turn a missing plan into an empty list. As text, the row 5, 30, 12 becomes
  // "5,30,12".
  const write = (slots: Partial<CalendarSlot>[] = [], eco: Partial<EcoFields> = {}): HomeSlot[] =>
    slots.flatMap((slot) => rowsOf(slot, eco)).map((row) => (asText ? row.join() : row));
  const mode = device.currentMode;
  switch (mode) {
    case 'T': {
      const plan = device.timerMode[device.timerIndex];
      return { mode, timer: weekdays.map((day) => write(plan?.[day], plan)) };
    }
    case 'D':
      return {
        mode,
        delayMode: write(device.delayMode, { eco: device.dEco, ecoOn: device.dEcoOn, ecoOff: device.dEcoOff }),
      };
    case 'O': {
      const [plan] = device.oddEvenMode;
      return { mode, oddEvenMode: { date: plan.date, slot: write(plan.slot, plan) } };
    }
    case 'I': {
      // The plan marked `act` wins; if none is marked, the first one counts.
      const plan = device.intervalMode.find(({ act }) => act) ?? device.intervalMode[0];
      const { interval, Y = 0, X = 0, Z = 0 } = plan;
      return { mode, intervalMode: { interval, Y, X, Z, slot: write(plan.slot, plan) } };
    }
    case 'Y': {
      const plan = device.monthMode?.[0];
      // Just the present month is told: month 3 reads `months[2]`.
      return { mode, monthMode: { month, slot: write(plan?.[months[month - 1]], plan) } };
    }
    case 'M': {
      const { action, duration, Y = 0, X = 0, Z = 0, H = 0, M = 0 } = device.manualMode[0];
      return { mode, manualMode: { action, duration, Y, X, Z, H, M } };
    }
    default:
      return { mode };
  }
}

/** What a plan from a phone changes in a device's record. Throws when the gateway can't read it. */
export function takenPlan(
  device: EndDeviceRecord,
  sch: HomePlan & HomeSchedule,
  dialect: Dialect,
): Partial<EndDeviceRecord> {
  const read = (items: HomeSlot[] = []) => slotsOf(items, dialect);
  switch (sch.mode) {
    case 'T': {
      // An index past the end is cut to the length, so a new plan is appended without a gap: with
      // two plans stored, 5 becomes 2.
      const timerIndex = Math.min(sch.timerIndex ?? 0, device.timerMode.length);
      const days = Object.fromEntries(weekdays.map((day, index) => [day, read(sch.timer![index])]));
      const timerMode = [...device.timerMode];
      timerMode[timerIndex] = sevenDayPlan({ name: 'Timer', ...days });
      return { timerMode, timerIndex };
    }
    case 'D': {
      const rows = sch.delayMode!.map((item) => numbersOf(item, 6, dialect));
      // Eco goes off because pulses arrive as rows of their own, and rowsOf would split them
      // again. A YY of 26 becomes 2026, the reverse of what rowsOf does.
      return { dEco: false, delayMode: rows.map(([YY, X, Z, H, M, D]) => ({ Y: 2000 + YY, X, Z, H, M, D, e: false })) };
    }
    case 'O':
      return { oddEvenMode: [oddEvenPlan({ date: sch.oddEvenMode!.date, slot: read(sch.oddEvenMode!.slot) })] };
    case 'I':
      return { intervalMode: [intervalPlan({ ...sch.intervalMode, slot: read(sch.intervalMode!.slot), act: true })] };
    case 'Y':
      return { monthMode: [monthPlan({ [months[sch.monthMode!.month - 1]]: read(sch.monthMode!.slot) })] };
    case 'M': {
      const { action, duration, Y, X, Z, H, M } = sch.manualMode!;
      return { manualMode: [{ action, duration, Y, X, Z, H, M, wType: 'd' }] };
    }
  }
}

export const slotsOf = (items: HomeSlot[], dialect: Dialect): DurationSlot[] =>
  items.map((item) => numbersOf(item, 3, dialect)).map(([H, M, D]) => ({ H, M, D }));

function numbersOf(item: HomeSlot, count: number, { asText }: Dialect): number[] {
  const numbers = typeof item === 'string' ? item.split(',').map((text) => Number.parseInt(text, 10)) : item;
  // The last number needed is the duration and must be above zero, so "5,30,0" is refused. Numbers
  // beyond `count` pass, and the callers drop them.
  const isSound = numbers.length >= count && numbers.every(Number.isInteger) && numbers[count - 1] > 0;
  if (!isSound || asText !== (typeof item === 'string')) throw new Error('No slot for this firmware');
  return numbers;
}

/** The rows of a slot: with eco watering there is one for each pulse. */
function rowsOf({ Y, X = 0, Z = 0, H = 0, M = 0, D = 0 }: Partial<CalendarSlot>, eco: Partial<EcoFields>): number[][] {
  // Without eco the whole duration is one row. A pulse of 0 would never use up the duration, and
  // the loop below wouldn't end, hence the 1.
  const on = eco.eco ? eco.ecoOn || 1 : D;
  const rows: number[][] = [];
  // Counts in minutes from midnight: 12 minutes from 05:30, with pulses of 5 and pauses of 3, give
  // 5 at 05:30, 5 at 05:38 and 2 at 05:46.
  for (let start = H * 60 + M, left = D; left > 0; start += on + (eco.ecoOff || 1), left -= on) {
    rows.push([...(Y ? [Y - 2000, X, Z] : []), Math.floor(start / 60), start % 60, Math.min(on, left)]);
  }
  return rows;
}
