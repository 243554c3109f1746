import { wholeId } from '@/app/garden/device-id';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { errorPopUp, joinText, okPopUp } from '@/app/screen/pop-ups';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { storePositions } from '@/devices/list/shown-gateway';
import type { ServerEvents } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { confirmRemoval } from './confirm-removal';
import { listPlaceOf, masterOf, takeDevice } from './device-records';
import { smartHomeFields } from './smart-home-sync';

/** Takes a device, with all its outlets, off its gateway and out of the account, once the user has agreed. */
export async function removeDevice(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): Promise<void> {
  if (refused(phoneOffline, () => refusesRemoval(gateway, device))) return;
  const text = `<p>${Lan.removePn1}</p><p><b>${Lan.removePn3}</b></p><p>${Lan.removePn2}</p>`;
  if (!(await confirmRemoval(device.name, wholeId(device), { markup: text }))) return;
  onceListed((place) => sendRemoval(device, place));
}

function sendRemoval({ macaddr, tType = 0 }: EndDeviceRecord | ExtenderRecord, place: Placing): void {
  const position = listPlaceOf(macaddr, place);
  if (!position) return void errorPopUp(Lan.note, words.deviceGone);
  if (refused(ownerNotFollowed)) return;
  const command = {
    ...position,
    username: session.get('userName'),
    t: tType,
    userId: session.get('ownerId'),
    rm: true as const,
    ...smartHomeFields(),
  };
  sendSocketCmd('removePendravel', command, { about: bareId(macaddr), periods: 2 });
}

/** A device was removed by any phone, or the removal was refused. Only the user who asked is told the result. */
export function onRemovePendravelRes(reply: ServerEvents['removePendravel-res'], sent?: Sent<'removePendravel'>): void {
  const { result, rm } = reply;
  if (result !== 'Succeed' && result !== 'SucceedOffline') return sent && tellWhyNotRemoved(reply);
  // Without `rm`, another phone has only moved the device to another gateway. `movePendravel-res` tells that.
  if (!sent && !rm) return;
  const { gMacaddr, tMacaddr } = reply;
  if (sent) okPopUp(Lan.successTile, Lan.rmPnOk_1);
  const gateway = gatewayOf(gMacaddr);
  // The answer to another phone may have no IDs, only positions in that phone's lists: the server's list decides.
  if (!gateway || !tMacaddr) return fetchTree();
  takeDevice(gateway, tMacaddr);
  storePositions();
  followOrCloseOpenPages();
}

/** A zone valve has to be taken off its master valve first. */
function refusesRemoval(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): boolean {
  const master = masterOf(gateway, device);
  if (master) errorPopUp(Lan.note, joinText(Lan.masterValveErr1, { name: master.name }, Lan.masterValveErr2));
  return !!master;
}

function tellWhyNotRemoved(reply: ServerEvents['removePendravel-res']): void {
  if (reply.result === 'gNotMatch') errorPopUp(Lan.errorTitle, Lan.add_pn_err_1 + reply.result);
  else tellRefusal(reply);
}
