import { deviceFirmware, gatewayFirmware } from '@/app/garden/capabilities';
import { advFlow, DeviceType, valveController } from '@/protocol/device-types';
import { gVerAdv, gVerExt, gVerF6, gVerGM, gVerH5 } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';

type ObstacleText =
  'gvood' | 'gvoodR8' | 'gvoodS' | 'gvoodV' | 'gvoodExt' | 'gverErr2b' | 'gverErr3b' | 'tVerErr2' | 'tVerErr3';

/** What a gateway and a device can't do together. If it `refuses`, not even the device's page opens. */
export interface FirmwareObstacle {
  text: ObstacleText;
  refuses: boolean;
}

/** Why a gateway's firmware can't serve a device, or the device's own firmware its valve. Undefined if both can. */
export function firmwareObstacle(gateway: GatewayRecord, device: EndDeviceRecord): FirmwareObstacle | undefined {
  const [unsupported] = unsupportedBy(gateway, device);
  if (unsupported) return { text: unsupported, refuses: true };
  const type = device.tType ?? DeviceType.tapTimer;
  const version = deviceFirmware(device);
  if (advFlow.has(type) && version >= 1000 && gatewayFirmware(gateway.gVer) < gVerAdv) {
    return { text: 'gverErr3b', refuses: true };
  }
  if (!device.tVer || device.latchType !== 2) return undefined;
  if (fourZones.has(type) && version < 700) return { text: 'tVerErr2', refuses: false };
  return twoZones.has(type) && version < 900 ? { text: 'tVerErr3', refuses: false } : undefined;
}

/** Why a gateway's firmware is too old for a kind of device and its valve: the text of each reason. */
export function unsupportedBy(
  { gVer }: GatewayRecord,
  { tType = DeviceType.tapTimer, latchType }: Pick<EndDeviceRecord, 'tType' | 'latchType'>,
): ObstacleText[] {
  const { gVerK4, gVerR8, gVerK4R, gVerKV } = systemParameters.value;
  const needs: [applies: boolean, version: number, text: ObstacleText][] = [
    [tType === DeviceType.flowTapTimer, gVerK4, 'gvood'],
    [tType === DeviceType.twinTapTimer, gVerR8, 'gvoodR8'],
    [tType === DeviceType.tapTimer2 || tType === DeviceType.flowTapTimer2, gVerK4R, 'gvoodS'],
    [valveController.has(tType), gVerKV, 'gvoodV'],
    [latchType === 2 && fourZones.has(tType), gVerF6, 'gverErr2b'],
    [latchType === 2 && twoZones.has(tType), gVerH5, 'gverErr3b'],
    [newTimers.has(tType), gVerGM, 'gverErr3b'],
    [tType === DeviceType.extender, gVerExt, 'gvoodExt'],
  ];
  return needs.filter(([applies, version]) => applies && gatewayFirmware(gVer) < version).map(([, , text]) => text);
}

const fourZones: ReadonlySet<number> = new Set([DeviceType.valveController4, DeviceType.valveController4N32]);
const twoZones: ReadonlySet<number> = new Set([DeviceType.valveController2, DeviceType.valveController2N32]);
const newTimers: ReadonlySet<number> = new Set([
  DeviceType.twinTapTimerN32,
  DeviceType.flowTapTimer2N32,
  DeviceType.tapTimer2N32,
]);
