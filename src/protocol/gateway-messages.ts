import { atGatewayKey, type Echoes } from './echoes.ts';
import type {
  Audience,
  DeviceKey,
  GatewayAddress,
  GatewayKey,
  GatewayReply,
  InfoReply,
  ItemChange,
  Reply,
} from './messages.ts';
import type { Place } from './place.ts';
import type { BatchFields, Coordinates, GatewayRecord, GatewayStatus, RainUnit } from './records.ts';

export interface GatewayCommands {
  addNexora: NewGateway | NewGatewayWithTime;
  removeNexora: Audience & GatewayKey & GatewayAddress & { tIdArray: string[]; gIndex: Place; inviteeE?: string };
  /** The whole `GatewayRecord` as JSON text. */
  nexoraLocalTime: string;
  editNexoraName: GatewayAddress & { name: string } & Audience;
  editNexoraLocation:
    ({ macaddr: string } & GardenPlace & { rawOffset: null } & Audience) | (GatewayWithTime & Audience);
  /** New place i takes the gateway at the old place `gwNewOrder[i]`. */
  reOrderGw: { gwNewOrder: Place[] } & Audience;

  getCdInfo: GatewayKey;
  rebootCD: GatewayKey & GatewayAddress;
  rebootGW: { _id: string } & GatewayAddress;
  downloadFwFromApp: { dataStore: 'A' | 'B' | 'C' | 'G'; gVer: number } & GatewayKey & GatewayAddress & Audience;
  editTxPower: { _id: string; txp: number };
  scanChannel: GatewayKey & GatewayAddress;
  setChannel: GatewayKey & GatewayAddress & { channel: number };
  /** `gId` is the gateway's `macaddr`. */
  fetchTopo: { gId: string };

  editGwSetting: GatewayKey & GatewaySetting & Audience;
  editTSleep: GatewayKey & { tsd: 'S' | 'P' } & Audience;
  editWd: GatewayKey & { wd: 'L' | 'M' } & Audience;
  /** Seconds. */
  editWExp: GatewayAddress & { wExp: number } & Audience;
  editRUnit: GatewayKey & { rUnit: RainUnit; tRain: RainThresholds[] } & Audience;
  editWf: GatewayKey & { wf: number | string } & Audience;
  editCu: GatewayKey & { cu: 'G' | 'F' } & Audience;
  saveAlarmEmail: GatewayKey & { email2: string; email3: string; userId: string };
  editChainSc: GatewayKey & Required<Pick<BatchFields, 'chainSC'>> & Audience;
  editChainScAll: Required<Pick<BatchFields, 'chainSC'>> & Audience;
}

export interface GatewayReplies {
  /** "SucceedOffline" = added, but the gateway is offline. */
  'addNexora-res': Reply & { g?: AddedGateway; serverTimeStamp: number };
  /**
   * The server may leave out the ID. The phone that asked fills it in; the others only get a position in that phone's
   * list.
   */
  'removeNexora-res': Reply & Partial<GatewayAddress> & { gIndex: number };
  'nexoraLocalTime-res': GatewayReply & { rawOffset: number; dstOffset: number; serverTimeStamp: number };
  'editNexoraName-res': GatewayReply & { name: string };
  /** A success without `g` found no such gateway. */
  'editNexoraLocation-res': Reply & {
    g?: { dstOffset: number; rawOffset: number | null; status: GatewayStatus };
    serverTimeStamp: number;
  };
  'reOrderGw-res': Reply & { gwNewOrder: number[] };

  /** No channel, or 0, is a failure. */
  'getCdInfo-res': { nwkChannel?: number };
  'rebootCD-res': InfoReply;
  'rebootGW-res': Reply;
  /** Comes several times: "Succeed" at the start, then "progress". */
  'downloadFwFromApp-res': InfoReply & GatewayAddress & { cur?: number; total?: number };
  /** Succeeds with "Success". */
  'editTxPower-res': InfoReply;
  /** Noise of the channels 11 to 26, 0-255. */
  'scanChannel-res': Reply & { ED?: number[]; channel?: number };
  'setChannel-res': Reply & { channel: number };
  'fetchTopo-res': Reply & {
    /** The gateway's `macaddr`. */
    gId: string;
    /** `NetworkTopology` as JSON text. */
    topo: string;
    gSta: GatewayStatus;
    dev: Record<'pendravel' | 'ext' | 'dWexlet', LinkState[]>;
  };

