import type { ModeLetter } from './device-types.ts';
import { atDevice, atDeviceKey, atGatewayKey, differs, positionIn, type Echoes } from './echoes.ts';
import type { Audience, DeviceAddress, DeviceKey, DeviceReply, GatewayKey, Reply } from './messages.ts';
import type { Place, Told } from './place.ts';
import { contentOf, slotContents } from './plan-content.ts';
import type {
  ALL_PLANS,
  CalendarSlot,
  INTERRUPTED_PLANS,
  IntervalPlanRecord,
  MonthPlanRecord,
  OddEvenPlanRecord,
  PAUSED_PLANS,
  PlanSettings,
  SevenDayPlanRecord,
  WateringSlot,
  WateringType,
} from './plans.ts';
import type { ModeFields, PreviousMode } from './records.ts';
import type { VolumeUnit } from './users.ts';

/** Saving, activating, adjusting, copying and pausing plans. */
export interface PlanCommands {
  addOrEditTimer: DeviceAddress & SavedSevenDayPlan & Audience & { timerName: string } & PlanInForce;
  removeTimer: DeviceAddress & RemovedSevenDayPlan & Audience & { prevModeFlag: boolean };
  /** Stops a removed plan on the gateway. */
  deleteActivatedTimer: GatewayKey & DeviceAddress & { userId: string };
  activateTimerMode: DeviceKey & { timerIndex: Place; volU: VolumeUnit };
  deactTimer: DeviceAddress & Audience;

  saveTimerCalendar: DeviceAddress & { tempCalendar: CalendarSlot[] } & CalendarSettings & Audience & PlanInForce;
  /** `delayModeIndex` is the position of the first slot that has not elapsed. */
  activateDelayMode: DeviceKey & { delayModeIndex: Place; volU: VolumeUnit };
  deactCalendarTimer: DeviceAddress & Audience;
  deleteCalendarTimer: DeletedPlan;

  saveOddEvenSlot: DeviceAddress & { tempSlot: OddEvenPlanRecord } & Audience & PlanInForce;
  activateOddEvenMode: DeviceKey & { volU: VolumeUnit };
  deactOddEvenTimer: DeviceAddress & Audience;
  deleteOddEvenTimer: DeletedPlan;

  saveIntervalSlot: DeviceAddress & SavedIntervalPlan & Audience;
  activateIntervalMode: DeviceKey & ActivatedIntervalPlan;
  /** Stops one of several active plans; `delFlag` deletes it too. */
  updateIntervalMode: DeviceKey & { planIndex: Place; delFlag: boolean; updateIntervalFlag: true; volU: VolumeUnit };
  deactIntervalTimer: DeviceAddress & { planIndex: Place | typeof ALL_PLANS } & Audience;
  deleteIntervalTimer: DeletedPlan & { planIndex: Place } & NewReturnMode;

  saveMonthTimer: DeviceAddress & { timerSlots: MonthPlanRecord } & Audience & PlanInForce;
  activateMonthMode: DeviceKey & { volU: VolumeUnit };
  deactMonthTimer: DeviceAddress & Audience;
  deleteMonthTimer: DeletedPlan;

  adjustSevenDayDuration: AdjustedPlan<SevenDayPlanRecord>;
  /** `delayModeIndex` is a position in its own `slot`. */
  adjustCalendarDuration: AdjustedPlan<CalendarSlot[]> & { delayModeIndex: number };
  adjustOddEvenDuration: AdjustedPlan<WateringSlot[]>;
  adjustIntervalDuration: AdjustedPlan<WateringSlot[]> & { planIndex: Place };
  adjustMonthDuration: AdjustedPlan<MonthPlanRecord>;

  copyPlan: Audience & { sourceGId: string; targetGId: string } & CopyPositions;
  pausePlan: DeviceKey & Pause & Audience;
  /** `safpZoneIndex` is the record whose flushing outlet becomes the master valve. */
  activateMVMode: DeviceKey & MasterValve & { safpZoneIndex?: Place };
  deactMasterValve: DeviceKey;
}

