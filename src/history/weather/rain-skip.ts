import { gatewayFirmware } from '@/app/garden/capabilities';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { shown } from '@/app/garden/shown';
import { refuseEntry } from '@/app/input/refused-entry';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { closeForm, type DeviceFormProps } from '@/app/screen/forms';
import { errorPopUp, joinText, okPopUp, openPopUp, type PopUp } from '@/app/screen/pop-ups';
import { rainUnitOf } from '@/app/values/rain';
import { sentence } from '@/app/values/sentence';
import { rainThresholds, rainWindowsOf } from '@/devices/gateway/rain-thresholds';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { readSetting, writeSetting } from '@/phone/files';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { mostRain } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord, RainUnit } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** How much rain, in the gateway's unit, skips a watering, and within how many days. */
export interface RainSettings {
  rainP: number | null;
  rainF: number | null;
  rPhour: number;
  rFhour: number;
  wc: boolean;
}

export interface RainThresholdsProps extends DeviceFormProps {
  hasSwitch: boolean;
}

/** The days of past and of forecast rain that a gateway can look at. */
export const rainWindows = [0.25, 0.5, 1, 2, 3] as const;

const FORM = 'rain-thresholds';
const MARKER = 'wc';

/** The settings in force; the windows are those of the gateway. */
export function rainSettings({ gateway, device }: DeviceAt): RainSettings {
  const { past, future } = rainThresholds(device, gateway);
  return { rainP: past, rainF: future, ...rainWindowsOf(gateway), wc: !!device.wc };
}

/** Turns rain skip on or off for a device, from the switch on its card. */
export function toggleRainSkip(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const isOld = gatewayFirmware(gateway.gVer) < systemParameters.value.gVerRainSkip;
  const tooOld = refuseIf(isOld, Lan.note, Lan.gverRainErr);
  if (refused(phoneOffline, tooOld, gatewayOffline(gateway), ownerNotFollowed)) return;
  const payload = { gId: gateway._id, tMacaddr: device.macaddr, wc: !device.wc };
  sendSocketCmd('editPendravelWc', payload, { about: device.macaddr, periods: 2 });
  void explainOnce();
}

/** Lets the user set the thresholds of a device, and turn rain skip on or off where the card has no switch for it. */
export async function editRainThresholds({ macaddr }: EndDeviceRecord, hasSwitch = false): Promise<void> {
  await explainOnce();
  openPopUp(FORM, { device: macaddr, hasSwitch }, macaddr);
}

/**
 * Sends the switch, all thresholds, or both, as the user has changed them. True closes the form: no answer has to be
 * awaited.
 */
export function saveRainSettings(macaddr: string, settings: RainSettings): boolean {
  const at = findDevice(macaddr);
  if (!at) {
    errorPopUp(Lan.note, words.deviceGone);
    return true;
  }
  if (refused(() => refusesThresholds(settings, rainUnitOf(at.gateway)), phoneOffline, ownerNotFollowed)) return false;
  const { rainP, rainF, rPhour, rFhour, wc } = settings as RainSettings & { rainP: number; rainF: number };
  const before = rainSettings(at);
  const isTurned = wc !== before.wc;
  const hasNewWindows = rPhour !== at.gateway.rPhour || rFhour !== at.gateway.rFhour;
  const isChanged = rainP !== before.rainP || rainF !== before.rainF || hasNewWindows;
  if (!isTurned && !isChanged) return true;

  const address = { gId: at.gateway._id, tMacaddr: macaddr };
  const thresholds = { rainP, rainF, rFhour, rPhour };
  const options = { about: macaddr, periods: 2 };
  if (isTurned && isChanged) sendSocketCmd('editRsSetting', { ...address, ...thresholds, wc }, options);
  else if (isTurned) sendSocketCmd('editPendravelWc', { ...address, wc }, options);
  else sendSocketCmd('editRainfallTH', { ...address, ...thresholds }, options);
  return false;
}

