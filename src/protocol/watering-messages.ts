import { atDevice, atDeviceKey, atGatewayKey, type Echoes } from './echoes.ts';
import type { FlowRatePoint, ForecastDay, HistoryRecord } from './history.ts';
import type {
  Audience,
  DeviceAddress,
  DeviceKey,
  DeviceReply,
  GatewayAddress,
  GatewayKey,
  InfoReply,
  Reply,
} from './messages.ts';
import type {
  ChainDataSet,
  ChainRow,
  EcoFields,
  InstantModeRecord,
  InstantRun,
  TemperatureSkip,
  WateringType,
} from './plans.ts';
import type { RainAndTemperature } from './records.ts';
import type { VolumeUnit, WeatherView } from './users.ts';

/** Instant and batch watering, weather rules, history. */
export interface WateringCommands {
  activateManualMode: DeviceKey & (InstantByDuration | InstantByVolume | BatchStart | BatchStop | Suspension | Restart);
  /** `duration` is the sum of the runs in minutes. */
  activateMultiInstant: DeviceKey & { duration: number; multiInst: InstantRun[] };
  /** `gId` is the gateway's `macaddr`. */
  rmtManualOff: { gId: string; tId: string; userId: string };
  /** Restores the record of a run that replaced another one. */
  resetManualMode: DeviceAddress & { duration: number };
  saveChainMode: SavedBatch & Audience;
  saveAllChainMode: { dataSet: ChainDataSet[] } & BatchNames & Audience;

  getWeatherDataWK: { lat: number; lng: number; lang: string; wea: WeatherView };
  /** In spite of its name, "latitude,longitude". */
  getWateringWeatherData: { lngLat: string };
  editPendravelWc: GatewayKey & { tMacaddr: string; wc: boolean };
  editRainfallTH: GatewayKey & { tMacaddr: string } & RainSkip;
  editRsSetting: GatewayKey & { tMacaddr: string } & RainSkip & { wc: boolean };
  editTempTH: DeviceAddress & TemperatureControl & { updateWpVer: boolean } & Audience;
  /** The rules of one interval plan. */
  editTempTH2: DeviceAddress & { planIndex: number } & TemperatureSkip & { updateWpVer: false } & Audience;

  wateringHistoryChunk: HistoryRequest;
  /** All records of one device in one answer. */
  wateringHistory: { tId: string; startPoint: number };
  removeWateringHistory: { macaddr: string };
  getFlowRateData: FlowRateRequest;
}

export interface WateringReplies {
  /** `manualMode` counts only with its `doBackSwitch`. */
  'activateManualMode-res': DeviceReply & { manualMode?: InstantModeRecord; multiInst?: InstantRun[] };
  /** Comes for a failure only. */
  'activateMultiInstant-res': Reply;
  'rmtManualOff-res': Reply;
  'saveChainMode-res': Reply & SavedBatch;
  'saveAllChainMode-res': Reply & { dataSet: ChainDataSet[] } & Omit<BatchNames, 'chainSCone'>;

  /** Both succeed with "success". */
  'getWeatherData-res': Reply & { data?: ForecastDay[] };
  'getWateringWeatherData-res': Reply & { data?: string };
  /** Without the new value: the switch was turned over. */
  'editPendravelWc-res': DeviceReply;
  'editRainfallTH-res': DeviceReply & RainSkip;
  /** Comes for a failure only. */
  'editRsSetting-res': Reply;
  'editTempTH-res': DeviceReply & TemperatureControl;
  'editTempTH2-res': DeviceReply & { planIndex: number } & TemperatureSkip;

  'wateringHistoryChunk-res': HistoryChunkReply;
  'wateringHistory-res': Reply & { record?: HistoryRecord[] };
  'removeWateringHistory-res': InfoReply;
  'getFlowRateData-res': Reply & { utcOffset: number | null; record?: FlowRatePoint[] };
}

const rainSkip = ['rainP', 'rainF', 'rFhour', 'rPhour'] as const;
const temperatureSkip = ['tls', 'tlsth', 'tlsM', 'tlsthM', 'thisM', 'thisthM'] as const;

