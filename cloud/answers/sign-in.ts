import type { SignInResponse } from '../../src/protocol/http.ts';
import { findUser, isOwner } from '../accounts.ts';
import { openSession } from '../server/sessions.ts';
import type { User } from '../world.ts';
import { HttpRefusal, type HttpAnswers } from './answer.ts';

export const signIn = {
  '/auth/signin': ({ username, password, lan, tUnit, dPat }) =>
    enter('owner', username, password, 'Unknown user', { lan, tUnit, dPat }),

  '/auth/invitee-signin'({ email, password, lan }) {
    const reply = enter('invitee', email, password, 'Unknown email address', { lan });
    const inviters = reply.credential.owner ?? [];
    return inviters.length === 1 ? { ...reply, inviteeStatus: inviters[0].status } : reply;
  },

  '/users/password'({ currentPassword, newPassword }, session) {
    if (!session) throw new HttpRefusal('Please sign in again.', 401);
    const { passwords } = session.world;
    if (passwords.get(session.user._id) !== currentPassword) throw new HttpRefusal('Current password is incorrect');
    passwords.set(session.user._id, newPassword);
    return { message: 'Password changed successfully' };
  },
} satisfies HttpAnswers;

function enter(
  kind: 'owner' | 'invitee',
  name: string,
  password: string,
  unknown: string,
  settings: Partial<User>,
): SignInResponse {
  const found = findUser(name, kind === 'invitee');
  if (!found) throw new HttpRefusal(unknown, 401);
  const { user, world } = found;
  if (world.passwords.get(user._id) !== password) throw new HttpRefusal('Invalid password', 401);
  Object.assign(user, settings);
  const newAppVerFlag = world.appNotes.get(user._id)?.newAppVerFlag;
  return { token: openSession(found), credential: credentialOf(user), newAppVerFlag };
}

/** The user's record for the reply. An owner's gateways are replaced by their IDs, as only their number matters. */
const credentialOf = (user: User) => (isOwner(user) ? { ...user, nexora: user.nexora.map(({ _id }) => _id) } : user);
