import type { DeviceType, ModeLetter, PlanMode } from './device-types.ts';

/** The service type under which gateways announce themselves. */
export const GATEWAY_SERVICE = '_brimvel._tcp.';

/** A service on the home network. One key in a gateway's record reads "ID:address:port". */
export interface Announcement {
  type: string;
  txtRecord: Record<string, string>;
}

/** Where the local cloud lets a browser into its simulated home network. */
export const BRIDGE_PATH = '/home-network';

/** What the app asks a gateway on the home network, directly; the fields travel in the order that stands here. */
export type LocalRequest =
  | { head: 'getGwInfo' }
  | { head: 'getEDInfo'; tId: [string] }
  | { sch: HomePlan; head: 'setPnWkMode'; gMacAddr: string }
  | { head: 'delPnWkMode'; gMacaddr: string; tMacaddr: string };

/** A plan for a device. */
export type HomePlan = { mode: LocalMode; macaddr: string } & LocalPlanBodies[LocalMode];

/** What the gateway answers: the `body` beside the `head`. */
export interface LocalReplies {
  getGwInfo_ack: HomeGatewayInfo;
  /** Only the first device counts. */
  getEDInfo_ack: { gId: string; dev?: HomeDeviceInfo[] };
  /** "Succeed": the plan is now the device's only one. */
  setPnWkMode_ack: { result: string };
  delPnWkMode_ack: { result: string };
}

export interface HomeGatewayInfo {
  gId: string;
  ver: string;
  name: string;
  /** Linked to the cloud server. */
  server_linked?: boolean;
  /** "YYYYMMDD:HHMMSS" */
  localtime: string;
  /** IDs of the end devices. */
  end_devs?: string[];
}

export interface HomeDeviceInfo {
  id: string;
  name: string;
  t?: DeviceType;
  ver?: string;
  /** The gateway reaches the device. */
  link: boolean;
  batlvl: number;
  siglvl: number;
  sch?: HomeSchedule;
}

/** A device's settings, and the plan of its mode. */
export interface HomeSchedule extends Partial<AnyPlanBody> {
  mode?: ModeLetter;
  wc?: boolean;
  rainF?: number;
  rainP?: number;
  fallAF?: boolean;
  valveBrokenAF?: boolean;
  noWaterAF?: boolean;
}

/** The modes that a gateway takes directly: the stored plans, and instant watering. */
export type LocalMode = PlanMode | 'M';

/** "H,M,D", on the calendar "YY,X,Z,H,M,D" with the year less 2000; further numbers tell of eco watering. */
export type PlanSlotString = string;

/** Older gateways take, and tell, the same numbers as a list. */
export type HomeSlot = PlanSlotString | number[];

/** The plan of each mode as it travels. */
export interface LocalPlanBodies {
  D: { delayMode: HomeSlot[] };
  /** Seven lists, Monday first. */
  T: { timerIndex?: number; timer: HomeSlot[][] };
  /** True waters on even days. */
  O: { oddEvenMode: { date: boolean; slot?: HomeSlot[] } };
  I: { intervalMode: { interval: number; Y: number; X: number; Z: number; slot: HomeSlot[] } };
  /** One month only, 1 to 12; 0 = no plan. */
  Y: { monthMode: { month: number; slot: HomeSlot[] } };
  M: { manualMode: HomeInstant };
}

type AnyPlanBody = LocalPlanBodies['D'] &
  LocalPlanBodies['T'] &
  LocalPlanBodies['O'] &
  LocalPlanBodies['I'] &
  LocalPlanBodies['Y'] &
  LocalPlanBodies['M'];

/** Instant watering that begins at a given time. With eco watering, a start has the pulses as `slots`, and no `eco`. */
interface HomeInstant {
  action: boolean;
  /** Minutes. */
  duration: number;
  Y: number;
  X: number;
  Z: number;
  H: number;
  M: number;
  eco?: boolean;
  slots?: HomeSlot[];
}