/**
 * The answer doesn't tell the new value: on a phone that didn't ask, the switch is turned to its other state. Two
 * phones may have turned it at once, so the device list is loaded to make sure.
 */
export function onEditPendravelWcRes(
  reply: ServerEvents['editPendravelWc-res'],
  sent?: Sent<'editPendravelWc' | 'editRsSetting'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellGatewayRefusal(reply);
  const device = findDevice(reply.tMacaddr)?.device;
  if (device) device.wc = sent ? sent.payload.wc : !device.wc;
  fetchTree();
  if (!sent) return;
  closeForm(FORM, sent.about);
  const { geoLoc, coord } = findDevice(reply.tMacaddr)?.gateway ?? {};
  // Without a place there is no weather by which a watering could be skipped.
  const isOn = sentence(Lan.rsen, geoLoc && coord ? '' : Lan.noGeo);
  okPopUp(Lan.successTile, sent.payload.wc ? isOn : Lan.rsdis);
}

/**
 * If the switch was changed together with the thresholds, the form stays open here: the answer about the switch
 * follows.
 */
export function onEditRainfallTHRes(
  reply: ServerEvents['editRainfallTH-res'],
  sent?: Sent<'editRainfallTH' | 'editRsSetting'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellGatewayRefusal(reply);
  const { rainP, rainF, rPhour, rFhour } = reply;
  const at = findDevice(reply.tMacaddr);
  if (at && rFhour) {
    change(at.device, { rainP, rainF });
    change(at.gateway, { rPhour, rFhour });
  }
  if (sent?.command !== 'editRainfallTH') return;
  closeForm(FORM, sent.about);
  okPopUp(Lan.successTile, Lan.rsThres);
}

/** Comes only if a change of switch and thresholds together has failed. */
export const onEditRsSettingRes = (reply: ServerEvents['editRsSetting-res'], sent?: Sent<'editRsSetting'>): void =>
  sent && tellGatewayRefusal(reply);

/** A gateway has skipped a watering, for rain or for cold: the dates of the next waterings are checked. */
export const onRainSkip = (): void => warnOfWrongDates(shown.gateway);

function refusesThresholds(settings: RainSettings, unit: RainUnit): boolean {
  const { rainP, rainF } = settings;
  const fault = rainFault([rainP, rainF], unit);
  if (!fault) return false;
  errorPopUp(Lan.invalidInput, Lan[fault]);
  refuseEntry(settings, rainFault([rainP], unit) ? 'rainP' : 'rainF');
  return true;
}

/** Why these amounts can't be thresholds, by the key of the text that tells it. */
export function rainFault(amounts: (number | null)[], unit: RainUnit): 'rs1' | 'rs2' | 'rs3' | undefined {
  if (!amounts.every((amount) => /^\d+(\.\d\d?)?$/.test(String(amount)))) return 'rs1';
  if (amounts.every((amount) => amount! <= mostRain[unit])) return undefined;
  return unit === 'inch' ? 'rs3' : 'rs2';
}

/** Tells what rain skip is when it is first used on this phone, and waits until the user has read it. */
async function explainOnce(): Promise<void> {
  if (await isExplained()) return;
  await writeSetting(MARKER, 'true');
  // A phone that can't store the marker shows no explanation: otherwise it would come every time.
  if (await isExplained()) await explainRainSkip().closed;
}

const isExplained = async (): Promise<boolean> => (await readSetting(MARKER).catch(() => undefined)) !== undefined;

function explainRainSkip(): PopUp {
  const { rsInfo1, rsInfo2, rsInfo3, rsInfo4, rsInfo5 } = Lan;
  const text = `<p><b>${rsInfo1}</b><br>${rsInfo2}</p><p><b>${rsInfo3}</b><br>${rsInfo4}</p><p>${rsInfo5}</p>`;
  return okPopUp(Lan.rsTitle, joinText(text));
}
