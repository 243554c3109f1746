import { abilities, gatewayFirmware, makesOwnPulses } from '@/app/garden/capabilities';
import { DeviceType, secondsCapable, type PlanMode } from '@/protocol/device-types';
import { ecoMax, gVerGM, MINECOOFFSEC, MINECOOFFSEC_P, MINECOOFFSEC_R8 } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';

/** Durations of this device may have seconds. */
export const takesSeconds = (device: EndDeviceRecord): boolean => abilities.seconds && watersToTheSecond(device);

/** The same for plans that are stored already, whatever the editors of this page offer. */
export const watersToTheSecond = ({ tType }: EndDeviceRecord): boolean =>
  secondsCapable.has(tType ?? DeviceType.tapTimer);

/** Days from one watering day of an interval plan to the next. */
export const longestInterval = 30;

/** Newer gateways keep several interval plans for a device. */
export const holdsSeveralPlans = ({ gVer }: GatewayRecord): boolean =>
  abilities.severalIntervalPlans && gatewayFirmware(gVer) >= systemParameters.value.gVerK4R;

/** Seconds between two pulses of an eco watering. */
export function shortestPause({ tsd }: Pick<GatewayRecord, 'tsd'>, device: EndDeviceRecord): number {
  if (isTwin(device)) return MINECOOFFSEC_R8;
  return tsd === 'P' ? MINECOOFFSEC_P : MINECOOFFSEC;
}

/** Slots of one plan, or of one month of a month plan. */
export const mostSlots = (device: EndDeviceRecord, mode: PlanMode | 'M'): number =>
  systemParameters.value[`${prefixes[mode]}SlotCnt${isTwin(device) ? 'R8' : ''}`];

/** Pulses of one eco plan. Each takes the place of a slot, unless the device makes the pulses itself. */
export const mostPulses = (gateway: GatewayRecord, device: EndDeviceRecord, mode: PlanMode | 'M'): number =>
  makesOwnPulses(gateway.gVer, device) ? ecoMax : mostSlots(device, mode) - abilities.spareSlots;

/** The number of slots that is too much for a gateway. */
export const gatewayLimit = ({ gVer }: GatewayRecord): number =>
  gatewayFirmware(gVer) >= gVerGM ? abilities.slotMax : systemParameters.value.totalSlotCnt;

const isTwin = ({ tType }: EndDeviceRecord): boolean => tType === DeviceType.twinTapTimer;

const prefixes = { M: 'm', T: 't', D: 'c', O: 'o', I: 'i', Y: 'y' } as const;
