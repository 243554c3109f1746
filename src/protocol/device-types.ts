/** Type codes of end devices (`tType`); a record without one is a `tapTimer`. */
export const DeviceType = {
  tapTimer: 0,
  soilSensor: 1,
  twinTapTimer: 2,
  tripleTapTimer: 3,
  industrialTimer: 4,
  /** Tap timer with a flow meter. */
  flowTapTimer: 5,
  valveController4: 6,
  valveController2: 7,
  valveController1: 8,
  /** Second generations: durations in seconds. */
  tapTimer2: 9,
  flowTapTimer2: 10,
  valveController4N32: 16,
  valveController2N32: 17,
  valveController1N32: 18,
  dataBox: 20,
  twinTapTimerN32: 27,
  flowTapTimer2N32: 28,
  tapTimer2N32: 29,
  extender: 30,
} as const;
export type DeviceType = (typeof DeviceType)[keyof typeof DeviceType];

/** Durations in whole minutes only. Nothing reads it: the rules ask `secondsCapable`. */
export const minuteOnly: ReadonlySet<number> = new Set([0, 5]);
export const secondsCapable: ReadonlySet<number> = new Set([2, 6, 7, 8, 9, 10, 16, 17, 18, 27, 28, 29]);
export const valveController: ReadonlySet<number> = new Set([6, 7, 8, 16, 17, 18]);
/** One record per outlet. */
export const multiOutlet: ReadonlySet<number> = new Set([2, 6, 7, 16, 17, 27]);
/** Built on the N32 microcontroller. */
export const n32: ReadonlySet<number> = new Set([16, 17, 18, 27, 28, 29]);
/** A flow meter is built in; a valve controller has one while its `fms` is "on". */
export const flowMeter: ReadonlySet<number> = new Set([2, 5, 10, 27, 28]);
/** Advanced flow monitoring is possible, if the firmware has it too. */
export const advFlow: ReadonlySet<number> = new Set([6, 7, 8, 16, 17, 18, 27, 28]);

/** How many records a device has whose IDs end in "_1", "_2" …; a type not listed has one record without suffix. */
export const outletCount: Readonly<Partial<Record<number, number>>> = {
  2: 2,
  6: 4,
  7: 2,
  8: 1,
  16: 4,
  17: 2,
  18: 1,
  27: 2,
};

/** Fault codes of `pnCondition`. Up to `ALARM_LOW_VEL` a fault counts only while its alarm is switched on. */
export const alarmType = {
  ALARM_SHUTOFF_FAILED: 1,
  ALARM_CUTOFF: 2,
  ALARM_HIGH_VEL: 3,
  ALARM_LOW_VEL: 4,
  ALARM_ADV_SINGLE_DUR: 5,
  ALARM_ADV_ACC_DUR_MAX: 6,
  ALARM_ADV_ACC_DUR_MIN: 7,
  ALARM_ADV_SINGLE_VOL: 8,
  ALARM_ADV_ACC_VOL_MAX: 9,
  ALARM_ADV_ACC_VOL_MIN: 10,
} as const;
export type AlarmType = (typeof alarmType)[keyof typeof alarmType];

/** Generations of the devices' watering reports (`msgF`). */
export const msgFmt = {
  /** Small flow meters. */
  FMT_0: 0,
  /** Watering without a time limit. */
  FMT_1: 1,
  /** The device itself corrects flow rate and volumes. */
  FMT_2: 2,
} as const;

/** How a running watering is counted. */
export const wFlag = {
  /** By duration, total kept by the server. */
  WATERING_DUR: 0,
  WATERING_VOL: 1,
  /** By duration, total kept by the device. */
  WATERING_DUR_NEW: 2,
} as const;
export type WateringCount = (typeof wFlag)[keyof typeof wFlag];

/** None, instant, seven-day, calendar, odd-even, interval, month, master valve. */
export type ModeLetter = 'N' | 'M' | 'T' | 'D' | 'O' | 'I' | 'Y' | 'Z';
/** Modes that run a stored plan. */
export type PlanMode = 'T' | 'D' | 'O' | 'I' | 'Y';
export const planModes: readonly string[] = ['T', 'D', 'O', 'I', 'Y'] satisfies PlanMode[];
