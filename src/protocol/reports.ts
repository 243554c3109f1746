import type { AlarmType } from './device-types.ts';
import type {
  Coordinates,
  EndDeviceRecord,
  GatewayRecord,
  GatewayStatus,
  ModeFields,
  NetworkTopology,
  RaisedAlarm,
  RunFields,
} from './records.ts';

/** What the server reports unasked. `gId` is the gateway's `macaddr`, `userId` the account's owner. */
export interface ServerReports {
  invalidSocketToken: undefined;
  /** The account signed in on another phone. */
  repeatSignin: undefined;
  /** Minutes, UTC minus local. */
  serverUTCOffset: { sOffset: number };
  updateNexoraStatus: GatewayStatusPush;

  /** The server can't find the local time of a gateway that is added, loaded, moved. */
  inputLocalTime: { gMacAddr: string; geoLoc: string; coord: Coordinates };
  inputLocalTime2: { gMacAddr: string };
  inputLocalTime3: GatewayRecord & { userId?: string };
  zNetTopo: { userId?: string; gId: string; topo: NetworkTopology };
  updateFirmwareSucceed: { userId?: string };
  updateFirmwareFailed: { userId?: string; errType?: unknown; idxOfPkt?: unknown };

  battery: DeviceStatusReport & { battery: number; more?: (ReportedDevice & { b: number })[] };
  signalRSSI: DeviceStatusReport & { signal: number; more?: (ReportedDevice & { s: number })[] };
  pendravelOffline: DeviceStatusReport & { more?: ReportedDevice[] };
  flowMeterStatus: DeviceStatusReport & { fms: 'on' | 'off'; more?: (ReportedDevice & { fms: 'on' | 'off' })[] };
  pendravelVer: DeviceStatusReport & { tVer: string };

  wateringOn: WateringReport;
  wateringOff: WateringReport;
  flowMeterValue: WateringReport;
  flowRateAverage: WateringReport;
  ecoWaitTimeStamp: WateringReport;

  resumeWorkMode: ResumedPlan;
  rainSkip: { userId?: string };
  lowTempSkip: { userId?: string };
  updateWpFlag: { gMacaddr: string; tMacaddr: string } & Required<Pick<ModeFields, 'tcwpf'>>;

  /** If the IDs are missing, the sensor could not be set up. */
  accFnStatus: Partial<DeviceStatusReport> & { status: boolean };
  accAlarmStatus: FallAlarmReport;
  pnCondition: { userId?: string; gId: string; tId: string; type?: AlarmType; status: RaisedAlarm };
  /** 0 = done, 1 and 3 = too little flow, else the flow changed too much. */
  fmCalResult: { gId: string; tId: string; code: number };
}

export interface GatewayStatusPush extends Pick<GatewayRecord, 'IP' | 'gAcE' | 'adm' | 'admPw'> {
  userId?: string;
  gMacaddr: string;
  status: GatewayStatus;
  gVer?: string;
  /** All end devices; counts when the gateway is connected. */
  pendravel: EndDeviceRecord[];
}

interface ReportedDevice {
  /** Without outlet suffix it holds for every outlet. */
  tId: string;
  /** Type code. */
  t: number;
}

/** `more` has further devices of the gateway. */
export interface DeviceStatusReport extends ReportedDevice {
  gId: string;
  userId?: string;
}

/** Running watering of one outlet; a report tells only what is new. */
export interface WateringReport extends Partial<Omit<RunFields, 'onStamp' | 'dur'>> {
  gId: string;
  tId: string;
  userId?: string;
  /** Message generation, see `msgFmt`. */
  msgF?: number;
  /** First report of a valve controller's run. */
  rpt1?: boolean;
  /** 1 = started with the device's button. */
  trig?: number;
  /** 1 or 3 in an off report = an eco pause begins, of the length that follows. */
  ecoFlag?: number;
  ecoSuspend?: number;
  ecoSuspendS?: number;
}

interface ResumedPlan {
  userId?: string;
  gId: string;
  /** If missing, every device that was paused under `mqId` is meant. */
  tId?: string;
  /** The gateway ended the pause: `mqId` is not compared. */
  gFlag?: boolean;
  mqId: string;
}

interface FallAlarmReport extends DeviceStatusReport {
  status: boolean;
}
