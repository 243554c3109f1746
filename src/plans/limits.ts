import { checkEco2, extractGVer } from '@/app/capabilities';
import { DeviceType, secondsCapable } from '@/protocol/device-types';
import { ecoMax, gVerGM, MINECOOFFSEC, MINECOOFFSEC_P, MINECOOFFSEC_R8, slotMax } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/nexora';

/** Durations of this device may have seconds. */
export const takesSeconds = ({ tType }: EndDeviceRecord): boolean => secondsCapable.has(tType ?? DeviceType.tapTimer);

/** Seconds between two pulses of an eco watering. */
export function shortestPause(gateway: GatewayRecord, device: EndDeviceRecord): number {
  if (isTwin(device)) return MINECOOFFSEC_R8;
  return gateway.tsd === 'P' ? MINECOOFFSEC_P : MINECOOFFSEC;
}

/** Pulses of one instant watering. */
export function mostInstantPulses(gateway: GatewayRecord, device: EndDeviceRecord): number {
  if (checkEco2(gateway.gVer, device)) return ecoMax;
  const { mSlotCnt, mSlotCntR8 } = systemParameters.value;
  return isTwin(device) ? mSlotCntR8 : mSlotCnt;
}

/** The number of slots that is too much for a gateway. */
export const gatewayLimit = ({ gVer }: GatewayRecord): number =>
  extractGVer(gVer) >= gVerGM ? slotMax : systemParameters.value.totalSlotCnt;

const isTwin = ({ tType }: EndDeviceRecord): boolean => tType === DeviceType.twinTapTimer;