export interface PlanReplies {
  'addOrEditTimer-res': DeviceReply & {
    operation: 'add' | 'edit';
    timerIndex: number;
    tempSlot: SevenDayPlanRecord;
    timerName: string;
  };
  /** Without `removedTimerIndex` the gateway was not found. */
  'removeTimer-res': DeviceReply & {
    removedTimerIndex?: number;
    flag: boolean;
    prevModeFlag: boolean;
    /** The removed plan was the paused one. */
    delPausedFlag: boolean;
  };
  'deleteActivatedTimer-res': DeviceReply & { deleteFlag?: boolean; prevModeFlag?: boolean };
  'activateTimerMode-res': ActivatedPlan & { timerIndex?: number | string };

  'saveTimerCalendar-res': DeviceReply & { tempSlot: CalendarSlot[] } & CalendarSettings;
  'activateDelayMode-res': ActivatedPlan;
  'deleteCalendarTimer-res': StoppedPlan;

  'saveOddEvenSlot-res': DeviceReply & { tempSlot: OddEvenPlanRecord };
  'activateOddEvenMode-res': ActivatedPlan;
  'deleteOddEvenTimer-res': StoppedPlan;

  /** Without `action` the plan at position 0 was replaced. */
  'saveIntervalSlot-res': DeviceReply & {
    action?: 'Create' | 'Edit';
    tempSlot: IntervalPlanRecord;
    planIndex?: number;
  };
  /** Without `planIndex` the plan at position 0 was activated. */
  'activateIntervalMode-res': ActivatedPlan &
    Partial<Told<Omit<ActivatedIntervalPlan, 'updateIntervalFlag' | 'volU'>>> & {
      updateIntervalFlag?: boolean;
    };
  /** `planIndex` may be `ALL_PLANS`; `PAUSED_PLANS` comes from a pause and changes nothing. */
  'deleteIntervalTimer-res': StoppedPlan & { planIndex: number } & Partial<NewReturnMode>;

  'saveMonthTimer-res': DeviceReply & { tempSlot: MonthPlanRecord };
  'activateMonthMode-res': ActivatedPlan;
  'deleteMonthTimer-res': StoppedPlan;

  /** A success of these five is followed by the activation reply of the mode. */
  'adjustSevenDayDuration-res': DeviceReply & Adjustment<SevenDayPlanRecord>;
  'adjustCalendarDuration-res': DeviceReply & Adjustment<CalendarSlot[]>;
  'adjustOddEvenDuration-res': DeviceReply & Adjustment<WateringSlot[]>;
  'adjustIntervalDuration-res': DeviceReply & Adjustment<WateringSlot[]> & { planIndex: number };
  'adjustMonthDuration-res': DeviceReply & Adjustment<MonthPlanRecord>;

  'copyPlan-res': Reply & Told<CopyPositions>;
  /** Comes for a failure only. */
  'pausePlan-res': Reply;
  /** The success of `pausePlan`; also follows some settings, and then means nothing. */
  'reqWorkModeSync-res': Reply & Partial<PausedPlans>;
  'activateMVMode-res': DeviceReply & { MVMode?: MasterValve };
  'deactMasterValve-res': DeviceReply;
}

/**
 * An activation can answer this command only after this phone's durations are stored. The server may calculate the
 * durations itself, so the offset shows whether they are this phone's.
 */
const adjusted = {
  gateway: 'gMacaddr',
  device: { tMacaddr: 'tId' },
  values: 'adjTy',
  proposes: ['slot', 'adjDur', 'adjPer'],
  interimFirst: true,
  hasOtherValues: (told: Partial<Offsets>, { adjTy, adjDur, adjPer }: Offsets) =>
    adjTy ? differs(told.adjPer, adjPer) : differs(told.adjDur, adjDur),
} as const;

// One event answers both a deactivation and a deletion; not every answer says which it was.
const deactivated = {
  ...atDevice,
  isAboutOther: ({ deleteFlag }: Partial<StoppedPlan>) => differs(deleteFlag, false),
} as const;
const deleted = {
  ...atDevice,
  proposes: 'prevModeFlag',
  isAboutOther: ({ deleteFlag }: Partial<StoppedPlan>) => differs(deleteFlag, true),
} as const;

const calendarEcoTimes = ['dEcoOn', 'dEcoOff', 'dEcoOnS', 'dEcoOffS'] as const;

