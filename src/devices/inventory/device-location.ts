import { findOrTellGone } from '@/app/garden/find-device';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import type { ServerEvents } from '@/protocol/events';
import { LOCATION_WIDTH } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { askForChange, forgetTyped } from './edit-text';

/** Where a device stands, in the user's words. Empty if the server only says that nobody has named the place. */
export const locationOf = ({ location = '' }: EndDeviceRecord): string =>
  location === 'Not specified' ? '' : location;

export async function editDeviceLocation(device: EndDeviceRecord) {
  const { macaddr: tMacaddr } = device;
  const location = await askForChange({
    of: typedPlaceKey(tMacaddr),
    title: Lan.editTLocation,
    label: Lan.location,
    text: locationOf(device),
    limit: { width: LOCATION_WIDTH, faultText: Lan.pnLocErr2 },
    empty: Lan.pnLocErr,
  });
  if (!location) return;
  const at = findOrTellGone(tMacaddr);
  if (!at || refused(phoneOffline, gatewayOffline(at.gateway), ownerNotFollowed)) return;
  sendSocketCmd('editPendravelLocation', { ...addressOf(at), location, ...userFields() }, { about: tMacaddr });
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

const typedPlaceKey = (macaddr: string): string => `place of ${macaddr}`;
