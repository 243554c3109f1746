import { account } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';

/** The other users of the shown gateways, for whom the server repeats a reply: their IDs joined by commas. */
export function userList(): string {
  const invitees = (account.value?.invitee ?? []).map(({ inviteeId }) => inviteeId).filter((id): id is string => !!id);
  if (!isInviteeSession() || !account.value?.invitee?.length) return invitees.join(',');
  return [session.get('ownerId'), ...invitees.filter((id) => id !== session.get('userId'))].join(',');
}

/** The two fields with which most commands end. */
export const userFields = (): { userList: string; userId: string } => ({
  userList: userList(),
  userId: session.get('ownerId'),
});
