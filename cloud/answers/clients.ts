/*
 * Handles the requests of contractors: signing up, creating or inviting clients, and following or
 * ending what is shared with them. Requests about clients first pass inviteeOf, which turns away
 * missing sessions and owners. A share has two sides, the client's list of invitees and the
 * contractor's list of owners, and the helpers of accounts.ts change both together. Expected
 * failures come back as a message or a res word, while a bad session throws.
 */
import type { Credential } from '../../src/protocol/records.ts';
import { addInvitee, endShare, findUser, isOwner, setShareStatus, share, shareOf } from '../accounts.ts';
import type { Session } from '../server/sessions.ts';
import { worlds, type Owner, type World } from '../world.ts';
import { HttpRefusal, type HttpAnswers } from './answer.ts';
import { messageIn } from './messages.ts';
import { register } from './registration.ts';

/** Contractors and their clients. Browser tests answer the invitations. */
export const clients = {
  '/auth/contractor-signup'({ password, ...contractor }) {
    if (findUser(contractor.email, true)) return { message: messageIn(contractor.lan, 'emailTaken') };
    addInvitee(worlds[0], contractor, password);
    return {};
  },

  '/auth/signup-client'(body, session) {
    const { user, world } = inviteeOf(session);
    const client = register(world, body, body.ownerName);
    // register gives back either the new owner or an object with a message, which goes to the
    // phone unchanged.
    if ('message' in client) return client;
    // Without further arguments the share is accepted at once and covers all gateways that the
    // client has now.
    share(client, user);
    return { owner: moveToFront(user, client) };
  },

  '/auth/invite-existing-user'({ ownerEmail, ownerName, inviteeLan }, session) {
    const { user, world } = inviteeOf(session);
    const client = world.owners.find(({ email }) => email === ownerEmail);
    if (!client) return { message: messageIn(inviteeLan, 'noAccount') };
    // Someone who already has a share keeps its status, so asking twice neither adds an entry nor
    // turns an accepted share back into an invitation.
    if (!shareOf(client, user)) {
      share(client, user, 'Invited');
      // The first entry is this client's, as share has just made sure that it exists. The
      // contractor's list takes the name typed in the request; the client's own record keeps its
      // name.
      moveToFront(user, client)[0].name = ownerName;
    }
    return { username: client.username, userId: client._id };
  },

  '/auth/change-client-status'({ username, status }, session) {
    const { user, client } = clientOf(session, username);
    if (!client || !shareOf(client, user)) return { message: messageIn(user.lan, 'noAccount') };
    setShareStatus(client, user, status);
    return {};
  },

  '/auth/fetch-client-status'({ ownerUsername }, session) {
    const { user, client } = clientOf(session, ownerUsername);
    const status = client && shareOf(client, user)?.status;
    return status ? { res: 'ok', status } : { res: 'notFound' };
  },

  '/auth/cancel-user-invitation'({ ownerUsername }, session) {
    const { user, client } = clientOf(session, ownerUsername);
    if (!client || !shareOf(client, user)) return { res: 'notFound' };
    endShare(client, user);
    return { res: 'ok' };
  },

  '/auth/invite-user-again'({ ownerUsername }, session) {
    const { user, client } = clientOf(session, ownerUsername);
    const status = client && shareOf(client, user)?.status;
    // "ok" stands for an invitation that is still open. Otherwise the phone gets the status
    // itself, such as "Accepted", or "notFound" without a share.
    return { res: status === 'Invited' ? 'ok' : (status ?? 'notFound') };
  },
} satisfies HttpAnswers;

function inviteeOf(session?: Session): { user: Credential; world: World } {
  if (!session || isOwner(session.user)) throw new HttpRefusal('Please sign in again.', 401);
  return session;
}

/** The contractor who asks, and the client whom the request names. */
function clientOf(session: Session | undefined, username: string): { user: Credential; client?: Owner } {
  const { user, world } = inviteeOf(session);
  return { user, client: world.owners.find((owner) => owner.username === username) };
}

/**
 * Puts the client's entry first and keeps the order of the rest: moving c in a, b, c gives c, a,
 * b. The list is replaced, so callers should go on with the returned one.
 */
function moveToFront(user: Credential, { _id }: Owner) {
  const list = user.owner ?? [];
  user.owner = [...list.filter(({ userId }) => userId === _id), ...list.filter(({ userId }) => userId !== _id)];
  return user.owner;
}
