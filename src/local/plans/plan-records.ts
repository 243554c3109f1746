import type { LocalMode } from '@/protocol/local';
import type {
  CalendarSlot,
  EcoFields,
  InstantModeRecord,
  ModeFields,
  MonthKey,
  PlanFields,
  PlanSettings,
  WateringSlot,
  WeekdayKey,
} from '@/protocol/records';

/** The plan of each mode, as far as a gateway needs to know it. */
export interface LocalPlans {
  T: LocalEco & { name: string } & Record<WeekdayKey, WateringSlot[]>;
  D: LocalEco & { slot: CalendarSlot[] };
  /** With `date` the plan waters on even days. */
  O: LocalEco & { date: boolean; slot: WateringSlot[] };
  I: LocalEco & { interval: number; slot: WateringSlot[]; Y?: number; X?: number; Z?: number };
  Y: LocalEco & Record<MonthKey, WateringSlot[]>;
  M: InstantModeRecord;
}

export type LocalEco = Partial<Pick<EcoFields, 'eco' | 'ecoOn' | 'ecoOff'>>;

/** All that a device's record says of its plans. */
export type LocalPlanFields = ModeFields & PlanFields;

/** What a device's record holds when this is its only plan. */
export function planFields<Mode extends LocalMode>(mode: Mode, plan: LocalPlans[Mode]): LocalPlanFields {
  return { ...noPlans(), currentMode: mode, ...fieldsOf[mode]({ ...plainSettings, ...plan }) };
}

/** No plan is stored, paused or waiting to come back. */
export const noPlans = (): LocalPlanFields => ({
  ...noMode,
  timerMode: [],
  timerIndex: 0,
  oddEvenMode: [],
  intervalMode: [],
  monthMode: [],
  delayMode: [],
  dwType: 'd',
  dEco: false,
  dEcoOn: 1,
  dEcoOff: 1,
  dEcoOnS: 0,
  dEcoOffS: 0,
  manualMode: [{ action: false, duration: 0 }],
  multiInst: [],
});

/** No plan is in force, paused or waiting to come back. */
export const noMode: ModeFields = {
  currentMode: 'N',
  prevMode: 'N',
  pausedMode: '',
  mqId: '',
  tcwpf: 0,
  doBack: false,
  doBackSwitch: false,
  susFlag: false,
};

const plainSettings: PlanSettings = { eco: false, ecoOn: 1, ecoOff: 1, adjDur: 0, adjPer: 0, wType: 'd' };

const fieldsOf: { [Mode in LocalMode]: (plan: PlanSettings & LocalPlans[Mode]) => Partial<LocalPlanFields> } = {
  T: (plan) => ({ timerMode: [plan] }),
  D: ({ slot, eco, ecoOn, ecoOff }) => ({ delayMode: slot, dEco: eco, dEcoOn: ecoOn, dEcoOff: ecoOff }),
  O: (plan) => ({ oddEvenMode: [plan] }),
  I: (plan) => ({ intervalMode: [{ name: '', ...plan, act: true }] }),
  Y: (plan) => ({ monthMode: [plan] }),
  M: (plan) => ({ manualMode: [plan] }),
};
