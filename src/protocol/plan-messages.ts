import { atDevice, atDeviceKey, atGatewayKey, type Echoes } from './echoes.ts';
import type { ModeLetter } from './device-types.ts';
import type { Audience, DeviceAddress, DeviceKey, DeviceReply, GatewayKey, Reply } from './messages.ts';
import type {
  CalendarSlot,
  IntervalPlanRecord,
  MonthPlanRecord,
  OddEvenPlanRecord,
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
  activateTimerMode: DeviceKey & { timerIndex: number; volU: VolumeUnit };
  deactTimer: DeviceAddress & Audience;

  saveTimerCalendar: DeviceAddress & { tempCalendar: CalendarSlot[] } & CalendarSettings & Audience & PlanInForce;
  /** Position of the first slot that has not elapsed. */
  activateDelayMode: DeviceKey & { delayModeIndex: number; volU: VolumeUnit };
  deactCalendarTimer: DeviceAddress & Audience;
  deleteCalendarTimer: DeletedPlan;

  saveOddEvenSlot: DeviceAddress & { tempSlot: OddEvenPlanRecord } & Audience & PlanInForce;
  activateOddEvenMode: DeviceKey & { volU: VolumeUnit };
  deactOddEvenTimer: DeviceAddress & Audience;
  deleteOddEvenTimer: DeletedPlan;

  saveIntervalSlot: DeviceAddress & SavedIntervalPlan & Audience;
  activateIntervalMode: DeviceKey & ActivatedIntervalPlan;
  /** Stops one of several active plans; `delFlag` deletes it too. */
  updateIntervalMode: DeviceKey & { planIndex: number; delFlag: boolean; updateIntervalFlag: true; volU: VolumeUnit };
  /** `planIndex` may be `ALL_PLANS`. */
  deactIntervalTimer: DeviceAddress & { planIndex: number } & Audience;
  deleteIntervalTimer: DeletedPlan & { planIndex: number } & NewReturnMode;

  saveMonthTimer: DeviceAddress & { timerSlots: MonthPlanRecord } & Audience & PlanInForce;
  activateMonthMode: DeviceKey & { volU: VolumeUnit };
  deactMonthTimer: DeviceAddress & Audience;
  deleteMonthTimer: DeletedPlan;

  adjustSevenDayDuration: AdjustedPlan<SevenDayPlanRecord>;
  adjustCalendarDuration: AdjustedPlan<CalendarSlot[]> & { delayModeIndex: number };
  adjustOddEvenDuration: AdjustedPlan<WateringSlot[]>;
  adjustIntervalDuration: AdjustedPlan<WateringSlot[]> & { planIndex: number };
  adjustMonthDuration: AdjustedPlan<MonthPlanRecord>;

  copyPlan: Audience & { sourceGId: string; targetGId: string } & CopyPositions;
  pausePlan: DeviceKey & Pause & Audience;
  /** `safpZoneIndex` is the record whose flushing outlet becomes the master valve. */
  activateMVMode: DeviceKey & MasterValve & { safpZoneIndex?: number };
  deactMasterValve: DeviceKey;
}

