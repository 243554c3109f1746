import { fillIn } from '@/i18n/fill-in';
import { owner } from '@/services/account';
import { isInviteeSession } from '@/services/session';
import { words } from '@/services/texts';

/** Tells an invitee or contractor whose account is about to change; empty for the owner. */
export const ownersAccountNote = (): string =>
  isInviteeSession() && owner.value ? fillIn(words.changesAccountOf, { name: owner.value.name }) : '';
