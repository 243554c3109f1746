import type { alarmNames } from './alarm-fields.ts';
import type { DeviceType, ModeLetter, WateringCount } from './device-types.ts';
import type {
  CalendarSlot,
  ChainRow,
  InstantModeRecord,
  InstantRun,
  IntervalPlanRecord,
  MonthPlanRecord,
  OddEvenPlanRecord,
  SevenDayPlanRecord,
  TemperatureSkip,
  WateringType,
} from './plans.ts';
import type { SystemParameters } from './system-parameters.ts';
import type {
  DatePattern,
  InviteeEntry,
  NotificationSwitch,
  TemperatureUnit,
  VolumeUnit,
  WeatherView,
} from './users.ts';

export type * from './history.ts';
export type * from './plans.ts';
export type * from './users.ts';

/** The account's tree with the clocks of its gateways. */
export interface DeviceListResponse {
  device: AccountRecord;
  /** One gateway time stamp in ms per gateway, in the order of `nexora`. */
  GTimeStamps: number[];
  /** Server time in ms. */
  dT: number;
  /** Minutes, UTC minus local; by HTTPS only. */
  serverUTCOffset?: number;
  /** Note that the app is too old for a device. */
  newAppVerMsg2?: string;
  sysPara?: SystemParameters;
}

/** Names, shortcuts and last start of the four batches; of a gateway, or of all gateways together. */
export interface BatchFields {
  chainName?: (string | null)[];
  /** Batch k has a home-screen shortcut. */
  chainSC?: (boolean | null)[];
  /** Batch last started, 0-3. */
  chainIdx?: number;
}

export interface AccountRecord extends BatchFields, NotificationSwitch {
  username: string;
  email: string;
  invitee?: InviteeEntry[];
  nexora: GatewayRecord[];
  lan: string;
  dPat: DatePattern;
  tUnit: TemperatureUnit;
  volU?: VolumeUnit;
  wea?: WeatherView;
  /** 12-hour clock. */
  tfm: boolean;
  /** In-app messages refused. */
  iam: boolean;
  /** Alarm disclaimer accepted. */
  pn5of: boolean;
  /** 1 = linked with the smart-home voice service. */
  gToken?: number;
}

/** "Not synced": the server could not tell the gateway its local time. */
export type GatewayStatus = 'Connected' | 'Not connected' | 'Not synced';
/** "Not available": the gateway of the device is offline. */
export type DeviceStatus = 'Connected' | 'Not connected' | 'Not available';
export type RainUnit = 'mm' | 'inch';

export interface GatewayRecord extends BatchFields {
  /** The server's key; most commands send it as `gId`. */
  _id: string;
  macaddr: string;
  name: string;
  status: GatewayStatus;
  gVer: string;
  /** No notice of newer firmware. */
  hideVer?: boolean;
  /** True = no automatic firmware update. */
  nau?: boolean;
  /** Seconds east of UTC. The time zone is unknown if this is null or missing, but not if it is 0. */
  rawOffset?: number | null;
  /** Seconds of summer time. */
  dstOffset?: number;
  /** Address, with its state and country. */
  geoLoc?: string;
  region?: string;
  country?: string;
  coord?: Coordinates;
  rUnit?: RainUnit;
  /** Days of past rain and of forecast rain that a rain skip looks at. */
  rPhour?: number;
  rFhour?: number;
  /** End devices save power, or answer sooner. */
  tsd?: 'S' | 'P';
  /** The history shows volume, or cost. */
  wd?: 'L' | 'M';
  /** Seconds that weather data counts for a rain skip. */
  wExp?: number;
  /** Last, or average flow rate shown. */
  frd?: 'L' | 'A';
  /** Water price: per m³ with `volU` "L", else per `cu`. */
  wf?: number;
  /** "G" per 1000 US gallons, else per 100 cubic feet. */
  cu?: 'G' | 'F';
  /** 1 = lights off after a minute. */
  LOff?: 0 | 1;
  /** Shut-off failure window: code × 15 s with `tsd` "S", × 5 s with "P". */
  vaBrk?: number;
  /** Radio transmit power, 13-21. */
  txp?: number;
  /** `NetworkTopology` as JSON text. */
  topo?: string;
  /** Further alarm addresses. */
  email2?: string;
  email3?: string;
  /** Address on the home network. */
  IP?: string;
  /** The gateway's own admin page asks for a login. */
  gAcE: boolean;
  /** Percent-encoded three times; the password never goes into storage, files or logs. */
  adm?: string;
  admPw?: string;
  pendravel?: EndDeviceRecord[];
  dWexlet?: DataBoxRecord[];
  ext?: ExtenderRecord[];
}

