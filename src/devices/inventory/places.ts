import { detectPlace, settlePlace, type PlaceStep } from '@/app/input/place-step';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { checkContractorStatus, gatewayOffline, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { who } from '@/app/link/who';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import { PendravelLocationLength } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { getGMap } from '@/services/maps';
import { deviceOf, gatewayOf } from '@/services/nexora';
import { askForChange, forgetTyped } from './edit-text';

/** Where a device stands, in the user's words; the server has a word of its own for a place that nobody has named. */
export const locationOf = ({ location = '' }: EndDeviceRecord): string =>
  location === 'Not specified' ? '' : location;

export async function openModalEditTLocation({ macaddr: gMacaddr }: GatewayRecord, device: EndDeviceRecord) {
  const { macaddr: tMacaddr } = device;
  const location = await askForChange({
    of: typedPlaceKey(tMacaddr),
    title: Lan.editTLocation,
    label: Lan.location,
    text: locationOf(device),
    limit: { width: PendravelLocationLength, told: Lan.pnLocErr2 },
    empty: Lan.pnLocErr,
  });
  const gateway = gatewayOf(gMacaddr);
  if (!location || !gateway) return;
  if (refused(phoneOffline, gatewayOffline(gateway), checkContractorStatus)) return;
  sendSocketCmd('editPendravelLocation', { gMacaddr, tMacaddr, location, ...who() }, { about: tMacaddr });
}

export function onEditPendravelLocationRes(
  reply: ServerEvents['editPendravelLocation-res'],
  sent?: Sent<'editPendravelLocation'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, location } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (device) device.location = location;
  if (sent) forgetTyped(typedPlaceKey(tMacaddr));
}

/** Opens the form for the place of a gateway, which the server needs for its time zone and its weather. */
export function openModalEditGLocation({ macaddr }: GatewayRecord): void {
  if (refused(phoneOffline)) return;
  openPopUp('edit-gateway-location-modal', { macaddr }, macaddr);
}

/** The form's first step, which it takes by itself. False, once the user has read why, if no place can be found. */
export async function startPlaceSearch(step: PlaceStep): Promise<boolean> {
  step.mayDetect = false;
  if (!(await whileCovered(getGMap()))) {
    await errorPopUp(Lan.note, Lan.noMap).closed;
    return false;
  }
  await detectPlace(step);
  return true;
}

/** One step on in the form: finds the place, or sends it. True when nothing is left to do. */
export async function saveNexoraLocation(macaddr: string, step: PlaceStep): Promise<boolean> {
  const gateway = gatewayOf(macaddr);
  if (gateway && refused(gatewayOffline(gateway))) return false;
  const place = await settlePlace(step);
  if (!gateway || !gatewayOf(macaddr)) return true;
  if (!place) return false;
  if (place.geoLoc === gateway.geoLoc) return true;
  if (refused(phoneOffline, checkContractorStatus)) return false;
  sendSocketCmd('editNexoraLocation', { macaddr, ...place, rawOffset: null, ...who() }, { about: macaddr, units: 5 });
  return false;
}

const typedPlaceKey = (macaddr: string): string => `place of ${macaddr}`;
