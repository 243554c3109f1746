import type { Place } from './place.ts';

/** By duration, by volume. */
export type WateringType = 'd' | 'v';

/** One planned watering; its plan's list is sorted by start. */
export type WateringSlot = DurationSlot | VolumeSlot;

export interface DurationSlot {
  H: number;
  M: number;
  /** Minutes. */
  D: number;
  /** Further seconds, on devices that take seconds. */
  S?: number;
  volExp?: never;
  fsDur?: never;
}

interface VolumeSlot {
  H: number;
  M: number;
  /** In the account's `volU`. */
  volExp: number;
  /** Minutes after which the device stops at the latest. */
  fsDur: number;
  D?: never;
  S?: never;
}

/** A watering on a date (`X` is the month, 1-12); `e` tells that it has elapsed. */
export type CalendarSlot = WateringSlot & { Y: number; X: number; Z: number; e: boolean };

/** Pulse watering. */
export interface EcoFields {
  eco: boolean;
  /** Minutes of a pulse and of the pause after it. */
  ecoOn: number;
  ecoOff: number;
  /** Further seconds, on devices that take seconds. */
  ecoOnS?: number;
  ecoOffS?: number;
}

/** What every plan has beside its slots. */
export interface PlanSettings extends EcoFields {
  /** Last duration offset in minutes and in percent; the slots already contain it. */
  adjDur: number;
  adjPer: number;
  wType: WateringType;
}

/** The fields in which seven-day and month plans keep their slots. */
export const weekdays = ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'] as const;
export const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'] as const;

export type WeekdayKey = (typeof weekdays)[number];
export type MonthKey = (typeof months)[number];

export interface SevenDayPlanRecord extends PlanSettings, Record<WeekdayKey, WateringSlot[]> {
  name: string;
}

export interface OddEvenPlanRecord extends PlanSettings {
  /** True waters on even days. */
  date: boolean;
  slot: WateringSlot[];
}

export interface IntervalPlanRecord extends PlanSettings, TemperatureSkip {
  name: string;
  /** Days from one watering day to the next. */
  interval: number;
  slot: WateringSlot[];
  /** The mark of an active plan; older gateways don't set it. */
  act: boolean;
  /** Start date, set by the activation; it counts when `Y` is above 2000. */
  Y?: number;
  X?: number;
  Z?: number;
}

/** As a `planIndex`: every interval plan of a device. */
export const ALL_PLANS = -1;
/** As a `planIndex`: the plans that an instant watering interrupted; `prevMode` lists them. */
export const INTERRUPTED_PLANS = -2;
/** As a `planIndex`: the plans that are paused. */
export const PAUSED_PLANS = -3;

/** As the hours of a pause: until the user resumes the plan. */
export const ENDLESS_PAUSE = -1;

export interface MonthPlanRecord extends PlanSettings, Record<MonthKey, WateringSlot[]> {}

/** Waterings left out for cold, and rain skips ignored in heat; thresholds in °C. */
export interface TemperatureSkip {
  /** Skip when it is colder at the start. */
  tls?: boolean;
  tlsth?: number;
  /** Skip when the day's highest is lower. */
  tlsM?: boolean;
  tlsthM?: number;
  /** Ignore the rain skip when the day's highest is above. */
  thisM?: boolean;
  thisthM?: number;
}

/** Instant watering, on or off. */
export interface InstantModeRecord extends Partial<EcoFields> {
  action: boolean;
  /** Minutes + seconds / 100; 0 when off or by volume. */
  duration: number;
  /** Start in the gateway's time. */
  Y?: number;
  X?: number;
  Z?: number;
  H?: number;
  M?: number;
  wType?: WateringType;
  /** Several runs, told in `multiInst`. */
  multi?: boolean;
  /** In the account's `volU`, with the fail-safe time in minutes. */
  volExp?: number;
  fsDur?: number;
  /** The device returns to its plan afterwards. */
  doBackSwitch?: boolean;
}

/** One of several instant runs. */
export interface InstantRun {
  name?: string;
  /** Minutes. */
  dur: number;
  /** Minutes of pause after the run; missing on the last one. */
  off?: number;
  /** Start and end in ms: the gateway's wall time read in the sending phone's time zone. */
  sTs: number;
  eTs: number;
  /** Always false on the wire. */
  watering: boolean;
  waiting: boolean;
}

/** One device in a batch. A row never filled holds only `start`, `timePickerRes` and `fs`. */
export interface ChainRow extends Partial<EcoFields> {
  /** Ticked. */
  use?: boolean;
  /** Run time: minutes and seconds. */
  dm?: number;
  ds?: number;
  /** At once, `delay` from now, `delay` after the previous ticked row, at a clock time. */
  start: '0' | '1' | '2' | '3';
  /** Minutes. */
  delay?: number;
  /** Start, computed when the batch starts. */
  Y?: number;
  X?: number;
  Z?: number;
  H?: number;
  M?: number;
  timePickerRes?: { hour: number; min: number };
  /** First ticked row. */
  fs?: boolean;
}

/** One gateway's share in a batch over all gateways; `pnIndex` is the device position of each row. */
export interface ChainDataSet {
  gIndex: Place;
  gMacaddr: string;
  chainMode: ChainRow[];
  pnIndex: Place[];
}
