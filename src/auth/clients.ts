/*
 * Carries out what the user can do with one entry of the owner list: open it, switch its status,
 * ask for news of it, and cancel or repeat its invitation. The changes go to the server first, and
 * the shared list in `owner-list` follows only after a reply, so a failed request leaves the entry
 * as it was. Opening sends nothing: it picks the owner in view and hands back an address.
 */
import { phoneOffline, refused } from '@/app/link/guards';
import { ask, askToRemove, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import type { OwnerEntry } from '@/protocol/users';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';
import { changeOwnerEntry, owners, removeOwnerEntry, viewOwner } from './owner-list';
import { sendAndCheckReply } from './requests';
import type { Address } from './sign-in';

/** Chooses whose gateways are shown, and returns their screen's address; `undefined` if the user can't see them now. */
export function openOwner(entry: OwnerEntry): Address | undefined {
  if (!hasAnswered(entry)) return undefined;
  // A contractor may still open a "Disabled" entry; an inviter's entry in that state gives the
  // invitee a note instead.
  if (entry.status === 'Disabled' && !session.is('buss')) {
    okPopUp(Lan.note, Lan.invSignErr3);
    return undefined;
  }
  // Without a device list the main screen would end the session.
  if (refused(phoneOffline)) return undefined;
  // Comes after every refusal, so that a refused opening leaves the owner in view unchanged.
  viewOwner(entry);
  return '/get-gateways/0';
}

/** Whether the invitation was answered, and not rejected. */
export const hasAnswered = ({ status }: OwnerEntry): boolean => status !== 'Invited' && status !== 'Rejected';

/** Follows a client ("Accepted") or stops that ("Disabled"). */
export async function changeClientStatus(client: OwnerEntry, status: 'Accepted' | 'Disabled'): Promise<void> {
  if (!(await ask(Lan.note, status === 'Disabled' ? Lan.editInvitee9 : Lan.editInvitee10))) return;
  const reply = await sendAndCheckReply('/auth/change-client-status', {
    invitee: session.get('userName'),
    inviteeName: session.get('inviteeName'),
    username: client.username,
    status,
  });
  if (reply) changeOwnerEntry(client, { status });
}

/** Asks whether the invited user has answered. */
export async function fetchClientStatus(client: OwnerEntry): Promise<void> {
  const reply = await sendAndCheckReply('/auth/fetch-client-status', {
    invitee: session.get('userName'),
    ownerIndex: indexOf(client),
    ownerUsername: client.username,
  });
  if (reply?.res === 'ok' && reply.status) changeOwnerEntry(client, { status: reply.status });
  if (reply?.res === 'notFound') dropLostClient(client);
}

/**
 * The request is built after the question is answered, so `indexOf` gives the client's position at
 * that moment.
 */
export async function cancelClientInvitation(client: OwnerEntry): Promise<void> {
  if (!(await askToRemove(Lan.note, Lan.editInvitee5))) return;
  const reply = await sendAndCheckReply('/auth/cancel-user-invitation', {
    invitee: session.get('userName'),
    ownerUsername: client.username,
    ownerIndex: indexOf(client),
    inviteeLan: language.value,
  });
  // An invitation that the server no longer knows is as good as cancelled.
  if (reply?.res === 'ok' || reply?.res === 'notFound') removeOwnerEntry(client);
}

/** Sends the invitation once more, unless it turns out to be answered. */
export async function inviteClientAgain(client: OwnerEntry): Promise<void> {
  const reply = await sendAndCheckReply('/auth/invite-user-again', {
    inviteeEmail: session.get('userName'),
    ownerUsername: client.username,
    ownerName: client.name,
    ownerIndex: indexOf(client),
    inviteeLan: language.value,
  });
  if (!reply) return;
  switch (reply.res) {
    case 'ok':
      okPopUp(Lan.note, Lan.inviteUser);
      break;
    case 'Rejected':
    case 'Accepted':
    case 'Disabled':
      // The user has answered meanwhile: "Accepted" updates the entry and shows
      // `Lan.invitationAccepted`.
      changeOwnerEntry(client, { status: reply.res });
      okPopUp(Lan.note, Lan[`invitation${reply.res}`]);
      break;
    // Any other answer removes the client from the list, so a new reply value needs its own case.
    default:
      dropLostClient(client);
  }
}

function dropLostClient(client: OwnerEntry): void {
  removeOwnerEntry(client);
  errorPopUp(Lan.note, Lan.fetchNotFound);
}

/**
 * Compares IDs, not objects, because `changeOwnerEntry` replaces the changed entry by a copy.
 * Gives -1 for a client that has left the list.
 */
const indexOf = (client: OwnerEntry): number => owners.value.findIndex(({ userId }) => userId === client.userId);
