import { amountText, ecoTexts } from '@/app/values/amounts';
import { dayAndMonth, dayMonthAndYear } from '@/app/values/dates';
import { fillIn } from '@/i18n/fill-in';
import { shortName, usersWeek } from '@/plans/modes/list-names';
import { chosenPositions, planAt, slotsIn, startDateOf, type AnyPlan, type AnySlot } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import { months } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { timeOfDay } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';

/** A plan of any mode, as cards and pages show it. */
export interface PlanView {
  /** The position among the device's plans of that mode. */
  index: number;
  name: string;
  /** When the plan waters, as far as the table doesn't tell. */
  when: string[];
  eco?: { on: string; off: string };
  byVolume: boolean;
  columns: string[];
  rows: PlanViewRow[];
  /** By how much the waterings were made longer or shorter, "+5 min" or "-10%". */
  adjustment: string;
}

export interface PlanViewRow {
  /** Only on the first row of a day or month. */
  day?: string;
  /** Start and amount. */
  cells: string[];
  /** The row is a day without water, or a slot that is over. */
  muted?: boolean;
  /** Minutes after which a watering by volume ends at the latest. */
  failSafe?: number;
  /** The slot that the row shows: its list and its position there. */
  slot?: SlotPosition;
}

export interface SlotPosition {
  list: string;
  index: number;
}

/** The plans of a mode that are shown: all interval plans, but of the seven-day plans only the chosen one. */
export function planViews(device: EndDeviceRecord, mode: PlanMode): PlanView[] {
  if (mode === 'I') return (device.intervalMode ?? []).flatMap((_, index) => planView(device, mode, index) ?? []);
  return activeViews(device, mode);
}

/** The plans of a mode that the device waters by, or would water by. Only interval mode may have several. */
export const activeViews = (device: EndDeviceRecord, mode: PlanMode): PlanView[] =>
  chosenPositions(device, mode).flatMap((index) => planView(device, mode, index) ?? []);

/** "Calendar mode activated". */
export const activatedText = (mode: PlanMode): string =>
  ({ D: Lan.calendar, O: Lan.OE, I: Lan.Interval, T: Lan.timer, Y: Lan.monthActivate })[mode];

export function planView(device: EndDeviceRecord, mode: PlanMode, index: number): PlanView | undefined {
  const plan = planAt(device, mode, index);
  if (!plan) return undefined;
  const byVolume = plan.wType === 'v';
  return {
    index,
    name: plan.name ?? '',
    when: whenOf(mode, plan),
    eco: plan.eco ? ecoTexts(plan) : undefined,
    byVolume,
    columns: planColumns(mode, byVolume),
    rows: planRows(mode, plan),
    adjustment: byVolume ? '' : adjustmentOf(device, plan),
  };
}

/** The heads of the columns that `planRows` fills. */
export const planColumns = (mode: PlanMode, byVolume: boolean): string[] => [
  ...{ T: [Lan.day], Y: [Lan.month], D: [Lan.date], O: [], I: [] }[mode],
  Lan.start,
  byVolume ? Lan.volume : Lan.duration,
];

/** When a plan waters, and how much. */
export function planRows(mode: PlanMode, plan: AnyPlan): PlanViewRow[] {
  if (mode === 'T') return usersWeek().flatMap((day) => dayRows(day, slotsIn(plan, day)));
  if (mode === 'Y') return months.flatMap((month) => dayRows(month, slotsIn(plan, month)));
  return slotsIn(plan, 'slot').map((slot, index) => slotRow(slot, { list: 'slot', index }));
}

/** "Watering every 3 days". */
export const rhythm = ({ interval = 1 }: AnyPlan): string =>
  interval === 1 ? words.wateringDaily : fillIn(words.wateringEveryDays, { days: interval });

function whenOf(mode: PlanMode, plan: AnyPlan): string[] {
  if (mode === 'O') return [plan.date ? Lan.eDate : Lan.oDate];
  return mode === 'I' ? [rhythm(plan), startText(plan)].filter(Boolean) : [];
}

function adjustmentOf({ adjTy }: EndDeviceRecord, { adjDur = 0, adjPer = 0 }: AnyPlan): string {
  const offset = adjTy ? adjPer : adjDur;
  return offset ? `${offset > 0 ? '+' : '−'}${Math.abs(offset)}${adjTy ? '%' : Lan.min}` : '';
}

function dayRows(list: string, slots: AnySlot[]): PlanViewRow[] {
  const day = shortName(list);
  if (!slots.length) return [{ day, cells: [Lan.off, ''], muted: true }];
  return slots.map((slot, index) => ({ ...slotRow(slot, { list, index }), day: index ? undefined : day }));
}

const slotRow = (slot: AnySlot, position: SlotPosition): PlanViewRow => ({
  day: 'Y' in slot ? dayMonthAndYear(slot as Required<AnySlot>) : undefined,
  cells: [timeOfDay(slot), amountText(slot)],
  muted: slot.e,
  failSafe: slot.fsDur,
  slot: position,
});

/** "Started on 05/03"; a plan that was never activated has no start date. */
function startText(plan: AnyPlan): string {
  const start = startDateOf(plan);
  return start ? `${Lan.startOn} ${dayAndMonth(start)}${Lan.start_}`.trim() : '';
}
