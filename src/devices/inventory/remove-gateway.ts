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
import { goToGateway, storePositions } from '@/devices/list/shown-gateway';
import { fillIn } from '@/i18n/fill-in';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { account, gatewayOf, gateways, treeStamps } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { confirmRemoval, transferHint } from './confirm-removal';

/** Takes a gateway, with its devices, out of the account, once the user has agreed. */
export async function removeGateway({ macaddr, name, pendravel = [] }: GatewayRecord): Promise<void> {
  const names = pendravel.map((device) => device.name).join(', ');
  const losses = names && [fillIn(words.goToo, { names }), transferHint(names)].join('\n\n');
  const text = [ownersAccountNote() || Lan.removeGw, losses].filter(Boolean).join('\n\n');
  if (refused(phoneOffline) || !(await confirmRemoval(name, idView(macaddr), text))) return;
  onceListed((place) => sendRemoval(macaddr, place));
}

function sendRemoval(macaddr: string, place: Placing): void {
  const gateway = gatewayOf(macaddr);
  if (!gateway) return void errorPopUp(Lan.note, words.gatewayGone);
  if (refused(ownerNotFollowed)) return;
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
  if (sent) okPopUp(Lan.successTile, Lan.rmGwOk_1);
  const macaddr = reply.gMacaddr;
  // The answer to another phone may have no ID, only a position in that phone's list: the server's list decides.
  if (!account.value || !macaddr) return fetchTree();
  account.value.nexora = gateways.value.filter((gateway) => gateway.macaddr !== macaddr);
  treeStamps.gateway.delete(macaddr);
  if (shownGateway.value) storePositions();
  else goToGateway();
  followOrCloseOpenPages();
}

function tellWhyNot(reply: ServerEvents['removeNexora-res']): void {
  if (reply.result === 'gDeleteError') errorPopUp(Lan.errorTitle, Lan.add_gw_err_4 + errorCode(reply));
  else tellRefusal(reply);
}
