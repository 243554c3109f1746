import { advFlow, DeviceType, n32, valveController } from '@/protocol/device-types';
import {
  EmailLength,
  gVerAdv,
  gVerGM,
  gVerKV2Inch,
  gVerPAUSE,
  MISSING_WATERING_MARGIN,
  PendravelNameLength,
  slotMax,
} from '@/protocol/limits';
import type { WateringType } from '@/protocol/plans';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/nexora';

type Firmware = string | undefined;

/** What the way to the gateways allows, whatever their firmware can do. A page sets its own before it shows anything. */
export const abilities = {
  /** Durations with seconds. */
  seconds: true,
  volumes: true,
  /** Devices that can do so make the pulses of eco watering themselves. */
  pulsesInDevice: true,
  /** A device keeps several interval plans, each with a name. */
  severalIntervalPlans: true,
  /** Slots of a plan can be changed in place, and copied to other days or months. */
  slotEditing: true,
  /** Who adds a valve controller is asked for the make of its valves. */
  valveQuestion: true,
  /** A device's page stays closed while its gateway's firmware is too old for it. */
  firmwareTest: true,
  /** A scan that may not use the camera has words of its own. */
  cameraRefusal: false,
  /** Width of a gateway's or a device's name. */
  nameWidth: PendravelNameLength,
  /** So many of a plan's slots can't be filled with pulses. */
  spareSlots: 0,
  /** Longest address that hears of alerts. */
  alertEmailLength: EmailLength,
  /** Units of time-out for dismissing an alarm, unless the device itself must hear of it. */
  dismissalUnits: 7,
  /** Days of past and of forecast rain at a gateway that has none set. */
  rainWindow: 2,
  /** The button that takes the thresholds of rain, by the key of its text. */
  rainButton: 'okText' as 'okText' | 'save',
  /** The price of water has exactly two decimals, not up to four. */
  priceInCents: false,
  /** Who looks after several gardens can go to the list of them. */
  ownerList: true,
  /** The next sign-in opens the gateway and the devices that were on screen last. */
  lastPlace: true,
  /** Most active slots of a newer gateway. */
  slotMax,
  /**
   * A run whose next report stays away is over, so many seconds after its last report, or after the one that a device
   * list tells of; without `everyRun` the time that it had left comes on top, but for its last minutes.
   */
  missingReport: {
    everyRun: false,
    afterReport: 59 + MISSING_WATERING_MARGIN,
    afterList: 59 + MISSING_WATERING_MARGIN,
  },
};

/** The firmware number of a gateway; 0 without one. */
export const extractGVer = (gVer: Firmware): number => digits(gVer, 1, 6);

/** The firmware number of the gateway's radio module; its own where it names none. */
export function extractCdVer(gVer: Firmware): number {
  const radio = gVer?.indexOf('_C') ?? -1;
  return radio < 0 ? extractGVer(gVer) : digits(gVer, radio + 2, radio + 7);
}

/** The newest firmware of the gateway's line; 0 for a line that is not followed. */
export function getGverLatest(gVer: Firmware): number {
  const { gVerLatest, gVerLatest4Mqtt, gVerLatestv2 } = systemParameters.value;
  if (/^[ABC]/.test(gVer ?? '')) return extractGVer(gVer) > 50_000 ? gVerLatest4Mqtt : gVerLatest;
  return /^[GHS]/.test(gVer ?? '') ? gVerLatestv2 : 0;
}

/** What a device can water by: "v" time and volume, "d" time only. */
export function checkPnVer(pn: EndDeviceRecord, gVer: Firmware): WateringType {
  const type = typeOf(pn);
  const major = valveController.has(type) ? digits(pn.tVer, 3, 4) : generationOf(pn);
  const byTimeOnly: number[] = [DeviceType.tapTimer2, DeviceType.tapTimer2N32];
  if (!abilities.volumes || extractGVer(gVer) < gVerPAUSE || major < 5 || byTimeOnly.includes(type)) return 'd';
  return pn.fms === 'on' ? 'v' : 'd';
}

/** The device itself makes the pulses of eco watering. */
export function checkEco2(gVer: Firmware, pn: EndDeviceRecord): boolean {
  if (!abilities.pulsesInDevice || extractGVer(gVer) < gVerGM) return false;
  return valveController.has(typeOf(pn)) ? firmwareVersion(pn) >= 800 : n32.has(typeOf(pn));
}

/** Advanced flow monitoring. */
export const checkAdv = (gateway: GatewayRecord, pn: EndDeviceRecord): boolean =>
  advFlow.has(typeOf(pn)) && firmwareVersion(pn) >= 1000 && extractGVer(gateway.gVer) >= gVerAdv;

/** Repeated alerts of a high or low flow rate. */
export function checkKeepMonitorHighOrLowAlert(pn: EndDeviceRecord): boolean {
  const onlyOnce = advFlow.has(typeOf(pn)) && firmwareVersion(pn) >= 1000 && firmwareVersion(pn) < 1014;
  return !onlyOnce;
}

export const checkSupportKV2Inch = (gateway: GatewayRecord, pn: EndDeviceRecord): boolean =>
  valveController.has(typeOf(pn)) && extractGVer(gateway.gVer) >= gVerKV2Inch && firmwareVersion(pn) >= 1035;

const typeOf = (pn: EndDeviceRecord): number => pn.tType ?? DeviceType.tapTimer;

/** The generation that a device's firmware text names. */
export const generationOf = (pn: EndDeviceRecord): number => digits(pn.tVer, 1, 2);

/** The firmware number of a device: two digits of version, two of revision. */
export const firmwareVersion = (pn: EndDeviceRecord): number => digits(pn.tVer, 3, 6);

/** The whole number that a firmware text holds from one character to another, counted from 0. */
const digits = (text: Firmware, first: number, last: number): number =>
  Number.parseInt(text?.slice(first, last + 1) ?? '', 10) || 0;
