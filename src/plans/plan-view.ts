import { fillIn } from '@/i18n/fill-in';
import type { PlanMode } from '@/protocol/device-types';
import type {
  CalendarSlot,
  EcoFields,
  EndDeviceRecord,
  IntervalPlanRecord,
  WateringSlot,
  WeekdayKey,
} from '@/protocol/records';
import { Lan, words } from '@/services/authentication';
import { timeOfDay } from '@/services/gateway-clock';
import { preferences } from '@/services/preferences';
import { amountText, ecoTexts } from './amounts';

/** A plan of any mode, as cards and pages show it. */
export interface PlanView {
  /** Its position among the device's plans of that mode. */
  index: number;
  name: string;
  /** When it waters, where the table doesn't say so. */
  when: string[];
  eco?: { on: string; off: string };
  byVolume: boolean;
  columns: string[];
  rows: PlanViewRow[];
  /** By how much its waterings were made longer or shorter, "+5 min" or "-10%". */
  adjustment: string;
}

export interface PlanViewRow {
  /** Only on the first row of its day or month. */
  day?: string;
  /** Start and amount. */
  cells: string[];
  /** Nothing is watered, or it is over. */
  muted?: boolean;
  /** Minutes after which a watering by volume ends at the latest. */
  failSafe?: number;
}

/** The plans of a mode in the device's order: one, or up to eight interval plans; of seven-day plans the one in force. */
export function planViews(device: EndDeviceRecord, mode: PlanMode): PlanView[] {
  switch (mode) {
    case 'D':
      return device.delayMode?.length ? [calendarView(device)] : [];
    case 'O':
      return (device.oddEvenMode ?? []).map((plan, index) => ({
        ...viewOf(device, plan, index),
        when: [plan.date ? Lan.eDate : Lan.oDate],
        rows: plan.slot.map(slotRow),
      }));
    case 'I':
      return (device.intervalMode ?? []).map((plan, index) => ({
        ...viewOf(device, plan, index),
        name: plan.name,
        when: [rhythm(plan), startOf(plan)].filter(Boolean),
        rows: plan.slot.map(slotRow),
      }));
    case 'T': {
      const plan = device.timerMode?.[device.timerIndex];
      if (!plan) return [];
      const rows = weekdays().flatMap(([key, day]) => dayRows(day, plan[key]));
      return [{ ...viewOf(device, plan, device.timerIndex, Lan.day), name: plan.name, rows }];
    }
    case 'Y':
      return (device.monthMode ?? []).map((plan, index) => ({
        ...viewOf(device, plan, index, Lan.month),
        rows: months.flatMap(([key, name]) => dayRows(Lan[name].trim(), plan[key])),
      }));
  }
}

/** "Watering every 3 days". */
export const rhythm = ({ interval }: IntervalPlanRecord): string =>
  interval === 1 ? words.wateringDaily : fillIn(words.wateringEveryDays, { days: interval });

/** Day and month in the user's order. */
export function dayAndMonth({ X, Z }: { X: number; Z: number }): string {
  const [day, month] = [two(Z), two(X)];
  return preferences.DatePattern === 'D' ? `${day}/${month}` : `${month}/${day}`;
}

/** A date in the user's order, "26-12-2026". */
export function calendarDate({ Y, X, Z }: { Y: number; X: number; Z: number }): string {
  const [day, month] = [two(Z), two(X)];
  const orders: Record<string, (string | number)[]> = { D: [day, month, Y], Y: [Y, month, day] };
  return (orders[preferences.DatePattern] ?? [month, day, Y]).join('-');
}

interface AnyPlan extends Partial<EcoFields> {
  wType?: string;
  adjDur?: number;
  adjPer?: number;
}

function viewOf(device: EndDeviceRecord, plan: AnyPlan, index: number, ...columns: string[]): PlanView {
  const byVolume = plan.wType === 'v';
  return {
    index,
    name: '',
    when: [],
    eco: plan.eco ? ecoTexts(plan) : undefined,
    byVolume,
    columns: [...columns, Lan.start, byVolume ? Lan.volume : Lan.duration],
    rows: [],
    adjustment: byVolume ? '' : adjustmentOf(device, plan),
  };
}

/** The calendar plan's settings stand in the device's own record. */
function calendarView(device: EndDeviceRecord): PlanView {
  const { dEco: eco, dEcoOn: ecoOn, dEcoOnS: ecoOnS, dEcoOff: ecoOff, dEcoOffS: ecoOffS } = device;
  const plan = { eco, ecoOn, ecoOnS, ecoOff, ecoOffS, adjDur: device.dAdjDur, adjPer: device.dAdjPer };
  const rows = device.delayMode.map((slot: CalendarSlot) => ({
    ...slotRow(slot),
    day: calendarDate(slot),
    muted: slot.e,
  }));
  return { ...viewOf(device, { ...plan, wType: device.dwType }, 0, Lan.date), rows };
}

function adjustmentOf({ adjTy }: EndDeviceRecord, { adjDur = 0, adjPer = 0 }: AnyPlan): string {
  const offset = adjTy ? adjPer : adjDur;
  return offset ? `${offset > 0 ? '+' : '−'}${Math.abs(offset)}${adjTy ? '%' : Lan.min}` : '';
}

const slotRow = (slot: WateringSlot): PlanViewRow => ({
  cells: [timeOfDay(slot), amountText(slot)],
  failSafe: slot.fsDur,
});

function dayRows(day: string, slots: WateringSlot[] = []): PlanViewRow[] {
  if (!slots.length) return [{ day, cells: [Lan.off_, ''], muted: true }];
  return slots.map((slot, index) => ({ ...slotRow(slot), day: index ? undefined : day }));
}

/** "Started on 05/03"; a plan that was never activated has no start date. */
const startOf = ({ Y = 0, X = 0, Z = 0 }: IntervalPlanRecord): string =>
  Y > 2000 ? `${Lan.startOn} ${dayAndMonth({ X, Z })}${Lan.start_}`.trim() : '';

/** In the order that the user's week has. */
function weekdays(): [WeekdayKey, string][] {
  const sunday: [WeekdayKey, string] = ['Su', Lan.Sun];
  const others: [WeekdayKey, string][] = [
    ['Mo', Lan.Mon],
    ['Tu', Lan.Tue],
    ['We', Lan.Wed],
    ['Th', Lan.Thu],
    ['Fr', Lan.Fri],
    ['Sa', Lan.Sat],
  ];
  return preferences.fDay === '1' ? [...others, sunday] : [sunday, ...others];
}

const months = [
  ['Jan', 'mjan'],
  ['Feb', 'mfeb'],
  ['Mar', 'mmar'],
  ['Apr', 'mapr'],
  ['May', 'mmay'],
  ['Jun', 'mjun'],
  ['Jul', 'mjul'],
  ['Aug', 'maug'],
  ['Sep', 'msep'],
  ['Oct', 'moct'],
  ['Nov', 'mnov'],
  ['Dec', 'mdec'],
] as const;

const two = (value: number): string => String(value).padStart(2, '0');
