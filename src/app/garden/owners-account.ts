import { fillIn } from '@/i18n/fill-in';
import { account, gateways, owner } from '@/services/account';
import { isInviteeSession } from '@/services/session';
import { words } from '@/services/texts';

/** Tells an invitee or contractor whose account is about to change; empty for the owner. */
export function ownersAccountNote(): string {
  const name = owner.value?.name || account.value?.username;
  return isInviteeSession() && name ? fillIn(words.changesAccountOf, { name }) : '';
}

/**
 * Whether the user can put the gateways in order. An invitee or contractor may see only a part of them, which nothing
 * tells the app, and an order must name them all.
 */
export const canOrderGateways = (): boolean => gateways.value.length > 1 && !isInviteeSession();