  'editGwSetting-res': GatewayReply & GatewaySetting;
  'editTSleep-res': GatewayReply & { tsd: 'S' | 'P' };
  'editWd-res': GatewayReply & { wd: 'L' | 'M' };
  'editWExp-res': GatewayReply & { wExp: number };
  'editRUnit-res': GatewayReply & { rUnit: RainUnit; tRain: RainThresholds[] };
  'editWf-res': GatewayReply & { wf: number | string };
  'editCu-res': GatewayReply & { cu: 'G' | 'F' };
  'saveAlarmEmail-res': InfoReply;
  'editChainSc-res': GatewayReply & Required<Pick<BatchFields, 'chainSC'>>;
  'editChainScAll-res': Reply & Required<Pick<BatchFields, 'chainSC'>>;
}

export const gatewayEchoes: Echoes<GatewayCommands> = {
  addNexora: {
    gateway: { gMacAddr: 'macaddr' },
    isAboutOther: ({ g }, { macaddr }) => !!g?.gMacaddr && !macaddr.startsWith(g.gMacaddr),
  },
  removeNexora: { gateway: 'gMacaddr', places: 'gIndex' },
  nexoraLocalTime: { gateway: { gMacaddr: 'macaddr', gMacAddr: 'macaddr' } },
  editNexoraName: { gateway: 'gMacaddr', values: 'name' },
  editNexoraLocation: { gateway: 'macaddr' },
  reOrderGw: { values: 'gwNewOrder' },

  getCdInfo: {},
  rebootCD: {},
  rebootGW: {},
  downloadFwFromApp: { gateway: 'gMacaddr' },
  editTxPower: {},
  scanChannel: {},
  setChannel: { proposes: 'channel' },
  fetchTopo: { gateway: 'gId' },

  editGwSetting: { ...atGatewayKey, names: 'item', values: 'value' },
  editTSleep: { ...atGatewayKey, values: 'tsd' },
  editWd: { ...atGatewayKey, values: 'wd' },
  editWExp: { gateway: 'gMacaddr', values: 'wExp' },
  editRUnit: { ...atGatewayKey, values: 'rUnit', proposes: 'tRain' },
  editWf: { ...atGatewayKey, values: 'wf' },
  editCu: { ...atGatewayKey, values: 'cu' },
  saveAlarmEmail: {},
  editChainSc: { ...atGatewayKey, proposes: 'chainSC', hasOtherValues: hasOtherShortcuts },
  editChainScAll: { proposes: 'chainSC', hasOtherValues: hasOtherShortcuts },
};

/** The fields of a gateway that `editGwSetting` sets. */
export const gatewaySettings = ['LOff', 'vaBrk', 'nau', 'frd'] as const;

export type GatewaySetting = ItemChange<GatewayRecord, (typeof gatewaySettings)[number]>;

/** Where a gateway stands, roughly. */
export interface GardenPlace {
  geoLoc: string;
  /** Short names of the state or province, and of the country; an address may lack them. */
  region?: string;
  country?: string;
  coord: Coordinates;
}

type NewGateway = { ownerId: string; /** With 4 check digits. */ macaddr: string; rawOffset: null } & GardenPlace & {
    rUnit: RainUnit;
    inviteeE?: string;
  };

/** Sent once the user has chosen the time zone that the server could not find. */
interface NewGatewayWithTime {
  macaddr: string;
  geoLoc: string;
  coord: Coordinates;
  dstOffset: 0;
  rawOffset: number;
  rUnit: RainUnit;
  inviteeE?: string;
}

type GatewayWithTime = GatewayRecord & { rawOffset: number; dstOffset: 0 };

/** The new gateway. `gMacaddr` is what its record calls `macaddr`. */
export interface AddedGateway {
  dstOffset: number;
  rawOffset: number | null;
  name: string;
  status: GatewayStatus;
  gVer: string;
  _id: string;
  gMacaddr: string;
}

/** A device's rain-skip thresholds in the new unit. */
export interface RainThresholds {
  macaddr: string;
  rainF: number;
  rainP: number;
}

/** `sta` is "c" for connected or "d" for not connected; anything else means not available. */
export type LinkState = Pick<DeviceKey, 'tId'> & { signal: number; sta: string };

/** A batch has no shortcut if its flag is false, null or missing. */
function hasOtherShortcuts({ chainSC: told }: BatchFields, { chainSC: asked = [] }: BatchFields): boolean {
  return !!told && [0, 1, 2, 3].some((number) => !told[number] !== !asked[number]);
}