export interface PlanReplies {
  'addOrEditTimer-res': DeviceReply &
    Omit<SavedSevenDayPlan, 'timerSlots'> & { tempSlot: SevenDayPlanRecord; timerName: string };
  /** Without `removedTimerIndex` the gateway was not found. */
  'removeTimer-res': DeviceReply & {
    removedTimerIndex?: number;
    flag: boolean;
    prevModeFlag: boolean;
    /** It was the paused plan. */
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
  /** Without `planIndex` it is the plan at position 0. */
  'activateIntervalMode-res': ActivatedPlan &
    Partial<Omit<ActivatedIntervalPlan, 'updateIntervalFlag' | 'volU'>> & {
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

  'copyPlan-res': Reply & CopyPositions;
  /** Comes for a failure only. */
  'pausePlan-res': Reply;
  /** The success of `pausePlan`; also follows some settings, and then means nothing. */
  'reqWorkModeSync-res': Reply & Partial<PausedPlans>;
  'activateMVMode-res': DeviceReply & { MVMode?: MasterValve };
  'deactMasterValve-res': DeviceReply;
}

const atAdjusted = { gateway: 'gMacaddr', device: { tMacaddr: 'tId' } } as const;

/** The activation that follows is this phone's only once its durations are stored. */
const adjusted = { ...atAdjusted, repeats: ['slot', 'adjTy', 'adjDur', 'adjPer'], interimFirst: true } as const;

// One event answers both a deactivation and a deletion; not every answer says which it was.
const deactivated = {
  ...atDevice,
  contradicts: ({ deleteFlag }: Partial<StoppedPlan>) => deleteFlag === true,
} as const;
const deleted = {
  ...atDevice,
  repeats: 'prevModeFlag',
  contradicts: ({ result, deleteFlag }: Partial<StoppedPlan>) => result === 'Succeed' && deleteFlag === false,
} as const;

const calendarEcoTimes = ['dEcoOn', 'dEcoOff', 'dEcoOnS', 'dEcoOffS'] as const;

const differs = (told: number | undefined, asked: number): boolean => Number(told ?? asked) !== asked;

export const planEchoes: Echoes<PlanCommands> = {
  addOrEditTimer: {
    ...atDevice,
    repeats: ['operation', 'timerName', { tempSlot: 'timerSlots' }],
    proposes: 'timerIndex',
    contradicts: ({ timerIndex }, sent) => sent.operation === 'edit' && differs(timerIndex, sent.timerIndex),
  },
  removeTimer: {
    ...atDevice,
    repeats: [{ removedTimerIndex: 'index' }, 'flag', 'prevModeFlag'],
    neverFilled: ['removedTimerIndex'],
  },
  deleteActivatedTimer: atDevice,
  activateTimerMode: { ...atDeviceKey, repeats: 'timerIndex' },
  deactTimer: atDevice,

  saveTimerCalendar: {
    ...atDevice,
    repeats: [{ tempSlot: 'tempCalendar' }, 'dEco', 'dwType'],
    // While eco is off the server may keep the times that it had.
    proposes: calendarEcoTimes,
    contradicts: (answer, sent) => sent.dEco && calendarEcoTimes.some((name) => differs(answer[name], sent[name])),
  },
  activateDelayMode: atDeviceKey,
  deactCalendarTimer: deactivated,
  deleteCalendarTimer: deleted,

  saveOddEvenSlot: { ...atDevice, repeats: 'tempSlot' },
  activateOddEvenMode: atDeviceKey,
  deactOddEvenTimer: deactivated,
  deleteOddEvenTimer: deleted,

  saveIntervalSlot: { ...atDevice, repeats: ['action', 'planIndex', 'tempSlot'] },
  activateIntervalMode: {
    ...atDeviceKey,
    repeats: 'updateIntervalFlag',
    // Where several plans come back, the server may name any of them.
    proposes: ['planIndex', 'Y', 'X', 'Z'],
    contradicts: ({ planIndex }, sent) => sent.planIndex >= 0 && differs(planIndex, sent.planIndex),
  },
  updateIntervalMode: { ...atDeviceKey, repeats: ['updateIntervalFlag', 'planIndex', 'delFlag'] },
  deactIntervalTimer: { ...deactivated, repeats: 'planIndex' },
  deleteIntervalTimer: { ...deleted, repeats: ['planIndex', 'prevModeFlag'], proposes: 'prevModeNew' },

  saveMonthTimer: { ...atDevice, repeats: { tempSlot: 'timerSlots' } },
  activateMonthMode: atDeviceKey,
  deactMonthTimer: deactivated,
  deleteMonthTimer: deleted,

  adjustSevenDayDuration: adjusted,
  adjustCalendarDuration: adjusted,
  adjustOddEvenDuration: adjusted,
  adjustIntervalDuration: {
    ...adjusted,
    proposes: 'planIndex',
    contradicts: ({ planIndex, updateIntervalFlag }, sent, event) =>
      event === 'adjustIntervalDuration-res' ? differs(planIndex, sent.planIndex) : !!updateIntervalFlag,
  },
  adjustMonthDuration: adjusted,

  copyPlan: { repeats: ['sourceGindex', 'targetGindex', 'sourceTindex', 'targetTindex'] },
  pausePlan: {
    ...atGatewayKey,
    // Of several devices the server may name any.
    proposes: [{ tMacaddr: 'tId' }, 'allPn', 'st', { pdt: 'pdType' }],
    // The same event follows some settings, too: what confirms a pause carries its ID.
    contradicts: ({ result, mqId }, sent) => result === 'Succeed' && mqId !== sent.mqId,
  },
  activateMVMode: {
    ...atDeviceKey,
    contradicts: ({ result, MVMode }, { slaveV, opGap, clGap }) =>
      result === 'Succeed' &&
      !!MVMode &&
      String([MVMode.slaveV, MVMode.opGap, MVMode.clGap]) !== String([slaveV, opGap, clGap]),
  },
  deactMasterValve: atDeviceKey,
};

/** What the saved plan is to the device right now. */
interface PlanInForce {
  volU: VolumeUnit;
  /** 1 = an instant watering runs and returns to it, 2 = it is paused and no mode runs, 0 = neither. */
  wpVerFlag: 0 | 1 | 2;
}

interface SavedSevenDayPlan {
  operation: 'add' | 'edit';
  /** Without meaning for "add". */
  timerIndex: number;
  timerSlots: SevenDayPlanRecord;
}

interface RemovedSevenDayPlan {
  /** Position of the active plan afterwards. */
  newTimerIndex: number;
  /** The removed plan is the active one. */
  flag: boolean;
  index: number;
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
 * `sendToGFlag`: the plan is active or paused, the gateway must drop it. `prevModeFlag`: an instant watering would return
 * to it.
 */
type DeletedPlan = DeviceAddress & { sendToGFlag: boolean } & Audience & { prevModeFlag: boolean };

interface NewReturnMode {
  /** `prevMode` without the deleted plan. */
  prevModeNew: PreviousMode | '';
}

/** Gateways below `gVerK4R` hold one plan and know no `action`. */
type SavedIntervalPlan = { tempSlot: IntervalPlanRecord } & (
  | { action: 'Create'; volU: VolumeUnit }
  | ({ action: 'Edit'; planIndex: number } & PlanInForce)
  | ({ action?: undefined } & PlanInForce)
);

interface ActivatedIntervalPlan {
  /** A position, `INTERRUPTED_PLANS` or `PAUSED_PLANS`. */
  planIndex: number;
  updateIntervalFlag: false;
  delFlag: boolean;
  /** Start date; 0 for paused plans, none for interrupted ones. */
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

/** The offset of the other kind has no meaning. */
interface Adjustment<Slots> {
  slot: Slots;
  /** Percent, else minutes. */
  adjTy: boolean;
  adjDur?: number;
  adjPer?: number;
}

type AdjustedPlan<Slots> = DeviceKey & { gMacaddr: string } & Adjustment<Slots> & Audience;

interface CopyPositions {
  sourceGindex: number;
  targetGindex: number;
  sourceTindex: number;
  targetTindex: number;
}

interface Pause {
  tIndex: number;
  /** Hours, or `ENDLESS_PAUSE`. */
  pauseDur: number;
  selfPauseDur: number;
  /** Preset, own duration. */
  pdType: 0 | 1;
  /** All devices at the positions `st`. */
  allPn: boolean;
  st: number[];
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
