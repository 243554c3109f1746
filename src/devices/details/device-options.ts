import {
  canCheckFlowDespiteAlert,
  deviceFirmware,
  gatewayFirmware,
  generationOf,
  hasAdvancedFlow,
  takesTwoInchMeter,
} from '@/app/garden/capabilities';
import { gatewaySetting } from '@/devices/gateway/gateway-settings';
import { DeviceType, flowMeter, secondsCapable, valveController } from '@/protocol/device-types';
import { gVerDisOW, gVerLowTempSkip, gVerMasterValve, gVerNWThrd, gVerSmallFlowMeter } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { parameter } from './device-parameters';

/** What the firmware of a gateway and of a device lets the user see and set on the device's page. */
export function deviceOptions(gateway: GatewayRecord, device: EndDeviceRecord) {
  const version = gatewayFirmware(gateway.gVer);
  const type = device.tType ?? DeviceType.tapTimer;
  return {
    /** The time in which missing water is noticed. `shutOffWindow` is another one: for water that doesn't stop. */
    hasCutOffWindow: version > gVerNWThrd,
    canBeMasterValve: version >= gVerMasterValve,
    canSkipPorts: version >= gVerLowTempSkip,
    canIgnoreButtonRuns: version >= gVerSmallFlowMeter,
    canStopOffline: version >= gVerDisOW && type !== DeviceType.tapTimer && type !== DeviceType.flowTapTimer,
    /** The devices that can water by the second are also those whose button has settings. */
    hasManualButton: secondsCapable.has(type),
    hasAntiFreeze: hasAntiFreeze(device),
    hasValveKinds: withValveKinds.has(type),
    /** Opening and closing the valve have pulses of their own. */
    hasTwoPulses: valveController.has(type) && deviceFirmware(device) >= 600,
    /** The micro flow meter measures right without calibration. */
    needsNoCalibration: withPluggedMeter.has(type) && generationOf(device) > 8,
    takesTwoInchMeter: takesTwoInchMeter(gateway, device),
    canCheckFlowDespiteAlert: canCheckFlowDespiteAlert(device),
    hasAdvancedFlow: hasAdvancedFlow(gateway, device),
  };
}

export type DeviceOptions = ReturnType<typeof deviceOptions>;

/** Tap timers whose flow meter has a plug, and may be of the standard or the micro kind. */
export const withPluggedMeter: ReadonlySet<number> = new Set([
  DeviceType.flowTapTimer,
  DeviceType.flowTapTimer2,
  DeviceType.flowTapTimer2N32,
]);

/** The settings of a device. One that was never changed is missing from the record, or 0: then a default counts. */
export function deviceSettings(device: EndDeviceRecord) {
  const pulse = device.pulse || 100;
  const chargeDur = device.chargeDur || 100;
  return {
    /** mL/min. */
    pbThrd: device.pbThrd || 35_000,
    pcThrd: device.pcThrd || 2000,
    /** ms. */
    pDelay: device.pDelay || 60_000,
    fmc: device.fmc || 1,
    pulse,
    chargeDur,
    pulseC: device.pulseC || pulse,
    chargeDurC: device.chargeDurC || chargeDur,
    batt: device.batt || 1,
    latchType: device.latchType ?? 0,
  };
}

/** The window in which a failed shut-off is noticed: the device's own if it can have one, otherwise the gateway's. */
export const shutOffWindow = (gateway: GatewayRecord, device: EndDeviceRecord): number =>
  (hasAdvancedFlow(gateway, device) && parameter(device, 'vaBrk')) || gatewaySetting(gateway, 'vaBrk') || 3;

/** The code of each window, and the seconds that it stands for. */
export function shutOffWindows({ tsd }: GatewayRecord): { value: number; seconds: number }[] {
  const codes = Array.from({ length: 12 }, (_, index) => index + 1);
  if (tsd === 'P') return codes.map((value) => ({ value, seconds: value * 5 }));
  return [...codes, 20, 40].map((value) => ({ value, seconds: value * 15 }));
}

/**
 * The range of a device's flow meter, and the lowest rate that it surely notices. Undefined without a flow meter, and
 * for an unknown model.
 */
export function flowMeterRange(device: EndDeviceRecord): { range: string; lowest: string } | undefined {
  const { tType = DeviceType.tapTimer, fmt, latchType } = device;
  if (!valveController.has(tType)) {
    if (!flowMeter.has(tType)) return undefined;
    if (fmt === 1) return { range: Lan.fmc3s, lowest: Lan.fmc6s };
    return fmt ? undefined : { range: Lan.fmc2, lowest: Lan.fmc5 };
  }
  if (withValveKinds.has(tType) && latchType) {
    return latchType === 2 ? { range: Lan.fmc3f6, lowest: Lan.fmc6f6 } : undefined;
  }
  if (fmt === 5) return { range: Lan.fmc3b, lowest: Lan.fmc6b };
  return fmt === 4 ? { range: Lan.fmc3, lowest: Lan.fmc6 } : undefined;
}

const withValveKinds: ReadonlySet<number> = new Set([
  DeviceType.valveController4,
  DeviceType.valveController2,
  DeviceType.valveController4N32,
  DeviceType.valveController2N32,
]);

const withoutThermometer: ReadonlySet<number> = new Set([
  DeviceType.tapTimer,
  DeviceType.flowTapTimer,
  DeviceType.valveController4,
  DeviceType.valveController2,
  DeviceType.valveController1,
]);

function hasAntiFreeze(device: EndDeviceRecord): boolean {
  const type = device.tType ?? DeviceType.tapTimer;
  const isTimer2 = type === DeviceType.tapTimer2 || type === DeviceType.flowTapTimer2;
  return !withoutThermometer.has(type) && !(isTimer2 && generationOf(device) < 5);
}
