import { idView } from '@/app/garden/device-id';
import { ownersAccountNote } from '@/app/garden/owners-account';
import { shownGateway } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { errorCode, tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { textNaming } from '@/devices/list/orders-to-many';
import { goToGateway, storePositions } from '@/devices/list/shown-gateway';
import { someWater } from '@/devices/live/stop-first';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { account, gatewayOf, gateways, treeStamps } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { confirmRemoval, hintToKeepPlans } from './confirm-removal';
import { noteOfShutOutInvitees } from './shut-out-invitees';

/** Takes a gateway, with its devices, out of the account, once the user has agreed. */
export async function removeGateway(gateway: GatewayRecord): Promise<void> {
  const { macaddr, name } = gateway;
  const text = questionAbout(gateway);
  if (refused(phoneOffline, someWater(gateway)) || !(await confirmRemoval(name, idView(macaddr), text))) return;
  onceListed((place) => sendRemoval(macaddr, text, place));
}

/** Names all that goes along, and whose account it is: the user may only look after it. */
function questionAbout({ pendravel = [], dWexlet = [], ext = [] }: GatewayRecord): string {
  const losses = textNaming([...pendravel, ...dWexlet, ...ext], words.removesWithPlans);
  const hints = pendravel.length ? [words.powerOffDevices, hintToKeepPlans()] : [];
  return [ownersAccountNote(), Lan.removeGw, losses, ...hints].filter(Boolean).join('\n\n');
}

function sendRemoval(macaddr: string, agreedTo: string, place: Placing): void {
  const gateway = gatewayOf(macaddr);
  if (!gateway) return void errorPopUp(Lan.note, words.gatewayGone);
  if (refused(someWater(gateway), ownerNotFollowed)) return;
  // Another phone has added a device meanwhile, for instance.
  if (questionAbout(gateway) !== agreedTo) return void removeGateway(gateway);
  const command = {
    ...userFields(),
    gId: gateway._id,
    gMacaddr: macaddr,
    tIdArray: (gateway.pendravel ?? []).map((device) => device.macaddr),
    gIndex: place(gateways.value.indexOf(gateway)),
    ...(isInviteeSession() && { inviteeE: session.get('email') }),
  };
  sendSocketCmd('removeNexora', command, { about: macaddr, periods: 2 });
}

/** A gateway was removed by any phone, or the removal was refused. Only the user who asked is told the result. */
export function onRemoveNexoraRes(reply: ServerEvents['removeNexora-res'], sent?: Sent<'removeNexora'>): void {
  if (reply.result !== 'Succeed') return sent && tellWhyNot(reply);
  const macaddr = reply.gMacaddr;
  // The answer to another phone may have no ID, only a position in that phone's list: the server's list decides.
  if (!account.value || !macaddr) return fetchTree();
  account.value.nexora = gateways.value.filter((gateway) => gateway.macaddr !== macaddr);
  const notes = [Lan.rmGwOk_1, ownersAccountNote(), noteOfShutOutInvitees()];
  if (sent) okPopUp(Lan.successTile, notes.filter(Boolean).join('\n\n'));
  treeStamps.gateway.delete(macaddr);
  if (shownGateway.value) storePositions();
  else goToGateway();
  followOrCloseOpenPages();
}

function tellWhyNot(reply: ServerEvents['removeNexora-res']): void {
  if (reply.result === 'gDeleteError') errorPopUp(Lan.errorTitle, Lan.add_gw_err_4 + errorCode(reply));
  else tellRefusal(reply);
}
