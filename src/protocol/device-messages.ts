import { atDevice, atGatewayKey, type Echoes } from './echoes.ts';
import type {
  Audience,
  DeviceAddress,
  DeviceReply,
  FieldChange,
  GatewayAddress,
  GatewayKey,
  GatewayReply,
  Reply,
} from './messages.ts';
import type { Place, Told } from './place.ts';
import type { DataBoxRecord, EndDeviceRecord, ExtenderRecord, OutletNumber, ValveFields } from './records.ts';

/** Adding, ordering and setting up end devices and extenders. */
export interface DeviceCommands {
  addPendravel: NewDevice;
  removePendravel: RemovedDevice;
  movePendravel: MovedDevice;
  editPendravelName: DeviceName;
  editPendravelLocation: DeviceAddress & { location: string } & Audience;
  /** New place i takes the device at the old place `pnNewOrder[i]`. */
  reOrderPn: GatewayAddress & { pnNewOrder: Place[] } & Audience;
  hideDevice: DeviceAddress & HiddenDevice & Audience;
  editExt: DeviceAddress & ExtenderLight & Audience;

  /** Minutes. */
  editSafeDur: GatewayKey & { tMacaddr: string; safeDur: number };
  editChildLock: GatewayKey & { tMacaddr: string; cls: 0 | 1 | 2 };
  editPnp: DeviceAddress & DeviceParameter & Audience;
  /** Milliseconds. */
  setPulseWidth: GatewayKey & { tMacaddr: string; tIndex: Place; value: number; item: PulseItem };
  /** For the whole device: `tMacaddr` has no outlet suffix here and in `editLatchType`. */
  editBatt: Audience & GatewayKey & { tMacaddr: string; value: 1 | 2 | 3; item: 'batt' };
  editLatchType: DeviceAddress & ValveModel & { tType: number } & Audience;
  editSafp: DeviceAddress & { value: AntiFreezeSettings } & Audience;

  /** `gId` is the gateway's `macaddr`. */
  initRelay: { gId: string; tId: string; stat: 0 | 1 };
  pendravelPERTest: GatewayKey & DeviceAddress & RadioTest & Audience & { tType: number };
  editFmc: DeviceAddress & { fmc: number } & Audience;
  /** Minutes. */
  calibrateFlowMeter: GatewayKey & GatewayAddress & { tId: string; duration: number } & Audience;
}

export interface DeviceReplies {
  'addPendravel-res': AddedDevice;
  /**
   * The server may leave out the IDs, also in the next answer. The phone that asked fills them in; the others only get
   * positions in that phone's lists.
   */
  'removePendravel-res': Reply & Partial<DeviceAddress> & { rm: boolean; t: number; gIndex: number; tIndex: number };
  'movePendravel-res': Reply &
    Partial<GatewayAddress> & {
      gIndex: number;
      targetGindex: number;
      targetGmacaddr?: string;
      tMacaddr: string;
      t: number;
    };
  'editPendravelName-res': DeviceReply & { device: NamedList; name: string; gIndex: string };
  'editPendravelLocation-res': DeviceReply & { location: string };
  'reOrderPn-res': GatewayReply & { pnNewOrder: number[] };
  'hideDevice-res': Reply & Partial<DeviceAddress> & Told<HiddenDevice>;
  'editExt-res': DeviceReply & ExtenderLight;

  'editSafeDur-res': DeviceReply & { safeDur: number };
  'editChildLock-res': DeviceReply & { cls: 0 | 1 | 2 };
  'editPnp-res': DeviceReply & DeviceParameter;
  'setPulseWidth-res': GatewayReply & PulseWidths & { tIndex: number };
  'editBatt-res': Reply & GatewayKey & { item: 'batt'; value: 1 | 2 | 3; tMacaddr: string };
  'editLatchType-res': DeviceReply & ValveModel & Record<PulseItem, number>;
  'editSafp-res': DeviceReply & { value: Told<AntiFreezeSettings> };

  /** Succeeds with "Success". */
  'initRelay-res': Reply;
  /** Comes repeatedly; the last one is not `running`. */
  'pendravelPERTest-res': DeviceReply & { running: boolean; pktSend: number; pktRecv: number };
  'editFmc-res': DeviceReply & { fmc: number };
  'calibrateFlowMeter-res': DeviceReply;
  /** `nWThrd` in seconds. This app changes it by `editPnp`: the event comes only when another client has asked. */
  'editNWThrd-res': DeviceReply & { nWThrd: number };
}

