import { computed, shallowRef } from 'vue';
import { whileCovered } from '@/app/screen/overlay';
import { showDeviceList } from '@/app/screen/panels';
import { errorPopUp, joinText, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { goToGateway } from '@/devices/list/shown-gateway';
import type { HomeDeviceInfo } from '@/protocol/local';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf, gatewayOf, reachedGateway } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan } from '@/services/texts';
import type { WallTime } from '@/services/wall-time';
import { findKnown, type FoundGateway } from './found-gateways';
import { keepGateway } from './gateway-record';
import { readKnownGateways } from './known-gateways';
import { askGateway, hangUp } from './link';

/** The record of the one gateway that is reached directly. */
export const localGateway = computed(() => gatewayOf(reachedGateway.value?.macaddr));

/** The reached gateway, as it was found on the home network. */
export const foundLocalGateway = shallowRef<FoundGateway>();

export const localDevice = (macaddr: string): EndDeviceRecord | undefined =>
  deviceOf(reachedGateway.value?.macaddr, macaddr);

/** The wall clock of the reached gateway, or the phone's if the gateway doesn't know the time. */
export const reachedGatewayTime = (): WallTime => gatewayTime(localGateway.value)!;

/** Reads the first of the user's gateways that answers on the home network; true when it can be shown. */
export async function startLocalAccess(): Promise<boolean> {
  const ids = await whileCovered(readKnownGateways());
  if (ids === undefined) return refuseAccess(Lan.getGlistErr1);
  const found = await whileCovered(findKnown(ids));
  if (!found.length) return refuseAccess(Lan.getGlistErr2);
  // The list of known gateways begins with those of the present account.
  return fetchFirstThatAnswers(ids.split(',').filter((known) => found.some(({ id }) => id === known)));
}

export const openFoundGateways = (): void => void openPopUp('local-gateway-list');

/** Connects to another found gateway; true when it is shown. Until then the previous one stays on screen. */
export async function connectToFoundGateway(chosen: FoundGateway): Promise<boolean> {
  if (chosen === foundLocalGateway.value) {
    // Another gateway may still answer to an earlier choice, and would take the place of this one.
    hangUp();
    return false;
  }
  if (!(await fetchFirstThatAnswers([chosen.id]))) return false;
  goToGateway(chosen.id);
  // After a late answer the user may have opened a device of the previous gateway.
  showDeviceList();
  return true;
}

export const explainDirectAccess = (): void => void okPopUp(Lan.infoTitle, joinText(Lan.cloudlessInfo));

function refuseAccess(text: string): false {
  errorPopUp(Lan.note, text);
  return false;
}

/** Asks the first gateway that answers for its devices, one after another. Nothing is kept unless it tells them all. */
async function fetchFirstThatAnswers(gatewayIds: string[]): Promise<boolean> {
  const isShown = await askGateway(gatewayIds, async (ask, { at, info }) => {
    const devices: HomeDeviceInfo[] = [];
    for (const id of Array.isArray(info.end_devs) ? info.end_devs : []) {
      const answer = await ask({ head: 'getEDInfo', tId: [id] });
      if (!answer) return false;
      if (typeof answer.dev?.[0]?.id === 'string') devices.push(answer.dev[0]);
    }
    keepGateway(info, devices);
    foundLocalGateway.value = at;
    return true;
  });
  return !!isShown;
}
