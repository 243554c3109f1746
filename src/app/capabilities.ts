import { advFlow, DeviceType, n32, valveController } from '@/protocol/device-types';
import { gVerAdv, gVerGM, gVerKV2Inch, gVerPAUSE } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import type { WateringType } from '@/protocol/plans';
import { systemParameters } from '@/services/nexora';

type Firmware = string | undefined;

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
  if (extractGVer(gVer) < gVerPAUSE || major < 5 || byTimeOnly.includes(type)) return 'd';
  return pn.fms === 'on' ? 'v' : 'd';
}

/** The device itself makes the pulses of eco watering. */
export function checkEco2(gVer: Firmware, pn: EndDeviceRecord): boolean {
  if (extractGVer(gVer) < gVerGM) return false;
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
