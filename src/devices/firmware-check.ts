/*
 * Finds the first reason why a gateway and a device can't work together, by comparing their
 * firmware with the version that each kind of device needs. The gateway's shortcomings refuse the
 * device; the device's own old firmware only warns. The checks form one chain in which the first
 * hit wins, so their order decides which text the user gets.
 */
import { extractGVer, firmwareVersion } from '@/app/capabilities';
import { advFlow, DeviceType, valveController } from '@/protocol/device-types';
import { gVerAdv, gVerF6, gVerGM, gVerH5 } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/nexora';

type ObstacleText = 'gvood' | 'gvoodR8' | 'gvoodS' | 'gvoodV' | 'gverErr2b' | 'gverErr3b' | 'tVerErr2' | 'tVerErr3';

/** What a gateway and a device can't do together; with `refuses` the device can't be looked after at all. */
export interface FirmwareObstacle {
  text: ObstacleText;
  refuses: boolean;
}

/** Whether a gateway's firmware can serve a device, and the device's own firmware its valve. */
export function firmwareObstacle(gateway: GatewayRecord, device: EndDeviceRecord): FirmwareObstacle | undefined {
  const { gVerK4, gVerR8, gVerK4R, gVerKV } = systemParameters.value;
  const { latchType, tVer } = device;
  const type = device.tType ?? DeviceType.tapTimer;
  const gatewayVersion = extractGVer(gateway.gVer);
  const deviceVersion = firmwareVersion(device);
  const isF6 = latchType === 2 && fourZones.has(type);
  const isH5 = latchType === 2 && twoZones.has(type);

  // A version equal to the needed one is enough. Undefined stands for a passed check and lets the
  // `??` chain go on.
  const refuse = (applies: boolean, needed: number, text: ObstacleText): FirmwareObstacle | undefined =>
    applies && gatewayVersion < needed ? { text, refuses: true } : undefined;
  // Without a `tVer` there is no warning, since the device's version isn't known.
  const warn = (applies: boolean, needed: number, text: ObstacleText): FirmwareObstacle | undefined =>
    applies && tVer && deviceVersion < needed ? { text, refuses: false } : undefined;

  // Refusals must stay ahead of warnings. A four-zone controller with `latchType` 2 and version
  // 650 gets `gverErr2b` if its gateway is older than `gVerF6`; only when all gateway checks pass
  // does 650 < 700 give `tVerErr2`.
  return (
    refuse(type === DeviceType.flowTapTimer, gVerK4, 'gvood') ??
    refuse(type === DeviceType.twinTapTimer, gVerR8, 'gvoodR8') ??
    refuse(type === DeviceType.tapTimer2 || type === DeviceType.flowTapTimer2, gVerK4R, 'gvoodS') ??
    refuse(valveController.has(type), gVerKV, 'gvoodV') ??
    refuse(isF6, gVerF6, 'gverErr2b') ??
    refuse(isH5, gVerH5, 'gverErr3b') ??
    refuse(newTimers.has(type), gVerGM, 'gverErr3b') ??
    refuse(advFlow.has(type) && deviceVersion >= 1000, gVerAdv, 'gverErr3b') ??
    warn(isF6, 700, 'tVerErr2') ??
    warn(isH5, 900, 'tVerErr3')
  );
}

const fourZones: ReadonlySet<number> = new Set([DeviceType.valveController4, DeviceType.valveController4N32]);
const twoZones: ReadonlySet<number> = new Set([DeviceType.valveController2, DeviceType.valveController2N32]);
const newTimers: ReadonlySet<number> = new Set([
  DeviceType.twinTapTimerN32,
  DeviceType.flowTapTimer2N32,
  DeviceType.tapTimer2N32,
]);
