import { watch } from 'vue';
import { extractGVer } from '@/app/garden/capabilities';
import { findOrMiss } from '@/app/garden/find-device';
import { hasUserWaited, sendSocketCmd, type Sent } from '@/app/link/commands';
import { checkContractorStatus, outOfReach, phoneOffline, refused } from '@/app/link/guards';
import { onceKnown, type Placing } from '@/app/link/once-known';
import { errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { firmwareObstacle } from '@/devices/details/firmware-check';
import { isPlanMode } from '@/devices/list/work-mode';
import { callOffRun } from '@/devices/live/guessed-runs';
import { hasInstantOrder } from '@/plans/stored/standing';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf, gatewayOf, systemParameters } from '@/services/nexora';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { activateManualMode, turnOffInstantWatering } from './instant-command';
import { instantWateringPop, tellWhenOff, type InstantAction } from './instant-notice';
import { manualTimer, prepareShowInstantMode } from './manual-timer';
import { renewPlan } from './renew-plan';
import { activateMultiInstant } from './several-runs';

/** ON asks how much to water; OFF ends that at once, but leaves plans to their own buttons. */
export function changeInstantSwitch(gateway: GatewayRecord, device: EndDeviceRecord, action: InstantAction): void {
  if (action === 'on') showInstantMode(gateway, device);
  else if (isPlanMode(device.currentMode)) turnOffUnderPlan(device);
  else if (device.currentMode !== 'Z') turnOffInstantWatering(gateway, device);
}

/** Sends what the dialog holds. False keeps it open, for the user to correct. */
export function activateInstantWatering(): boolean {
  const at = findOrMiss(manualTimer.device);
  if (!at) return true;
  const { gateway, device } = at;
  const inRuns = manualTimer.multi && manualTimer.wType === 'd';
  return inRuns ? activateMultiInstant(gateway, device) : activateManualMode(gateway, device);
}

/** Ends a watering that was started with the device's own button. */
export function turnOffManualWater(gateway: GatewayRecord, device: EndDeviceRecord): void {
  if (extractGVer(gateway.gVer) < systemParameters.value.gVerRmtManualOff) {
    return turnOffInstantWatering(gateway, device);
  }
  if (refused(phoneOffline, outOfReach(gateway, device), checkContractorStatus)) return;
  const order = { gId: gateway.macaddr, tId: device.macaddr, userId: session.get('ownerId') };
  sendSocketCmd('rmtManualOff', order, { about: device.macaddr, units: 2 });
}

export function onRmtManualOffRes({ result }: ServerEvents['rmtManualOff-res'], sent?: Sent<'rmtManualOff'>): void {
  if (!sent) return;
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, Lan.ofailtry);
  const { gId, tId } = sent.payload;
  const device = deviceOf(gId, tId);
  if (device) callOffRun(device);
  tellWhenOff(gatewayOf(gId));
}

/** An instant watering may go on after the end of a pause has brought the plan back. */
function turnOffUnderPlan(device: EndDeviceRecord): void {
  if (!hasInstantOrder(device)) return void okPopUp(Lan.note, Lan.pauseNote1);
  void onceKnown(device.macaddr, (place) => goBackToPlan(device.macaddr, place), { ends: true });
}

function goBackToPlan(macaddr: string, place: Placing): void {
  const at = findOrMiss(macaddr);
  if (!at) return;
  const { gateway, device } = at;
  const { currentMode } = device;
  // A new list may have told that the device does something else.
  if (!isPlanMode(currentMode) || !hasInstantOrder(device)) return changeInstantSwitch(gateway, device, 'off');
  if (refused(outOfReach(gateway, device), checkContractorStatus)) return;
  const sent = renewPlan({ ...at, place }, currentMode);
  const tell = () => hasUserWaited(sent) && sent.outcome === 'done' && instantWateringPop(gateway, 'off');
  watch(() => sent.outcome, tell, { once: true });
}

function showInstantMode(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const obstacle = firmwareObstacle(gateway, device);
  if (obstacle) return void errorPopUp(Lan.note, Lan[obstacle.text]);
  prepareShowInstantMode(gateway, device);
  openPopUp('show-instant-mode', {}, device.macaddr);
}
