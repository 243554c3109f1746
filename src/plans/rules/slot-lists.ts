import type { ModeLetter } from '@/protocol/device-types';
import type {
  CalendarSlot,
  EcoFields,
  EndDeviceRecord,
  MonthKey,
  WateringSlot,
  WateringType,
  WeekdayKey,
} from '@/protocol/records';
import type { Pulses } from './pulses';

/** A plan of any mode, as all rules see it. */
export interface PlanLists {
  /** Slots that may meet on one day stand in one list. */
  lists: SlotList[];
  /** How eco watering cuts each slot. */
  pulses?: Pulses;
}

export interface SlotList {
  /** Weekday, month or date; empty where all watering days are alike. */
  key: string;
  slots: { start: number; length: number }[];
}

export const weekdays: readonly WeekdayKey[] = ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'];
export const months: readonly MonthKey[] = [
  ...(['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun'] as const),
  ...(['Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'] as const),
];

/** The plans of a mode that a device keeps to, or would keep to: several only in interval mode. */
export function plansInForce(device: EndDeviceRecord, mode: ModeLetter): PlanLists[] {
  switch (mode) {
    case 'T': {
      const plan = device.timerMode[device.timerIndex];
      return plan ? [planLists(plan, weekdays)] : [];
    }
    case 'D':
      return [calendarLists(device)];
    case 'O':
      return device.oddEvenMode.slice(0, 1).map((plan) => planLists(plan));
    case 'I': {
      // Older gateways know one interval plan, and don't mark it.
      const active = device.intervalMode.filter(({ act }, _, { length }) => act || length === 1);
      return active.map((plan) => planLists(plan));
    }
    case 'Y':
      return (device.monthMode ?? []).slice(0, 1).map((plan) => planLists(plan, months));
    default:
      return [];
  }
}

type Settings = Partial<EcoFields> & { wType?: WateringType };

/** A plan keeps its slots in one list, or in one for each weekday or month. */
export function planLists(plan: Settings & { slot: WateringSlot[] }): PlanLists;
export function planLists<Key extends string>(
  plan: Settings & Record<Key, WateringSlot[]>,
  keys: readonly Key[],
): PlanLists;
export function planLists(plan: Settings, keys?: readonly string[]): PlanLists {
  const slotsOf = plan as Record<string, WateringSlot[] | undefined>;
  const lists = keys ? keys.map((key) => listOf(key, slotsOf[key])) : [listOf('', slotsOf.slot)];
  return { lists, pulses: pulsesOf(plan) };
}

/** The calendar plan's settings stand in the device's own record. */
export function calendarLists(device: EndDeviceRecord): PlanLists {
  const dates = new Map<string, CalendarSlot[]>();
  for (const slot of device.delayMode) {
    const date = [slot.Y, slot.X, slot.Z].join('-');
    dates.set(date, [...(dates.get(date) ?? []), slot]);
  }
  const { dwType: wType, dEco: eco, dEcoOn: ecoOn, dEcoOff: ecoOff, dEcoOnS: ecoOnS, dEcoOffS: ecoOffS } = device;
  const lists = [...dates].map(([date, slots]) => listOf(date, slots));
  return { lists, pulses: pulsesOf({ wType, eco, ecoOn, ecoOff, ecoOnS, ecoOffS }) };
}

/** None where a watering runs in one piece, as every watering by volume does. */
export function pulsesOf({ wType, eco, ecoOn, ecoOnS, ecoOff, ecoOffS }: Settings): Pulses | undefined {
  const on = secondsOf(ecoOn, ecoOnS);
  return eco && on && wType !== 'v' ? { on, off: secondsOf(ecoOff, ecoOffS) } : undefined;
}

const listOf = (key: string, slots: WateringSlot[] = []): SlotList => ({
  key,
  slots: slots.map(({ H, M, D, S, fsDur }) => ({ start: H * 3600 + M * 60, length: secondsOf(fsDur ?? D, S) })),
});

/** Records may leave seconds out, or hold them below 0. */
const secondsOf = (minutes = 0, seconds = 0): number => minutes * 60 + Math.max(0, seconds);
