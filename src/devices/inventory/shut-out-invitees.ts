import { canBeShared } from '@/app/garden/capabilities';
import { fillIn } from '@/i18n/fill-in';
import { gateways, invitees } from '@/services/account';
import { isInviteeSession } from '@/services/session';
import { Lan, words } from '@/services/texts';

/**
 * Names the invitees who see nothing, as the account no longer has any of the gateways that were shared with them: the
 * owner has to share another one. Empty if there are none, and for an invitee, who can't share.
 */
export function noteOfShutOutInvitees(): string {
  const shutOut = invitees.value.filter(
    ({ status, gList }) =>
      (status === 'Accepted' || status === 'Invited') &&
      gList &&
      !gateways.value.some(({ macaddr }) => gList.includes(macaddr)),
  );
  if (!shutOut.length || isInviteeSession() || !gateways.value.some(canBeShared)) return '';
  return fillIn(words.sharesNothing, { names: shutOut.map(({ email }) => email).join(', '), page: Lan.shareTitle });
}
