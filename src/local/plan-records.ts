import type { LocalMode } from '@/protocol/local';
import type {
  CalendarSlot,
  DurationSlot,
  EcoFields,
  EndDeviceRecord,
  GatewayRecord,
  MonthKey,
  WeekdayKey,
} from '@/protocol/records';
import type { DateTimeParts } from '@/services/wall-time';

/** The gateway that is reached directly, with what it told of itself and its devices. */
export interface LocalGateway extends Pick<GatewayRecord, 'macaddr' | 'name' | 'gVer'> {
  status: 'Connected to server' | 'Not connected to server';
  pendravel: LocalDevice[];
}

/** An end device as its gateway tells it: the fields of the cloud's record, but fewer. */
export interface LocalDevice extends Identity, Settings, LocalPlanFields {}

type Identity = Pick<EndDeviceRecord, 'macaddr' | 'name' | 'tType' | 'tVer' | 'status' | 'battery' | 'signal'>;

type Settings = Partial<Pick<EndDeviceRecord, 'wc' | 'rainF' | 'rainP' | 'fallAF' | 'valveBrokenAF' | 'noWaterAF'>>;

/** A device keeps one plan: all lists but that of its mode are empty. */
export interface LocalPlanFields extends Pick<EndDeviceRecord, 'currentMode'>, Partial<CalendarEco> {
  manualMode: LocalPlans['M'][];
  timerMode: LocalPlans['T'][];
  timerIndex: number;
  delayMode: LocalCalendarSlot[];
  oddEvenMode: LocalPlans['O'][];
  intervalMode: LocalPlans['I'][];
  monthMode: LocalPlans['Y'][];
}

type CalendarEco = Pick<EndDeviceRecord, 'dEco' | 'dEcoOn' | 'dEcoOff'>;

/** The plan of each mode, in whole minutes. */
export interface LocalPlans {
  T: LocalEco & { name: string } & Record<WeekdayKey, LocalSlot[]>;
  D: LocalEco & { slot: LocalCalendarSlot[] };
  /** True waters on even days. */
  O: LocalEco & { date: boolean; slot: LocalSlot[] };
  I: LocalEco & { interval: number; slot: LocalSlot[] } & StartDate;
  Y: LocalEco & Record<MonthKey, LocalSlot[]>;
  M: LocalEco & { action: boolean; duration: number } & DateTimeParts;
}

export type LocalEco = Partial<Pick<EcoFields, 'eco' | 'ecoOn' | 'ecoOff'>>;
export type LocalSlot = Pick<DurationSlot, 'H' | 'M' | 'D'>;
export type LocalCalendarSlot = LocalSlot & Pick<CalendarSlot, 'Y' | 'X' | 'Z' | 'e'>;
type StartDate = Pick<DateTimeParts, 'Y' | 'X' | 'Z'>;

/** What a device's record holds when this is its plan. */
export function planFields<Mode extends LocalMode>(mode: Mode, plan: LocalPlans[Mode]): LocalPlanFields {
  return { ...noPlans(), currentMode: mode, ...fieldsOf[mode](plan) };
}

export const noPlans = (): LocalPlanFields => ({
  currentMode: 'N',
  manualMode: [],
  timerMode: [],
  timerIndex: 0,
  delayMode: [],
  oddEvenMode: [],
  intervalMode: [],
  monthMode: [],
});

const fieldsOf: { [Mode in LocalMode]: (plan: LocalPlans[Mode]) => Partial<LocalPlanFields> } = {
  T: (plan) => ({ timerMode: [plan] }),
  D: ({ slot, eco = false, ecoOn = 1, ecoOff = 1 }) => ({ delayMode: slot, dEco: eco, dEcoOn: ecoOn, dEcoOff: ecoOff }),
  O: (plan) => ({ oddEvenMode: [plan] }),
  I: (plan) => ({ intervalMode: [plan] }),
  Y: (plan) => ({ monthMode: [plan] }),
  M: (plan) => ({ manualMode: [plan] }),
};
