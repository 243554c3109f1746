import { atDevice, atDeviceKey, atGatewayKey, differs, type Echoes } from './echoes.ts';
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
import type { Place, Told } from './place.ts';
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
  /**
   * Restores the duration of an instant watering: the server has lost it with the end of the run that this one
   * replaced.
   */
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
  editTempTH2: DeviceAddress & { planIndex: Place } & TemperatureSkip & { updateWpVer: false } & Audience;

  wateringHistoryChunk: HistoryRequest;
  /** All records of one device in one answer. */
  wateringHistory: { tId: string; startPoint: number };
  removeWateringHistory: { macaddr: string };
  getFlowRateData: FlowRateRequest;
}

export interface WateringReplies {
  /** `manualMode` counts only if it contains `doBackSwitch`. */
  'activateManualMode-res': DeviceReply & { manualMode?: InstantModeRecord; multiInst?: InstantRun[] };
  /** Comes for a failure only. */
  'activateMultiInstant-res': Reply;
  'rmtManualOff-res': Reply;
  'saveChainMode-res': Reply & Told<SavedBatch>;
  'saveAllChainMode-res': Reply & { dataSet: Told<ChainDataSet>[] } & Omit<BatchNames, 'chainSCone'>;

  /** Both succeed with "success". */
  'getWeatherData-res': Reply & { data?: ForecastDay[] };
  'getWateringWeatherData-res': Reply & { data?: string };
  /** Doesn't tell the new value: the switch was turned from on to off, or from off to on. */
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
    isAboutOther: ({ manualMode }, { action }) => isOtherWatering(manualMode, { action }),
    hasOtherValues: ({ manualMode }, order) => isOtherWatering(manualMode, amountOf(order)),
  },
  activateMultiInstant: {
    ...atDeviceKey,
    proposes: 'multiInst',
    isAboutOther: ({ manualMode }) => isOtherWatering(manualMode, { action: true }),
    hasOtherValues: ({ manualMode }, { duration }) => isOtherWatering(manualMode, { duration, multi: true }),
  },
  rmtManualOff: {},
  resetManualMode: {},
  saveChainMode: {
    gateway: 'gMacaddr',
    names: 'chainIdx',
    values: ['pnIndex', 'chainMode'],
    proposes: ['chainName', 'chainSCone'],
  },
  saveAllChainMode: { names: 'chainIdx', values: 'dataSet', proposes: 'chainName' },

  getWeatherDataWK: {},
  getWateringWeatherData: {},
  editPendravelWc: { ...atGatewayKey, device: 'tMacaddr' },
  editRainfallTH: { ...atGatewayKey, device: 'tMacaddr', values: rainSkip },
  editRsSetting: { ...atGatewayKey, device: 'tMacaddr', values: rainSkip },
  editTempTH: { ...atDevice, values: ['tch', 'tchth', 'tchp', 'tcl', 'tclth', 'tclp', ...temperatureSkip] },
  editTempTH2: { ...atDevice, names: 'planIndex', values: temperatureSkip },

  // The fields of a page are those for the next request, and may differ from the request for the page itself.
  wateringHistoryChunk: {
    proposes: ['tId', 'startPoint', { flag: 'allFlag' }],
    isAboutOther: ({ tId }, request) => !!tId?.some((id) => !request.tId.includes(id)),
  },
  wateringHistory: {
    isAboutOther: ({ record }, { tId }) => Array.isArray(record) && record.some(({ mac = tId }) => mac !== tId),
  },
  removeWateringHistory: {},
  getFlowRateData: {
    names: 'utcOffset',
    isAboutOther: ({ record }, request) => Array.isArray(record) && record.some(({ ct }) => isOutside(ct, request)),
  },
};

/** The server's record counts only if it contains `doBackSwitch`. */
const isOtherWatering = (told: InstantModeRecord | undefined, asked: Partial<InstantModeRecord>): boolean =>
  told?.doBackSwitch !== undefined && differs(told, asked);

/** The ordered amount of water. An order to stop has none: the server may keep the amount of the last watering. */
const amountOf = ({ action, wType, duration, volExp }: Partial<InstantModeRecord>): Partial<InstantModeRecord> =>
  action ? { wType, duration, volExp } : {};

/** Milliseconds by which a curve may overlap its period: the server may add a point beyond each end. */
const CURVE_MARGIN = 3_600_000;

const isOutside = (time: string, { startPoint, endPoint }: FlowRateRequest): boolean =>
  Date.parse(time) < Date.parse(startPoint) - CURVE_MARGIN || Date.parse(time) > Date.parse(endPoint) + CURVE_MARGIN;
/** The lengths of pulses and pauses. A batch leaves out those that were never set. */
type EcoTimes = Partial<Omit<EcoFields, 'eco'>>;

/** Starts a watering by duration, or stops any watering. */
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

/** Stops the batch watering of a device that has no plan to return to. */
interface BatchStop extends EcoTimes {
  action: false;
  duration: 0;
}

/** Stops a device for a pause: the server keeps the mode to come back to, and says that the device is paused. */
interface Suspension extends TimedInstant {
  action: false;
  susFlag: true;
  susMode: string;
}

/** Starts an instant watering again that such a pause has stopped. */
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
  /** The batch has a home-screen shortcut. */
  chainSCone: boolean;
}

interface SavedBatch extends GatewayAddress, BatchNames {
  chainMode: ChainRow[];
  /** Position of the device of each row. */
  pnIndex: Place[];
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
  /** The value from the last page; missing in the first request. */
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
