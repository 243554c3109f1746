import { watch } from 'vue';
import { gatewayFirmware } from '@/app/garden/capabilities';
import { findOrTellGone } from '@/app/garden/find-device';
import { hasUserWaited, sendSocketCmd, type Sent } from '@/app/link/commands';
import { outOfReach, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { onceKnown, type Placing } from '@/app/link/once-known';
import { errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { firmwareObstacle } from '@/devices/details/firmware-check';
import { isPlanMode } from '@/devices/list/work-mode';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { hasInstantOrder } from '@/plans/stored/standing';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf, gatewayOf, systemParameters } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { callOffTurn } from '@/watering/batch/batch-saved';
import { startInstantWatering, stopInstantWatering } from './instant-command';
import { fillInstantDraft, instantDraft } from './instant-draft';
import { tellDelay, tellStopDelay, type InstantAction } from './instant-notice';
import { renewPlan } from './renew-plan';
import { startSeveralRuns } from './several-runs';

/** ON asks how much to water; OFF ends that at once, but leaves plans to their own buttons. */
export function changeInstantSwitch(gateway: GatewayRecord, device: EndDeviceRecord, action: InstantAction): void {
  if (action === 'on') return openInstantDialog(gateway, device);
  callOffTurn(device.macaddr);
  if (isPlanMode(device.currentMode)) turnOffUnderPlan(device);
  else if (device.currentMode !== 'Z') stopInstantWatering(gateway, device);
}

/** Sends what the dialog holds. False keeps it open, for the user to correct. */
export function sendInstantDraft(): boolean {
  const at = findOrTellGone(instantDraft.deviceId);
  if (!at) return true;
  const { gateway, device } = at;
  const inRuns = instantDraft.multi && instantDraft.wType === 'd';
  return inRuns ? startSeveralRuns(gateway, device) : startInstantWatering(gateway, device);
}

/** Ends a watering that was started with the device's own button. */
export function stopButtonWatering(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (gatewayFirmware(gateway.gVer) < systemParameters.value.gVerRmtManualOff) {
    return stopInstantWatering(gateway, device);
  }
  if (refused(phoneOffline, outOfReach(gateway, device), ownerNotFollowed)) return;
  const order = { gId: gateway.macaddr, tId: device.macaddr, userId: session.get('ownerId') };
  sendSocketCmd('rmtManualOff', order, { about: device.macaddr, periods: 2 });
}

export function onRmtManualOffRes({ result }: ServerEvents['rmtManualOff-res'], sent?: Sent<'rmtManualOff'>): void {
  if (!sent) return;
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, Lan.ofailtry);
  const { gId, tId } = sent.payload;
  const device = deviceOf(gId, tId);
  if (device) noteRunCalledOff(device);
  tellStopDelay(gatewayOf(gId));
}

/** An instant watering may go on after the end of a pause has brought the plan back. */
function turnOffUnderPlan(device: EndDeviceRecord): void {
  if (!hasInstantOrder(device)) return void okPopUp(Lan.note, Lan.pauseNote1);
  void onceKnown(device.macaddr, (place) => goBackToPlan(device.macaddr, place), { stopsWatering: true });
}

function goBackToPlan(macaddr: string, place: Placing): void {
  const at = findOrTellGone(macaddr);
  if (!at) return;
  const { gateway, device } = at;
  const { currentMode } = device;
  // A new list may have told that the device does something else.
  if (!isPlanMode(currentMode) || !hasInstantOrder(device)) return changeInstantSwitch(gateway, device, 'off');
  if (refused(outOfReach(gateway, device), ownerNotFollowed)) return;
  const sent = renewPlan({ ...at, place }, currentMode);
  const tell = () => hasUserWaited(sent) && sent.outcome === 'done' && tellDelay(gateway, 'off');
  watch(() => sent.outcome, tell, { once: true });
}

function openInstantDialog(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const obstacle = firmwareObstacle(gateway, device);
  if (obstacle) return void errorPopUp(Lan.note, Lan[obstacle.text]);
  fillInstantDraft(gateway, device);
  openPopUp('instant-dialog', {}, device.macaddr);
}
