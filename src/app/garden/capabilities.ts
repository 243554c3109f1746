import { advFlow, DeviceType, n32, valveController } from '@/protocol/device-types';
import {
  DEVICE_NAME_WIDTH,
  EMAIL_LENGTH,
  gVerAdv,
  gVerGM,
  gVerKV2Inch,
  gVerPAUSE,
  MISSING_WATERING_MARGIN,
  slotMax,
} from '@/protocol/limits';
import type { WateringType } from '@/protocol/plans';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';

type Firmware = string | undefined;

/** What the app offers, whatever the gateways' firmware can do. The page for the home network sets its own values. */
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
  /** A user who adds a valve controller is asked for the make of its valves. */
  valveQuestion: true,
  /** A device's page stays closed while its gateway's firmware is too old for it. */
  firmwareTest: true,
  /** If the app may not use the camera, the user reads just that, and not the scanner's error message. */
  cameraRefusal: false,
  /** Width of a gateway's or a device's name. */
  nameWidth: DEVICE_NAME_WIDTH,
  /** So many slots of a plan stay free when pulses take the others. */
  spareSlots: 0,
  /** Most characters in the e-mail address for alerts. */
  alertEmailLength: EMAIL_LENGTH,
  /** Time-out for dismissing an alarm, as a number of `TimeOutPeriod`s, unless the device itself must be told. */
  dismissalPeriods: 7,
  /** Over how many days past and forecast rain count if the gateway has no setting for that. */
  rainWindow: 2,
  /** The key of the text on the button that saves the thresholds of rain. */
  rainButton: 'okText' as 'okText' | 'save',
  /** The price of water has exactly two decimals, not up to four. */
  priceWithTwoDecimals: false,
  /** A user who looks after several gardens can open the list of them. */
  ownerList: true,
  /** The next sign-in opens the gateway and the devices that were on screen last. */
  storesPositions: true,
  /** Most active slots of a newer gateway. */
  slotMax,
  /**
   * After how many seconds a run counts as over if no further report comes: counted from the last report, or from the
   * one in a device list. The time that the run had left is added, except in its last minutes, or if `everyRun` is set.
   */
  missingReport: {
    everyRun: false,
    afterReport: 59 + MISSING_WATERING_MARGIN,
    afterList: 59 + MISSING_WATERING_MARGIN,
  },
};

/** The firmware number of a gateway; 0 without one. */
export const gatewayFirmware = (gVer: Firmware): number => digits(gVer, 1, 6);

/** The firmware number of the gateway's radio module, or of the gateway if its text names no module. */
export function radioFirmware(gVer: Firmware): number {
  const radio = gVer?.indexOf('_C') ?? -1;
  return radio < 0 ? gatewayFirmware(gVer) : digits(gVer, radio + 2, radio + 7);
}

/** The newest firmware of the gateway's line; 0 if the server doesn't tell that. */
export function newestFirmware(gVer: Firmware): number {
  const { gVerLatest, gVerLatest4Mqtt, gVerLatestv2 } = systemParameters.value;
  if (/^[ABC]/.test(gVer ?? '')) return gatewayFirmware(gVer) > 50_000 ? gVerLatest4Mqtt : gVerLatest;
  return /^[GHS]/.test(gVer ?? '') ? gVerLatestv2 : 0;
}

/** Whether the gateway's firmware can serve more than one user. */
export const canBeShared = ({ gVer }: GatewayRecord): boolean =>
  gatewayFirmware(gVer) >= systemParameters.value.gVerShareDevice;

/** What a device can water by: "v" time and volume, "d" time only. */
export function wateringTypeOf(device: EndDeviceRecord, gVer: Firmware): WateringType {
  const type = typeOf(device);
  const major = valveController.has(type) ? digits(device.tVer, 3, 4) : generationOf(device);
  const byTimeOnly: number[] = [DeviceType.tapTimer2, DeviceType.tapTimer2N32];
  if (!abilities.volumes || gatewayFirmware(gVer) < gVerPAUSE || major < 5 || byTimeOnly.includes(type)) return 'd';
  return device.fms === 'on' ? 'v' : 'd';
}

/** Whether the device itself makes the pulses of eco watering. */
export const makesOwnPulses = (gVer: Firmware, device: EndDeviceRecord): boolean =>
  abilities.pulsesInDevice && canMakePulses(gVer, device);

/** The same for plans that go through the server, from whichever page they are sent. */
export function canMakePulses(gVer: Firmware, device: EndDeviceRecord): boolean {
  if (gatewayFirmware(gVer) < gVerGM) return false;
  return valveController.has(typeOf(device)) ? deviceFirmware(device) >= 800 : n32.has(typeOf(device));
}

export const hasAdvancedFlow = (gateway: GatewayRecord, device: EndDeviceRecord): boolean =>
  advFlow.has(typeOf(device)) && deviceFirmware(device) >= 1000 && gatewayFirmware(gateway.gVer) >= gVerAdv;

/** Whether the flow of new waterings can be checked while an alert of a high or low flow rate is still shown. */
export function canCheckFlowDespiteAlert(device: EndDeviceRecord): boolean {
  const onlyOnce = advFlow.has(typeOf(device)) && deviceFirmware(device) >= 1000 && deviceFirmware(device) < 1014;
  return !onlyOnce;
}

export const takesTwoInchMeter = (gateway: GatewayRecord, device: EndDeviceRecord): boolean =>
  valveController.has(typeOf(device)) && gatewayFirmware(gateway.gVer) >= gVerKV2Inch && deviceFirmware(device) >= 1035;

const typeOf = (device: EndDeviceRecord): number => device.tType ?? DeviceType.tapTimer;

/** The generation that a device's firmware text names. */
export const generationOf = (device: EndDeviceRecord): number => digits(device.tVer, 1, 2);

/** The firmware number of a device: two digits of version, two of revision. */
export const deviceFirmware = (device: EndDeviceRecord): number => digits(device.tVer, 3, 6);

/** The whole number that a firmware text holds from one character to another, counted from 0. */
const digits = (text: Firmware, first: number, last: number): number =>
  Number.parseInt(text?.slice(first, last + 1) ?? '', 10) || 0;
