/*
 * Builds complete records for gateways, devices and plans, from defaults that the caller's fields
 * override. The fields are spread last and shallowly, so a nested object or list that is passed in
 * replaces the default as a whole. IDs come from one counter, which makes them depend on the order
 * in which records are made. Constants hold the defaults that are plain values; lists are made
 * anew for each record, so that changing one record doesn't change another.
 */
import { DeviceType, flowMeter, outletCount, valveController } from '../src/protocol/device-types.ts';
import type {
  DataBoxRecord,
  DurationSlot,
  EndDeviceRecord,
  ExtenderRecord,
  GatewayRecord,
  IntervalPlanRecord,
  MonthPlanRecord,
  OddEvenPlanRecord,
  PlanSettings,
  SevenDayPlanRecord,
} from '../src/protocol/records.ts';

// Records with sound defaults: a test or a demo names only what it is about.

let made = 0n;

/** 16 hexadecimal digits that no other record has. */
export const newId = (): string =>
  ((++made * 0x9e3779b97f4a7c15n) & 0xffff_ffff_ffff_ffffn).toString(16).toUpperCase().padStart(16, '0');

/**
 * Takes two IDs from the counter, even if the caller passes its own. The lists are created in the
 * call and belong to this gateway alone.
 */
export const gateway = (fields: Partial<GatewayRecord> = {}): GatewayRecord => ({
  _id: newId(),
  macaddr: newId(),
  name: 'Gateway',
  status: 'Connected',
  gVer: 'S060945_C050101',
  rawOffset: 0,
  dstOffset: 0,
  geoLoc: 'Greenwich, London, UK',
  region: 'England',
  country: 'GB',
  coord: [0, 51.48],
  rUnit: 'mm',
  rPhour: 1,
  rFhour: 1,
  txp: 19,
  IP: '192.168.1.20',
  gAcE: false,
  adm: '',
  admPw: '',
  pendravel: [],
  dWexlet: [],
  ext: [],
  ...fields,
});

/** One record: a device with one outlet, or the first outlet of a device with several. */
export function device(fields: Partial<EndDeviceRecord> = {}): EndDeviceRecord {
  // Settled before the spread, because the ID's suffix, the name, the version and `fms` all follow
  // from the type. Passing another `tType` therefore changes these defaults too.
  const tType = fields.tType ?? DeviceType.flowTapTimer2N32;
  const isController = valveController.has(tType);
  return {
    macaddr: newId() + (outletCount[tType] ? '_1' : ''),
    name: isController ? 'Morvane' : 'Pendravel',
    location: 'Not specified',
    tType,
    tVer: isController ? 'V411035260301120' : 'P0610352603011200',
    status: 'Connected',
    battery: 1950,
    signal: 62,
    fms: flowMeter.has(tType) ? 'on' : 'off',
    safeDur: 60,
    cls: 0,
    ...idle,
    ...noPlans(),
    ...noAlarms,
    ...noTemperatureRules,
    ...fields,
  };
}

/** The records of one device, an outlet each. */
export function outlets(names: string[], fields: Partial<EndDeviceRecord> = {}): EndDeviceRecord[] {
  // One ID for all outlets, told apart by suffix: two names give `_1` and `_2` after the same 16
  // digits. A name or `macaddr` in `fields` is overridden here, but a list in `fields` is shared
  // by all the outlets.
  const id = newId();
  return names.map((name, index) => device({ ...fields, name, macaddr: `${id}_${index + 1}` }));
}

export const dataBox = (fields: Partial<DataBoxRecord> = {}): DataBoxRecord => ({
  macaddr: newId(),
  name: 'Data box',
  tType: DeviceType.dataBox,
  status: 'Connected',
  signal: 58,
  battery: 1900,
  ...fields,
});

export const extender = (fields: Partial<ExtenderRecord> = {}): ExtenderRecord => ({
  macaddr: newId(),
  name: 'Extender',
  tType: DeviceType.extender,
  status: 'Connected',
  signal: 55,
  ec: true,
  enc: true,
  ...fields,
});

