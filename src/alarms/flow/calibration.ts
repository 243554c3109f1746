import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { addressOf } from '@/app/link/addressing';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { deviceOffline, gatewayOffline, ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { watersOrWaits } from '@/devices/live/work-ahead';
import { refusesToOpen } from '@/plans/checks/valve-opening';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord, InstantModeRecord } from '@/protocol/records';
import type { ServerReports } from '@/protocol/reports';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

interface Calibrations {
  /** How many minutes the flow needs to settle before the device measures, as the user chose last. */
  settlingMinutes: number;
  /** Minutes that each calibration under way takes, by the ID of its device. */
  runningMinutes: Record<string, number>;
}

const state = mainState((): Calibrations => ({ settlingMinutes: 1, runningMinutes: {} }));

/** How many minutes a device's calibration takes, while one is under way. */
export const calibrationMinutes = ({ macaddr }: EndDeviceRecord): number | undefined => state.runningMinutes[macaddr];

/** A calibration as an instant watering: the server may only tell that it has begun, not how long it takes. */
export function calibrationRun(macaddr: string): Partial<InstantModeRecord> | undefined {
  const asked = awaitedPayloads('calibrateFlowMeter').find(({ tId }) => tId === macaddr);
  const duration = asked?.duration ?? state.runningMinutes[macaddr];
  return duration ? { action: true, duration, doBackSwitch: true, wType: 'd', multi: false } : undefined;
}

export interface CalibrationProps {
  chosen: number;
  close: (minutes?: number) => void;
}

/** Asks how long the pipe needs to fill, and lets the device measure itself. */
export async function calibrateFlowMeter(gateway: GatewayRecord, device: EndDeviceRecord): Promise<void> {
  if (refusesToCalibrate({ gateway, device })) return;
  const minutes = await openPopUp('calibrate-flow-meter', { chosen: state.settlingMinutes }).closed;
  const at = findDevice(device.macaddr);
  if (minutes === undefined || !at) return;
  state.settlingMinutes = minutes;
  if (!refusesToCalibrate(at)) startCalibration(at, minutes + 1);
}

/** A calibration is a watering of its own: it would end another one. */
const refusesToCalibrate = ({ gateway, device }: DeviceAt): boolean =>
  refused(
    phoneOffline,
    refuseIf(watersOrWaits(device), Lan.note, Lan.stopW),
    gatewayOffline(gateway),
    deviceOffline(device, Lan.calibr8),
  ) || refusesToOpen({ gateway, device });

/** `duration` includes the last minute, in which the device measures. */
function startCalibration(at: DeviceAt, duration: number): void {
  if (refused(ownerNotFollowed)) return;
  const { macaddr: tId } = at.device;
  const { gMacaddr } = addressOf(at);
  sendSocketCmd(
    'calibrateFlowMeter',
    { gId: at.gateway._id, gMacaddr, tId, duration, ...userFields() },
    { about: tId },
  );
}

export function onCalibrateFlowMeterRes(
  reply: ServerEvents['calibrateFlowMeter-res'],
  sent?: Sent<'calibrateFlowMeter'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  // The answer doesn't tell how long a calibration takes: for another phone's, the last choice here is taken.
  if (device) state.runningMinutes[device.macaddr] = sent?.payload.duration ?? state.settlingMinutes + 1;
}

/** Every phone that shows the device hears how its calibration went. */
export function onFmCalResult({ gId, tId, code }: ServerReports['fmCalResult']): void {
  if (!deviceOf(gId, tId)) return;
  delete state.runningMinutes[tId];
  if (code === 0) okPopUp(Lan.successTile, Lan.calibr6);
  else errorPopUp(Lan.errorTitle, code === 1 || code === 3 ? Lan.calibr7a : Lan.calibr7b);
}
