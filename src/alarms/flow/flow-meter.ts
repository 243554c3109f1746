import { gatewayFirmware, takesTwoInchMeter } from '@/app/garden/capabilities';
import { findDevice } from '@/app/garden/find-device';
import { askForNumber } from '@/app/input/ask-for-number';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp, okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { roundToHundredths } from '@/app/values/rounding';
import { deviceSettings } from '@/devices/details/device-options';
import { changeParameter } from '@/devices/details/device-parameters';
import { isWatering } from '@/devices/live/live-run';
import type { ServerEvents } from '@/protocol/events';
import { gVerSmallFlowMeter } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** Flow meters to choose from: for tap timers standard and micro, for valve controllers one-inch and two-inch. */
export type FlowMeterModel = 0 | 1 | 4 | 5;

export function changeFlowMeter(gateway: GatewayRecord, device: EndDeviceRecord, value: FlowMeterModel): void {
  if (device.fmt === value) return;
  const isTooOld = value === 1 && gatewayFirmware(gateway.gVer) < gVerSmallFlowMeter;
  const isTooOldFor2Inch = value === 5 && !takesTwoInchMeter(gateway, device);
  if (refused(refuseIf(isTooOld, Lan.note, Lan.calibr2), refuseIf(isTooOldFor2Inch, Lan.note, Lan.twoInFm2))) return;
  changeParameter(gateway, device, { field: 'fmt', value });
}

export const explainFlowCorrection = (): PopUp => okPopUp(Lan.fmcTitle, Lan.fmc0);

/** Asks by how much the flow meter is to be corrected. */
export async function editFlowCorrection(device: EndDeviceRecord): Promise<void> {
  const value = deviceSettings(device).fmc;
  const limits = { min: 0.1, max: 10, round: roundToHundredths };
  const fmc = await askForNumber({ title: Lan.fmcTitle2, label: Lan.fmcf, value, ...limits });
  const at = findDevice(device.macaddr);
  if (fmc === undefined || !at || refused(phoneOffline) || deviceSettings(at.device).fmc === fmc) return;
  if (refused(refuseIf(isWatering(at.device), Lan.note, Lan.stopW), ownerNotFollowed)) return;
  sendSocketCmd('editFmc', { ...addressOf(at), fmc, ...userFields() }, { about: device.macaddr });
}

export function onEditFmcRes(reply: ServerEvents['editFmc-res'], sent?: Sent<'editFmc'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.timeout));
  const { gMacaddr, tMacaddr, fmc } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (device) device.fmc = fmc;
}