/** Longitude, latitude in degrees. */
export type Coordinates = [number, number];

/** One outlet of an end device. */
export interface EndDeviceRecord
  extends RunFields, ModeFields, PlanFields, RainAndTemperature, FlowAlarms, ValveFields, AdvFlowSettings {
  /** 16 hexadecimal digits, and "_1" to "_4" where the type has outlets. */
  macaddr: string;
  name: string;
  location?: string;
  tType?: DeviceType;
  tVer?: string;
  status: DeviceStatus;
  /** Hidden on the main page. */
  hide?: boolean;
  /** ADC reading. */
  battery: number;
  /** 9 V battery of valve controllers: alkaline, lithium, rechargeable lithium. */
  batt?: 0 | 1 | 2 | 3;
  /** dBm magnitude, larger is weaker; 0 = unknown. */
  signal?: number;
  /** Flow meter connected. */
  fms: 'on' | 'off';
}

/** The running watering. */
export interface RunFields {
  /** Minutes and seconds left; watered so far when `total` is -1; 0 when idle. */
  onDuration: number;
  onDurSec: number;
  /** Length in minutes and seconds; -1 = open-ended or by volume. */
  total: number;
  totalSec: number;
  wFlag?: WateringCount;
  /** Flow rate in mL/min. */
  vel: number;
  /** mL delivered so far, and the target of a run by volume. */
  vol?: number;
  volExp?: number;
  /** Last off report: 0 = ended, 1 and 2 = an instant watering only pauses. */
  isFakeOff?: 0 | 1 | 2;
  /** Gateway time stamp at which the present eco pause ends; 0 = none. */
  ecoW?: number;
  /** Server time in ms of the last watering report. */
  onStamp: number;
  /** 2147483647 = an open-ended run that is not shown on the device's card. */
  dur?: number;
}

/** A mode; for interval plans maybe with the positions of the active ones, as in "I,0,2". */
export type PreviousMode = ModeLetter | `I,${string}`;

/** The mode in force, the one to return to and the one that pauses. */
export interface ModeFields {
  /** "N" while paused. */
  currentMode: ModeLetter;
  prevMode: PreviousMode;
  pausedMode: ModeLetter | '';
  /** ID of the pause. */
  mqId: string;
  /** Hours of the last pause; -1 = until resumed. */
  pauseDur?: number;
  /** Hours that the user last entered. */
  selfPauseDur?: number;
  /** Kind of the last pause: preset, own. */
  pdType?: 0 | 1 | null;
  /** After an instant watering the device returns to `prevMode`. */
  doBack: boolean;
  doBackSwitch: boolean;
  /** A plan is interrupted and will come back. */
  susFlag: boolean;
  susMode?: string;
  /** Running plan scaled by temperature: 1 = more water by `tchp`, 2 = less by `tclp`. */
  tcwpf?: 0 | 1 | 2;
}

export interface PlanFields {
  timerMode: SevenDayPlanRecord[];
  /** Position of the active, paused or waiting seven-day plan. */
  timerIndex: number;
  /** The calendar plan, and its settings below. */
  delayMode: CalendarSlot[];
  dwType?: WateringType;
  dEco: boolean;
  dEcoOn: number;
  dEcoOff: number;
  dEcoOnS?: number;
  dEcoOffS?: number;
  dAdjDur?: number;
  dAdjPer?: number;
  /** Duration offsets of this device count in percent, else in minutes. */
  adjTy?: boolean;
  /** At most one. */
  oddEvenMode: OddEvenPlanRecord[];
  intervalMode: IntervalPlanRecord[];
  /** At most one. */
  monthMode?: MonthPlanRecord[];
  /** Instant watering; only the first counts. */
  manualMode: InstantModeRecord[];
  multiInst?: InstantRun[];
  /** Row of batch k; the gateway's and the account's batch k share it. */
  chainMode?: (ChainRow | null)[];
}

export interface RainAndTemperature extends TemperatureSkip {
  /** Rain skip on. */
  wc?: boolean;
  /** Thresholds of past and of forecast rain in the gateway's `rUnit`. */
  rainP?: number;
  rainF?: number;
  /** More water, by the fraction `tchp`, when the day's highest is above `tchth` °F. */
  tch: boolean;
  tchth?: number;
  tchp?: number;
  /** Less water, by the fraction `tclp`, when it is below `tclth` °F. */
  tcl: boolean;
  tclth?: number;
  tclp?: number;
}

export type RaisedAlarm = (typeof alarmNames)[number];
/** Switches of the alarms: fall, shut-off failure, water cut-off, high flow, low flow. */
export type AlarmSwitch = 'fallAF' | 'valveBrokenAF' | 'noWaterAF' | 'pbFlagAF' | 'pcFlagAF';
/**
 * Shut the water off (`cvf`, `cvl`), check new waterings although an alarm is still shown (`pbc`, `pcc`), skip the
 * check after a start with the button (`spb`, `spc`, `wcd`).
 */
