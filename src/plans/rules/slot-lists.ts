import { followedPositions } from '@/app/garden/interval-plans';
import { isPlanMode } from '@/devices/list/work-mode';
import type { ModeLetter, PlanMode } from '@/protocol/device-types';
import { months, weekdays } from '@/protocol/plans';
import type {
  CalendarSlot,
  EndDeviceRecord,
  IntervalPlanRecord,
  OddEvenPlanRecord,
  PlanSettings,
  SevenDayPlanRecord,
  WateringSlot,
  WateringType,
} from '@/protocol/records';
import type { Pulses } from './pulses';

/** A plan of any mode, as all rules see it. */
export interface PlanLists {
  mode: PlanMode;
  wType?: WateringType;
  /** Set only for an interval plan, because several may be in force. */
  name?: string;
  /** Slots that may meet on one day stand in one list, sorted by start. */
  lists: SlotList[];
  /** How eco watering cuts each slot. */
  pulses?: Pulses;
}

interface SlotList {
  /** Weekday, month or date; empty where all watering days are alike. */
  key: string;
  slots: PlannedSlot[];
}

/** A watering on a day, in seconds; by volume its length is the fail-safe time. */
export interface PlannedSlot {
  start: number;
  length: number;
  volume?: number;
  /** The slot's number as the user counts: within a day, a month, or a whole calendar plan. */
  number: number;
  elapsed?: boolean;
}

/** The fields in which a plan of a mode keeps its slots. */
export const listKeys: Record<PlanMode, readonly string[]> = {
  T: weekdays,
  Y: months,
  D: ['slot'],
  O: ['slot'],
  I: ['slot'],
};

/** The fields that all plans have, and those of single modes. The slots stand under the `listKeys` of the mode. */
export type AnyPlan = Partial<PlanSettings> & OwnFields;

/** Fields that only some modes have. */
export type OwnFields = Partial<Pick<SevenDayPlanRecord, 'name'> & Pick<OddEvenPlanRecord, 'date'> & IntervalFields>;

type IntervalFields = Omit<IntervalPlanRecord, keyof PlanSettings | 'slot'>;

/** The slots of one list of a plan. */
export const slotsIn = (plan: AnyPlan, key: string): AnySlot[] =>
  (plan as Record<string, AnySlot[] | undefined>)[key] ?? [];

/** Only the slots of a calendar plan have a date. */
export type AnySlot = WateringSlot & Partial<Omit<CalendarSlot, keyof WateringSlot>>;

/** The stored plan at a position. The calendar plan's settings stand in the device's own record. */
export function planAt(device: EndDeviceRecord, mode: PlanMode, index: number): AnyPlan | undefined {
  switch (mode) {
    case 'T':
      return device.timerMode?.[index];
    case 'I':
      return device.intervalMode?.[index];
    case 'O':
      return device.oddEvenMode?.[0];
    case 'Y':
      return device.monthMode?.[0];
    case 'D':
      return device.delayMode?.length ? calendarPlan(device) : undefined;
  }
}

/** Whether a device has any plan, of whatever mode. */
export const hasPlans = ({ timerMode, intervalMode, oddEvenMode, monthMode, delayMode }: EndDeviceRecord): boolean =>
  [timerMode, intervalMode, oddEvenMode, monthMode, delayMode].some((plans) => plans?.length);

/**
 * The positions of the plans that a device keeps to in a mode, or would keep to. Only interval mode may have several.
 */
export const chosenPositions = (device: EndDeviceRecord, mode: PlanMode): number[] =>
  mode === 'I' ? followedPositions(device) : [mode === 'T' ? device.timerIndex : 0];

export const chosenPlans = (device: EndDeviceRecord, mode: PlanMode): AnyPlan[] =>
  chosenPositions(device, mode).flatMap((index) => planAt(device, mode, index) ?? []);

/** The plans that a device keeps to, or would keep to, as the rules see them; none in a mode without plans. */
export const chosenPlanLists = (device: EndDeviceRecord, mode: ModeLetter | ''): PlanLists[] =>
  isPlanMode(mode) ? chosenPlans(device, mode).map((plan) => planLists(mode, plan)) : [];

export function planLists(mode: PlanMode, plan: AnyPlan): PlanLists {
  const lists = listKeys[mode].map((key) => ({
    key: key === 'slot' ? '' : key,
    slots: slotsIn(plan, key).map(plannedSlot),
  }));
  return {
    mode,
    wType: plan.wType,
    name: mode === 'I' ? plan.name : undefined,
    lists: mode === 'D' ? byDate(slotsIn(plan, 'slot')) : lists,
    pulses: planPulses(plan),
  };
}

export const plannedSlot = ({ H, M, D, S, fsDur, volExp, e }: AnySlot, index: number): PlannedSlot => ({
  start: H * 3600 + M * 60,
  length: secondsOf(fsDur ?? D, S),
  volume: volExp,
  number: index + 1,
  elapsed: e,
});

/** How eco watering cuts a plan's slots; undefined if they run in one piece, as slots by volume always do. */
export function planPulses({ wType, eco, ecoOn, ecoOnS, ecoOff, ecoOffS }: AnyPlan): Pulses | undefined {
  const on = secondsOf(ecoOn, ecoOnS);
  return eco && on && wType !== 'v' ? { on, off: secondsOf(ecoOff, ecoOffS) } : undefined;
}

/** The first day of an interval plan; undefined if it was never activated. */
export const startDateOf = ({ Y = 0, X = 0, Z = 0 }: AnyPlan): { Y: number; X: number; Z: number } | undefined =>
  Y > 2000 ? { Y, X, Z } : undefined;

const calendarPlan = (device: EndDeviceRecord): AnyPlan & { slot: CalendarSlot[] } => ({
  slot: device.delayMode,
  wType: device.dwType,
  eco: device.dEco,
  ecoOn: device.dEcoOn,
  ecoOff: device.dEcoOff,
  ecoOnS: device.dEcoOnS,
  ecoOffS: device.dEcoOffS,
  adjDur: device.dAdjDur,
  adjPer: device.dAdjPer,
});

function byDate(slots: AnySlot[]): SlotList[] {
  const dates = new Map<string, PlannedSlot[]>();
  slots.forEach((slot, index) => {
    const date = [slot.Y, slot.X, slot.Z].join('-');
    dates.set(date, [...(dates.get(date) ?? []), plannedSlot(slot, index)]);
  });
  return [...dates].map(([key, sameDay]) => ({ key, slots: sameDay }));
}

/** Records may leave seconds out, or hold them below 0. */
const secondsOf = (minutes = 0, seconds = 0): number => minutes * 60 + Math.max(0, seconds);
