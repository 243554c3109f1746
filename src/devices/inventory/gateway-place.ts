import { detectPlace, settlePlace, type PlaceStep } from '@/app/input/place-step';
import { sendSocketCmd } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { userFields } from '@/app/link/user-fields';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { loadGeocoder } from '@/services/maps';
import { Lan } from '@/services/texts';

export interface GatewayPlaceProps {
  macaddr: string;
  close: () => void;
}

/** Opens the form for the place of a gateway, which the server needs for its time zone and its weather. */
export function editGatewayPlace({ macaddr }: GatewayRecord): void {
  if (refused(phoneOffline)) return;
  openPopUp('gateway-place', { macaddr }, macaddr);
}

/**
 * Looks for the phone's place as soon as the form is open. False if the map service can't be reached: then the user has
 * read so, and the form can't be used.
 */
export async function startPlaceSearch(step: PlaceStep): Promise<boolean> {
  step.mayDetect = false;
  if (!(await whileCovered(loadGeocoder()))) {
    await errorPopUp(Lan.note, Lan.noMap).closed;
    return false;
  }
  await detectPlace(step);
  return true;
}

/**
 * Goes one step on in the form: finds the place, or sends it. True if the form can close at once, as there is nothing
 * to send. Otherwise the form stays open; the server's answer closes it.
 */
export async function saveGatewayPlace(macaddr: string, step: PlaceStep): Promise<boolean> {
  const gateway = gatewayOf(macaddr);
  if (gateway && refused(gatewayOffline(gateway))) return false;
  const place = await settlePlace(step);
  if (!gateway || !gatewayOf(macaddr)) return true;
  if (!place) return false;
  if (place.geoLoc === gateway.geoLoc) return true;
  if (refused(phoneOffline, ownerNotFollowed)) return false;
  sendSocketCmd(
    'editNexoraLocation',
    { macaddr, ...place, rawOffset: null, ...userFields() },
    { about: macaddr, periods: 5 },
  );
  return false;
}
