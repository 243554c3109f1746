/*
 * Lets signed-in users change their own user name, e-mail address or business profile. Each answer
 * makes its checks before it writes, and a failed check throws a Refusal. The change then goes
 * straight into the world's records, and the asking phone alone gets the reply.
 */
import { findUser, isOwner } from '../accounts.ts';
import { toAsker, type Caller } from '../server/phones.ts';
import type { Owner } from '../world.ts';
import { Refusal, type Answers } from './answer.ts';

/** What users change about themselves. */
export const account = {
  changeUsername({ username }, who) {
    const owner = ownerIn(who);
    needFree(username, owner);
    owner.username = username;
    const entries = who.world.invitees.flatMap(({ owner: list = [] }) => list);
    // Invitees keep a copy of the owner's user name in their own lists, which a rename has to
    // reach too.
    entries.filter(({ userId }) => userId === owner._id).forEach((entry) => (entry.username = username));
    toAsker(who, 'changeUsername-res', { result: 'Succeed' });
  },

  changeEmail({ email }, who) {
    const owner = ownerIn(who);
    needFree(email, owner);
    owner.email = email;
    toAsker(who, 'changeEmail-res', { result: 'Succeed' });
  },

  changeBuss({ userId: _, ...profile }, who) {
    if (isOwner(who.user)) throw new Refusal('denied', 'Only invitees can have a business profile');
    // A profile without comw or area clears the old value, and buss comes last so that the payload
    // cannot override it.
    Object.assign(who.user, { comw: undefined, area: undefined, ...profile, buss: true });
    toAsker(who, 'changeBuss-res', { result: 'Succeed' });
  },
} satisfies Answers;

/** The signed-in owner; an invitee may not rename the account it looks at. */
export function ownerIn({ user }: Caller): Owner {
  if (!isOwner(user)) throw new Refusal('denied', 'Only the owner can do this');
  return user;
}

/**
 * Looks through the user names and e-mail addresses of owners in all worlds, ignoring case. The
 * owner's own hit passes, so "Ann" may become "ann".
 */
function needFree(name: string, owner: Owner): void {
  const holder = findUser(name, false)?.user;
  if (holder && holder !== owner) throw new Refusal('exist');
}