export const planEchoes: Echoes<PlanCommands> = {
  addOrEditTimer: {
    ...atDevice,
    names: 'operation',
    values: 'timerName',
    proposes: ['timerIndex', { tempSlot: 'timerSlots' }],
    isAboutOther: ({ timerIndex }, sent) => sent.operation === 'edit' && differs(timerIndex, sent.timerIndex),
    hasOtherValues: ({ tempSlot }, sent) => isOtherPlan(tempSlot, sent.timerSlots),
  },
  removeTimer: {
    ...atDevice,
    names: { removedTimerIndex: 'index' },
    proposes: ['flag', 'prevModeFlag'],
    neverFilled: ['removedTimerIndex'],
  },
  deleteActivatedTimer: atDevice,
  activateTimerMode: {
    ...atDeviceKey,
    proposes: 'timerIndex',
    isAboutOther: ({ timerIndex }, sent) => differs(positionIn(timerIndex), sent.timerIndex),
  },
  deactTimer: atDevice,

  saveTimerCalendar: {
    ...atDevice,
    values: ['dEco', 'dwType'],
    proposes: [{ tempSlot: 'tempCalendar' }, ...calendarEcoTimes],
    // The eco times are compared only if eco is on: otherwise the server may keep the old ones.
    hasOtherValues: (answer, sent) =>
      areOtherSlots(answer.tempSlot, sent.tempCalendar) ||
      (sent.dEco && calendarEcoTimes.some((name) => differs(answer[name], sent[name]))),
  },
  activateDelayMode: atDeviceKey,
  deactCalendarTimer: deactivated,
  deleteCalendarTimer: deleted,

  saveOddEvenSlot: {
    ...atDevice,
    proposes: 'tempSlot',
    hasOtherValues: ({ tempSlot }, sent) => isOtherPlan(tempSlot, sent.tempSlot),
  },
  activateOddEvenMode: atDeviceKey,
  deactOddEvenTimer: deactivated,
  deleteOddEvenTimer: deleted,

  saveIntervalSlot: {
    ...atDevice,
    names: ['action', 'planIndex'],
    proposes: 'tempSlot',
    hasOtherValues: ({ tempSlot }, sent) => isOtherPlan(tempSlot, sent.tempSlot),
  },
  activateIntervalMode: {
    ...atDeviceKey,
    names: 'updateIntervalFlag',
    // Where several plans come back, the server may name any of them.
    proposes: ['planIndex', 'Y', 'X', 'Z'],
    isAboutOther: ({ planIndex }, sent) => sent.planIndex >= 0 && differs(planIndex, sent.planIndex),
  },
  updateIntervalMode: { ...atDeviceKey, names: ['updateIntervalFlag', 'planIndex', 'delFlag'] },
  deactIntervalTimer: { ...deactivated, names: 'planIndex' },
  deleteIntervalTimer: { ...deleted, names: 'planIndex', proposes: ['prevModeFlag', 'prevModeNew'] },

  saveMonthTimer: {
    ...atDevice,
    proposes: { tempSlot: 'timerSlots' },
    hasOtherValues: ({ tempSlot }, sent) => isOtherPlan(tempSlot, sent.timerSlots),
  },
  activateMonthMode: atDeviceKey,
  deactMonthTimer: deactivated,
  deleteMonthTimer: deleted,

  adjustSevenDayDuration: adjusted,
  adjustCalendarDuration: adjusted,
  adjustOddEvenDuration: adjusted,
  adjustIntervalDuration: {
    ...adjusted,
    proposes: [...adjusted.proposes, 'planIndex'],
    // The activation that follows may name any plan. But if it deletes one, it belongs to another phone.
    isAboutOther: ({ planIndex, delFlag }, sent, event) =>
      event === 'adjustIntervalDuration-res' ? differs(planIndex, sent.planIndex) : !!delFlag,
  },
  adjustMonthDuration: adjusted,

  copyPlan: { places: ['sourceGindex', 'targetGindex', 'sourceTindex', 'targetTindex'] },
  pausePlan: {
    ...atGatewayKey,
    names: 'mqId',
    // If several devices are paused, the server may name any of them.
    proposes: [{ tMacaddr: 'tId' }, 'allPn', 'st', { pdt: 'pdType' }],
    // This event also follows some settings. It confirms a pause only if it carries an ID.
    isAboutOther: ({ mqId }) => !mqId,
  },
  activateMVMode: {
    ...atDeviceKey,
    hasOtherValues: ({ MVMode }, { slaveV, opGap, clGap }) => differs(MVMode, { slaveV, opGap, clGap }),
  },
  deactMasterValve: atDeviceKey,
};