export type FlowCheckOption = 'cvf' | 'cvl' | 'pbc' | 'pcc' | 'spb' | 'spc' | 'wcd';

export interface FlowAlarms extends Record<RaisedAlarm | AlarmSwitch | FlowCheckOption, boolean> {
  /** High and low flow in mL/min. */
  pbThrd?: number;
  pcThrd?: number;
  /** Milliseconds before both checks start. */
  pDelay?: number;
  /** Measurements before an alarm. */
  pbm?: number;
  pcm?: number;
  /** Seconds without water before the cut-off alarm. */
  nWThrd?: number;
  /** Shut-off failure window, as on the gateway; for devices with advanced flow monitoring. */
  vaBrk?: number;
  /** Flow meter: standard, micro, the maker's valve devices, one-inch, two-inch. */
  fmt?: 0 | 1 | 3 | 4 | 5;
  /** Correction factor of the flow meter. */
  fmc?: number;
}

/**
 * Six rules for one flow (`s`) and the whole cycle (`a`; "2" = too little), by duration and by volume:
 * threshold, then push, e-mail and shut-off. `…m` minutes, `…s` seconds, `sva` and `ava` in the account's `volU`.
 * A field never set is missing.
 */
export interface AdvFlowSettings {
  sdm?: number;
  sds?: number;
  sdp?: boolean;
  sde?: boolean;
  sdo?: boolean;
  adm?: number;
  ads?: number;
  adp?: boolean;
  ade?: boolean;
  ado?: boolean;
  adm2?: number;
  ads2?: number;
  adp2?: boolean;
  ade2?: boolean;
  ado2?: boolean;
  sva?: number;
  svp?: boolean;
  sve?: boolean;
  svo?: boolean;
  ava?: number;
  avp?: boolean;
  ave?: boolean;
  avo?: boolean;
  ava2?: number;
  avp2?: boolean;
  ave2?: boolean;
  avo2?: boolean;
  /** Watering started with the button is not checked. */
  bam?: boolean;
}

/** Valve, master valve, anti-freeze and the device's own behaviour. */
export interface ValveFields {
  /** Valve of another make, relay, the maker's valve. */
  latchType?: 0 | 1 | 2;
  /** Milliseconds of pulse and charging, opening and closing. */
  pulse?: number;
  chargeDur?: number;
  pulseC?: number;
  chargeDurC?: number;
  /** Full IDs of a master valve's zone valves. */
  slaveV?: string[];
  /** Seconds that the master opens and closes after (> 0) or before (< 0) the zone valve; never 0. */
  opGap?: number;
  clGap?: number;
  /** True = anti-freeze off; true = its escalation off. */
  safp?: boolean;
  safe?: boolean;
  /** Seconds between two temperature checks. */
  tf?: number;
  /** Trigger in °C. */
  saft?: number;
  /** First flush: below 1 seconds / 100, else minutes. */
  safd?: number;
  /** Each step of `saff` °C makes the flush longer by the fraction `safg`. */
  saff?: number;
  safg?: number;
  /** Outlet that flushes. */
  safz?: OutletNumber | '';
  /** Low-temperature threshold in °C. */
  tt?: number;
  /** Longest watering in minutes started with the button. */
  safeDur: number;
  /** Button lockout: none, partial, full. */
  cls?: 0 | 1 | 2;
  /** Ports skipped together by a low-temperature skip. */
  ltsp?: number;
  /** No plans while disconnected from the gateway. */
  disOw?: boolean;
}

export type OutletNumber = '1' | '2' | '3' | '4';

/** Soil sensor or data box. */
export interface DataBoxRecord {
  macaddr: string;
  name: string;
  tType: typeof DeviceType.dataBox | typeof DeviceType.soilSensor;
  status: DeviceStatus;
  signal?: number;
  battery: number;
}

export interface ExtenderRecord {
  macaddr: string;
  name: string;
  tType: typeof DeviceType.extender;
  status: DeviceStatus;
  signal?: number;
  /** Light: solid while all is well, flashing when the link is lost. */
  ec: boolean;
  enc: boolean;
}

/** Wireless links of a gateway. */
export interface NetworkTopology {
  /** First 8 characters of each `macaddr`; entry 0 is the gateway. */
  nodes: string[];
  /** Child position, parent position. */
  links: [number, number][];
}

/** Whatever is linked to a gateway. */
export type AnyDevice = EndDeviceRecord | DataBoxRecord | ExtenderRecord;