export const deviceEchoes: Echoes<DeviceCommands> = {
  addPendravel: {
    gateway: { gMacAddr: 'gMacaddr' },
    isAboutOther: ({ pendravel }, { tMacaddr }) => !!pendravel?.macaddr && !tMacaddr.startsWith(pendravel.macaddr),
  },
  removePendravel: { ...atDevice, places: ['gIndex', 'tIndex'], names: ['t', 'rm'] },
  movePendravel: { ...atDevice, places: 'gIndex', names: 't', values: ['targetGindex', 'targetGmacaddr'] },
  editPendravelName: { ...atDevice, names: 'device', values: 'name' },
  editPendravelLocation: { ...atDevice, values: 'location' },
  reOrderPn: { gateway: 'gMacaddr', values: 'pnNewOrder' },
  hideDevice: { ...atDevice, places: ['gIndex', 'tIndex'], names: 'field', values: 'value' },
  editExt: { ...atDevice, names: 'field', values: 'value' },

  editSafeDur: { ...atGatewayKey, device: 'tMacaddr', values: 'safeDur' },
  editChildLock: { ...atGatewayKey, device: 'tMacaddr', values: 'cls' },
  editPnp: { ...atDevice, names: 'field', values: 'value' },
  // The device takes the nearest width that it can make.
  setPulseWidth: { ...atGatewayKey, places: 'tIndex' },
  editBatt: { gateway: 'gId', device: 'tMacaddr', names: 'item', values: 'value' },
  // A valve may come with a flow meter of its own.
  editLatchType: { ...atDevice, values: 'latchType', proposes: 'fmt' },
  editSafp: { ...atDevice, values: 'value' },

  initRelay: {},
  pendravelPERTest: atDevice,
  editFmc: { ...atDevice, proposes: 'fmc' },
  calibrateFlowMeter: { gateway: 'gMacaddr', device: { tMacaddr: 'tId' } },
};

/** Whether the smart-home voice service must read the devices of this owner again. */
export interface SmartHomeSync {
  requestSync: boolean;
  ownerUsername: string;
}

interface NewDevice extends SmartHomeSync, Partial<ValveModel> {
  gMacaddr: string;
  /** With 4 check digits. */
  tMacaddr: string;
  username: string;
  appVerCode: number;
  userId: string;
  lan: string;
}

interface AddedDevice extends Reply {
  gMacAddr: string;
  t: number;
  /** One record, also for a device with several outlets; its `macaddr` has no suffix. */
  pendravel: EndDeviceRecord | DataBoxRecord | ExtenderRecord;
  message?: string;
  deviceType?: string;
}

/** A device without its outlet suffix, with its position. */
interface DevicePlace {
  gMacaddr: string;
  gIndex: Place;
  tMacaddr: string;
  tIndex: Place;
}

type RemovedDevice = DevicePlace & { username: string; t: number; userId: string; rm: true } & SmartHomeSync;

type MovedDevice = DevicePlace & {
  targetGindex: Place;
  targetGmacaddr: string;
  username: string;
  t: number;
} & Audience & {
    rm: false;
  };

type NamedList = 'pendravel' | 'ext';

/** `gIndex` is the gateway's position as text. */
type DeviceName = { gIndex: `${Place}` } & DeviceAddress & { name: string } & Audience & {
    device: NamedList;
  } & SmartHomeSync;

interface HiddenDevice {
  value: boolean;
  field: 'hide';
  gIndex: Place;
  tIndex: Place;
}

export type ExtenderLight = FieldChange<ExtenderRecord, 'ec' | 'enc'>;

/** The fields of a device that `editPnp` sets: a switch, or a number with its least and greatest value. */
export const deviceParameters = {
  disOw: 'switch',
  valveBrokenAF: 'switch',
  noWaterAF: 'switch',
  ltsp: [1, 6],
  vaBrk: [1, 40],
  nWThrd: [30, 600],
  fmt: [0, 5],
  tt: [-20, 80],
  tf: [600, 60_000],
} as const satisfies Partial<Record<keyof EndDeviceRecord, 'switch' | [number, number]>>;

export type DeviceParameter = FieldChange<EndDeviceRecord, keyof typeof deviceParameters>;

export type PulseItem = 'pulse' | 'pulseC' | 'chargeDur' | 'chargeDurC';

/** Pulse and charging times in ms. The record of the device calls the pulses `pulse` and `pulseC`. */
interface PulseWidths {
  pulseWidth: number;
  chargeDur: number;
  pulseWidthC: number;
  chargeDurC: number;
}

type ValveModel = Required<Pick<ValveFields, 'latchType'>> & { fmt: NonNullable<EndDeviceRecord['fmt']> };

interface RadioTest {
  duration: number;
  interval: number;
  payload: number;
}

/** `mZone` marks a device with several outlets, of which one flushes. */
export type AntiFreezeSettings = Required<
  Pick<ValveFields, 'tf' | 'safp' | 'saft' | 'safd' | 'safe' | 'saff' | 'safg'>
> &
  ({ mZone: false } | FlushingOutlet);

interface FlushingOutlet {
  mZone: true;
  safz: OutletNumber;
  /** Position, name and ID without suffix of the record that holds the settings. */
  mZoneIndex: Place;
  safzName: string;
  mZoneTid: string;
}