const isOtherPlan = (told: PlanSettings | undefined, asked: PlanSettings): boolean =>
  !!told && differs(contentOf(told), contentOf(asked));

const areOtherSlots = (told: WateringSlot[] | undefined, asked: WateringSlot[]): boolean =>
  !!told && differs(slotContents(told), slotContents(asked));

/** What the device does with the saved plan at the moment. */
interface PlanInForce {
  volU: VolumeUnit;
  /**
   * 1 = an instant watering runs, and the device will return to the plan; 2 = the plan is paused, and no mode runs; 0 =
   * neither.
   */
  wpVerFlag: 0 | 1 | 2;
}

/** A new plan has no position yet, so 0 is sent. */
type SavedSevenDayPlan = ({ operation: 'add'; timerIndex: 0 } | { operation: 'edit'; timerIndex: Place }) & {
  timerSlots: SevenDayPlanRecord;
};

interface RemovedSevenDayPlan {
  /** Position of the active plan afterwards. */
  newTimerIndex: Place;
  /** The removed plan is the active one. */
  flag: boolean;
  index: Place;
}

interface CalendarSettings {
  dEco: boolean;
  dEcoOn: number;
  dEcoOff: number;
  dEcoOnS: number;
  dEcoOffS: number;
  dwType: WateringType;
}

/**
 * `sendToGFlag`: the plan is active or paused, the gateway must drop it. `prevModeFlag`: an instant watering would
 * return to it.
 */
type DeletedPlan = DeviceAddress & { sendToGFlag: boolean } & Audience & { prevModeFlag: boolean };

interface NewReturnMode {
  /** `prevMode` without the deleted plan. */
  prevModeNew: PreviousMode | '';
}

/** Gateways below `gVerK4R` hold one plan and know no `action`. */
type SavedIntervalPlan = { tempSlot: IntervalPlanRecord } & (
  | { action: 'Create'; volU: VolumeUnit }
  | ({ action: 'Edit'; planIndex: Place } & PlanInForce)
  | ({ action?: undefined } & PlanInForce)
);

interface ActivatedIntervalPlan {
  planIndex: Place | typeof INTERRUPTED_PLANS | typeof PAUSED_PLANS;
  updateIntervalFlag: false;
  delFlag: boolean;
  /** Start date; 0 for paused plans, missing for interrupted ones. */
  Y?: number;
  X?: number;
  Z?: number;
  volU: VolumeUnit;
}

type ActivatedPlan = DeviceReply & Required<Pick<ModeFields, 'tcwpf'>>;

interface StoppedPlan extends DeviceReply {
  /** The plan was active; older gateways don't tell. */
  flag?: boolean;
  /** Deleted, not only deactivated. */
  deleteFlag?: boolean;
  prevModeFlag?: boolean;
}

/** An offset in percent (`adjPer`) or in minutes (`adjDur`). Only the one that `adjTy` names has a meaning. */
interface Offsets {
  /** True = percent, false = minutes. */
  adjTy: boolean;
  adjDur?: number;
  adjPer?: number;
}

type Adjustment<Slots> = { slot: Slots } & Offsets;

type AdjustedPlan<Slots> = DeviceKey & { gMacaddr: string } & Adjustment<Slots> & Audience;

interface CopyPositions {
  sourceGindex: Place;
  targetGindex: Place;
  sourceTindex: Place;
  targetTindex: Place;
}

interface Pause {
  tIndex: Place;
  /** Hours, or `ENDLESS_PAUSE`. */
  pauseDur: number;
  selfPauseDur: number;
  /** Preset, own duration. */
  pdType: 0 | 1;
  /** All devices at the positions `st`. */
  allPn: boolean;
  st: Place[];
  mqId: string;
}

interface PausedPlans {
  gMacaddr: string;
  allPn: boolean;
  /** Positions joined by ",". */
  st: string;
  tIndex: number;
  tMacaddr: string;
  pMode: ModeLetter;
  /** Tenths of an hour; -10 = until resumed. */
  pDur: number;
  spDur: number;
  pdt: 0 | 1;
  mqId: string;
}

export interface MasterValve {
  slaveV: string[];
  opGap: number;
  clGap: number;
}
