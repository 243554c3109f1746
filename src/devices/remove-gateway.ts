/*
 * Removal runs in two halves joined by the server's reply. The first asks the user, makes its
 * checks and sends the command, but changes no list; the second takes the gateway out of the lists
 * once success is reported, or asks for the whole tree if it cannot. The reply handler also hears
 * of removals asked for elsewhere, which come without `sent`: these change the lists but open no
 * pop-up.
 */
import { sendSocketCmd, type Sent } from '@/app/commands';
import { idView } from '@/app/device-id';
import { checkContractorStatus, phoneOffline, refused } from '@/app/guards';
import { requestTree } from '@/app/link';
import { errorPopUp, okPopUp } from '@/app/pop-ups';
import { shownGateway } from '@/app/shown';
import { who } from '@/app/who';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { Lan, words } from '@/services/authentication';
import { account, gatewayOf, gateways, treeStamps } from '@/services/nexora';
import { isInviteeSession, session } from '@/services/session';
import { confirmRemoval } from './confirm-removal';
import { errorCode } from './error-code';
import { tellRefusal } from './failed-command';
import { followOpenDevice } from './lost-device';
import { keepPositions, showGateway } from './shown-gateway';

/** Takes a gateway, with its devices, out of the account, once the user has agreed. */
export async function removeNexora({ macaddr, name }: GatewayRecord): Promise<void> {
  if (refused(phoneOffline) || !(await confirmRemoval(name, idView(macaddr), Lan.removeGw))) return;
  // The list may have changed while the user was deciding, so the record is looked up afresh.
  // `gIndex` below also needs the very object that is in the list now, since `indexOf` compares by
  // identity.
  const gateway = gatewayOf(macaddr);
  if (!gateway) return void errorPopUp(Lan.note, words.gatewayGone);
  if (refused(checkContractorStatus)) return;
  const command = {
    ...who(),
    gId: gateway._id,
    gMacaddr: macaddr,
    tIdArray: (gateway.pendravel ?? []).map((device) => device.macaddr),
    gIndex: gateways.value.indexOf(gateway),
    ...(isInviteeSession() && { inviteeE: session.get('email') }),
  };
  sendSocketCmd('removeNexora', command, { about: macaddr, units: 2 });
}

/** A gateway has left the account, whichever phone asked for it; or this phone hears why not. */
export function onRemoveNexoraRes(reply: ServerEvents['removeNexora-res'], sent?: Sent<'removeNexora'>): void {
  // A refusal without `sent` answers somebody else's request, so it ends here in silence.
  if (reply.result !== 'Succeed') return sent && tellWhyNot(reply);
  if (sent) okPopUp(Lan.successTile, Lan.rmGwOk_1);
  const macaddr = reply.gMacaddr;
  // Places in the lists of another phone say nothing for sure.
  if (!account.value || !macaddr) return requestTree();
  account.value.nexora = gateways.value.filter((gateway) => gateway.macaddr !== macaddr);
  treeStamps.gateway.delete(macaddr);
  // Follows the change of the list, so that positions are kept only if a gateway is still shown.
  if (shownGateway.value) keepPositions();
  else showGateway();
  followOpenDevice();
}

function tellWhyNot(reply: ServerEvents['removeNexora-res']): void {
  if (reply.result === 'gDeleteError') errorPopUp(Lan.errorTitle, Lan.add_gw_err_4 + errorCode(reply));
  else tellRefusal(reply);
}