/** `slot(5, 30, 12)` waters at 05:30 for 12 minutes. */
export const slot = (H: number, M: number, D: number, S = 0): DurationSlot => ({ H, M, D, S });

/**
 * Spread into each kind of plan before the caller's fields, so a plan can switch eco on by itself.
 * The values are all primitives, so the copies are independent.
 */
const planSettings: PlanSettings = {
  eco: false,
  ecoOn: 1,
  ecoOff: 1,
  ecoOnS: 0,
  ecoOffS: 0,
  adjDur: 0,
  adjPer: 0,
  wType: 'd',
};

/**
 * Each day has a list, even if empty, so a reader can go through the week without checking for
 * gaps.
 */
export const sevenDayPlan = (fields: Partial<SevenDayPlanRecord> = {}): SevenDayPlanRecord => ({
  Mo: [],
  Tu: [],
  We: [],
  Th: [],
  Fr: [],
  Sa: [],
  Su: [],
  ...planSettings,
  name: 'Plan',
  ...fields,
});

export const oddEvenPlan = (fields: Partial<OddEvenPlanRecord> = {}): OddEvenPlanRecord => ({
  date: true,
  slot: [],
  ...planSettings,
  ...fields,
});

/**
 * Not in force by default: `act` has to be set to make toldPlan prefer this plan to an earlier
 * one.
 */
export const intervalPlan = (fields: Partial<IntervalPlanRecord> = {}): IntervalPlanRecord => ({
  interval: 2,
  slot: [],
  ...planSettings,
  act: false,
  name: '',
  ...fields,
});

/**
 * A caller that names one month leaves the others empty, and takenPlan relies on this when a phone
 * sends a single month.
 */
export const monthPlan = (fields: Partial<MonthPlanRecord> = {}): MonthPlanRecord => ({
  Jan: [],
  Feb: [],
  Mar: [],
  Apr: [],
  May: [],
  Jun: [],
  Jul: [],
  Aug: [],
  Sep: [],
  Oct: [],
  Nov: [],
  Dec: [],
  ...planSettings,
  ...fields,
});

/** The live fields of a device that doesn't water. */
export const idle = {
  onDuration: 0,
  onDurSec: 0,
  total: 0,
  totalSec: 0,
  vel: 0,
  vol: 0,
  volExp: 0,
  ecoW: 0,
  onStamp: 0,
};

/**
 * A function, not a constant, because its lists would otherwise be shared by all devices, and a
 * plan added to one would show up in the others. `manualMode` starts with one entry, since
 * toldPlan reads the first without checking. The `as const` keeps 'N' a literal type, not just any
 * string.
 */
const noPlans = () => ({
  ...({ currentMode: 'N', prevMode: 'N', pausedMode: '', mqId: '' } as const),
  doBack: false,
  doBackSwitch: false,
  susFlag: false,
  timerMode: [],
  timerIndex: 0,
  delayMode: [],
  dEco: false,
  dEcoOn: 1,
  dEcoOff: 1,
  oddEvenMode: [],
  intervalMode: [],
  monthMode: [],
  manualMode: [{ action: false, duration: 0 }],
});

/**
 * Holds nothing but booleans, so one constant can be spread into all devices.
 */
const noAlarms = {
  fallAF: false,
  valveBrokenAF: false,
  noWaterAF: false,
  pbFlagAF: false,
  pcFlagAF: false,
  fallFlag: false,
  valveBroken: false,
  noWater: false,
  pbFlag: false,
  pcFlag: false,
  sdf: false,
  adf: false,
  adf2: false,
  svf: false,
  avf: false,
  avf2: false,
  cvf: false,
  cvl: false,
  pbc: false,
  pcc: false,
  spb: false,
  spc: false,
  wcd: false,
};

const noTemperatureRules = { tch: false, tcl: false, tls: false, tlsM: false, thisM: false };
