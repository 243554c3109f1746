import { change } from '@/protocol/change';
import type { Credential } from '@/protocol/records';
import { user } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';

/**
 * An invitee's or contractor's own data come with the sign-in alone: after a reload of the page only the session has
 * them.
 */
export function restoreOwnRecord(): void {
  if (!isInviteeSession() || user.value.email) return;
  const kept = texts.map((key) => [key, session.get(key)]).filter(([, text]) => text);
  const flags = { buss: session.is('buss'), pf: session.is('pf') };
  change(user.value, { ...Object.fromEntries(kept), ...flags });
}

const texts = [
  'email', 'area', 'comn', 'comw', 'country', 'cte', 'ctn', 'lan', 'name', 'phone',
] as const satisfies (keyof Credential)[]; // prettier-ignore