export const wateringEchoes: Echoes<WateringCommands> = {
  activateManualMode: {
    ...atDeviceKey,
    contradicts: ({ result, manualMode }, order) =>
      result === 'Succeed' && isOtherWatering(manualMode, { ...order, multi: false }),
  },
  activateMultiInstant: {
    ...atDeviceKey,
    proposes: 'multiInst',
    // Its own failure is an event of its own.
    contradicts: ({ result, manualMode }, { duration }, event) =>
      event === 'activateManualMode-res' &&
      (result !== 'Succeed' || isOtherWatering(manualMode, { action: true, duration, wType: 'd', multi: true })),
  },
  rmtManualOff: {},
  resetManualMode: {},
  saveChainMode: {
    gateway: 'gMacaddr',
    repeats: ['chainIdx', 'pnIndex', 'chainMode'],
    proposes: ['chainName', 'chainSCone'],
  },
  saveAllChainMode: { repeats: ['chainIdx', 'dataSet'], proposes: 'chainName' },

  getWeatherDataWK: {},
  getWateringWeatherData: {},
  editPendravelWc: { ...atGatewayKey, device: 'tMacaddr' },
  editRainfallTH: { ...atGatewayKey, device: 'tMacaddr', repeats: rainSkip },
  editRsSetting: { ...atGatewayKey, device: 'tMacaddr', repeats: rainSkip },
  editTempTH: { ...atDevice, repeats: ['tch', 'tchth', 'tchp', 'tcl', 'tclth', 'tclp', ...temperatureSkip] },
  editTempTH2: { ...atDevice, repeats: ['planIndex', ...temperatureSkip] },

  // A page says how to ask for the next one, which need not be how it was asked for itself.
  wateringHistoryChunk: {
    proposes: ['tId', 'startPoint', { flag: 'allFlag' }],
    contradicts: ({ tId }, request) => !!tId?.some((id) => !request.tId.includes(id)),
  },
  wateringHistory: {
    contradicts: ({ record }, { tId }) => Array.isArray(record) && record.some(({ mac = tId }) => mac !== tId),
  },
  removeWateringHistory: {},
  getFlowRateData: {
    repeats: 'utcOffset',
    contradicts: ({ record }, request) => Array.isArray(record) && record.some(({ ct }) => isOutside(ct, request)),
  },
};

/** The server's record counts only with its `doBackSwitch`. Of an off it may keep the rest from the last watering. */
function isOtherWatering(told: InstantModeRecord | undefined, asked: Partial<InstantModeRecord>): boolean {
  if (told?.doBackSwitch === undefined) return false;
  const amount = asked.wType === 'v' ? (['volExp'] as const) : (['duration', 'multi'] as const);
  const fields = asked.action ? (['action', 'wType', ...amount] as const) : (['action'] as const);
  return fields.some((name) => String(told[name] ?? asked[name]) !== String(asked[name]));
}

/** Milliseconds by which a curve may overlap its period: the server may add a point beyond each end. */
const CURVE_MARGIN = 3_600_000;

const isOutside = (time: string, { startPoint, endPoint }: FlowRateRequest): boolean =>
  Date.parse(time) < Date.parse(startPoint) - CURVE_MARGIN || Date.parse(time) > Date.parse(endPoint) + CURVE_MARGIN;
/** A batch leaves out those that were never set. */
type EcoTimes = Partial<Omit<EcoFields, 'eco'>>;

/** A run by duration, and every off. */
interface InstantByDuration extends EcoTimes {
  eco: boolean;
  action: boolean;
  /** Minutes + seconds / 100; 0 = off. */
  duration: number;
  doBackSwitch: true;
  /** True would be a pause. */
  susFlag: false;
  wType?: WateringType;
}

interface InstantByVolume {
  action: true;
  volExp: number;
  /** Minutes. */
  fsDur: number;
  doBackSwitch: true;
  susFlag: false;
  wType: 'v';
  volU: VolumeUnit;
}

/** One device of a batch, with its start in the gateway's time. */
interface BatchStart extends InstantByDuration {
  action: true;
  Y: number;
  X: number;
  Z: number;
  H: number;
  M: number;
  wType: 'd';
}

/** For a device that has no plan to return to. */
interface BatchStop extends EcoTimes {
  action: false;
  duration: 0;
}

/** An off that pauses: the server keeps the mode to come back to, and says that the device is paused. */
interface Suspension extends TimedInstant {
  action: false;
  susFlag: true;
  susMode: string;
}

/** An instant watering that was paused so starts again. */
interface Restart extends TimedInstant {
  action: true;
  doBackSwitch: boolean;
  susFlag: false;
}

type TimedInstant = Pick<BatchStart, 'duration' | 'Y' | 'X' | 'Z' | 'H' | 'M' | 'eco' | keyof EcoTimes>;

interface BatchNames {
  /** Batch that is started, 0-3. */
  chainIdx: number;
  chainName: string[];
  /** It has a home-screen shortcut. */
  chainSCone: boolean;
}

interface SavedBatch extends GatewayAddress, BatchNames {
  chainMode: ChainRow[];
  /** Position of the device of each row. */
  pnIndex: number[];
}

/** Thresholds in the gateway's `rUnit`; windows in days. */
interface RainSkip {
  rainP: number;
  rainF: number;
  rFhour: number;
  rPhour: number;
}

type TemperatureControl = Omit<RainAndTemperature, 'wc' | 'rainP' | 'rainF'>;

interface HistoryRequest {
  allFlag: boolean;
  tId: string[];
  /** First day as YYYYMMDD. */
  startPoint: number;
  /** As received; none in the first request. */
  nextId?: unknown;
}

/** All but `records` and `isLast` goes back in the next request, `flag` as `allFlag`. */
export interface HistoryChunkReply {
  records: HistoryRecord[];
  isLast: boolean;
  flag: boolean;
  tId: string[];
  startPoint: number;
  nextId?: unknown;
}

interface FlowRateRequest {
  macaddr: string;
  /** Hours. */
  utcOffset: number | null;
  /** "YYYY-MM-DDTHH:mm:ss.000Z". */
  startPoint: string;
  endPoint: string;
}
