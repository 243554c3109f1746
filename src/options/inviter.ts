/*
 * Sends a changed note about the inviter or client in view, or the user's new standing with a
 * client, to the server. Sending leaves the owner list as it is: the two handlers change it once
 * the server reports back. The note is then taken from the request that was sent, the standing
 * from the event itself.
 */
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { tellWithReason } from '@/app/link/refusals';
import { ask, askToRemove, okPopUp } from '@/app/screen/pop-ups';
import { reloadAt } from '@/app/session-end';
import { changeOwnerEntry, removeOwnerEntry } from '@/auth/owner-list';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import { owner } from '@/services/account';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';

/** Keeps the user's own note about the inviter or client in view. */
export function saveOwnerNote(text: string): void {
  const note = text.trim();
  if (!owner.value || refused(phoneOffline)) return;
  // A missing note counts as empty, so saving blanks where there is no note sends nothing and
  // still reports success.
  if (note === (owner.value.note ?? '')) okPopUp(Lan.note, `${Lan.saved}!`);
  else sendSocketCmd('updateOwnerNote', { ownerUsername: owner.value.username, note });
}

export function onUpdateOwnerNoteRes(reply: ServerEvents['updateOwnerNote-res'], sent?: Sent<'updateOwnerNote'>): void {
  // Without its request an answer is dropped: the username and the note written below come from
  // the request's payload.
  if (!sent) return;
  if (reply.result !== 'Succeed') {
    tellWithReason(Lan.ofailtry, reply.errMsg);
    return;
  }
  changeOwnerEntry({ username: sent.payload.ownerUsername }, { note: sent.payload.note });
  okPopUp(Lan.successTile, Lan.inviterNotes);
}

export const unfollowClient = () => changeOwnStanding('Disabled', Lan.editInvitee9);
export const followClient = () => changeOwnStanding('Accepted', Lan.editInvitee10);
export const deleteClient = () => changeOwnStanding('Deleted', Lan.editInvitee11, askToRemove);

type ClientChange = Extract<Commands['changeInviteeStatus'], { who: 'invitee' }>;

async function changeOwnStanding(status: ClientChange['status'], question: string, askIfSure = ask): Promise<void> {
  // The connection is checked after the question, since it can drop while the user is still
  // deciding.
  if (!owner.value || !(await askIfSure(Lan.note, question)) || refused(phoneOffline)) return;
  sendSocketCmd('changeInviteeStatus', {
    invitee: session.get('email'),
    username: owner.value.username,
    inviteeName: session.get('inviteeName'),
    who: 'invitee',
    status,
    lan: language.value,
  });
}

/**
 * Updates the contractor's list of clients. If the client was deleted, the app goes back to that list: its gateways
 * can't be shown any more.
 */
export function onClientStatusChanged({ username, status }: ClientChange): void {
  if (status !== 'Deleted') {
    changeOwnerEntry({ username }, { status });
    okPopUp(Lan.successTile, status === 'Disabled' ? Lan.operSucc2 : Lan.operSucc);
    return;
  }
  removeOwnerEntry({ username });
  // The list is opened only after the pop-up has closed, so that the message can be read first.
  void okPopUp(Lan.successTile, Lan.clientDel).closed.then(() => reloadAt('/list-inviters'));
}
