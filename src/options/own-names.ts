/*
 * Lets users change their own username and address, and the name under which they keep an inviter
 * or client. Each edit function asks for a text, checks it and sends a command; the matching
 * handler stores the value only when the server reports success. That value comes from the
 * request's payload, so an answer without its request changes nothing. A username or address that
 * was refused stays in `typed`, while the name of an inviter or client has no such draft.
 */
import { askForText } from '@/app/input/ask-for-text';
import { checkGiven, checkName, emailProblems, sentEmail, usernameProblems } from '@/app/input/checks';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { tellWithReason } from '@/app/link/refusals';
import { mainState } from '@/app/screen/main-state';
import { renameKeptSignIn } from '@/auth/kept-sign-in';
import { changeOwnerEntry } from '@/auth/owner-list';
import type { ServerEvents } from '@/protocol/events';
import { account, owner, user } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

/** What was typed last and did not succeed: the next dialog begins with it. */
const typed = mainState(() => ({ username: '', email: '' }));

export async function editUsername(): Promise<void> {
  const text = await askForText({
    title: Lan.changeUsername,
    label: Lan.newUsername,
    hint: Lan.usernameLen,
    exact: true,
    text: typed.username,
    // The name is compared trimmed because it is sent trimmed: " ann_b " is no change for "ann_b".
    check: (name) => checkChange(name, usernameProblems, name.trim() === user.value.username && Lan.sameUsernameErr),
  });
  // Kept before the connection check, so that the text also survives being offline. Cancelling
  // gives no text and clears it.
  typed.username = text ?? '';
  if (!text || refused(phoneOffline)) return;
  sendSocketCmd('changeUsername', { userId: session.get('userId'), username: text.trim() });
}

export async function editEmail(): Promise<void> {
  const text = await askForText({
    title: Lan.changeEmail,
    label: Lan.newEmail,
    type: 'email',
    exact: true,
    text: typed.email,
    // `sentEmail` gives the form in which the address is sent, so a difference in blanks or
    // capitals alone is no new address.
    check: (email) => checkChange(email, emailProblems, sentEmail(email) === user.value.email && Lan.emailSame),
  });
  typed.email = text ?? '';
  if (!text || refused(phoneOffline)) return;
  sendSocketCmd('changeEmail', { userId: session.get('userId'), email: sentEmail(text) });
}

export function onChangeUsernameRes(reply: ServerEvents['changeUsername-res'], sent?: Sent<'changeUsername'>): void {
  if (!sent) return;
  if (reply.result === 'exist') tellWithReason(Lan.usernameTakenErr);
  else if (reply.result !== 'Succeed') tellWithReason(Lan.usernameChaErr, reply.errMsg);
  else takeOver('username', sent.payload.username);
}

export function onChangeEmailRes(reply: ServerEvents['changeEmail-res'], sent?: Sent<'changeEmail'>): void {
  if (!sent) return;
  if (reply.result === 'exist') tellWithReason(Lan.emailTakenErr);
  else if (reply.result !== 'Succeed') tellWithReason(Lan.emailChaErr, reply.errMsg);
  else takeOver('email', sent.payload.email);
}

/** Changes the name under which the user keeps the inviter or client in view. */
export async function editOwnerName(): Promise<void> {
  if (!owner.value) return;
  // Read before the dialog opens, so the request names the entry the user began with, even if
  // another comes into view meanwhile.
  const { name, username } = owner.value;
  const title = session.is('buss') ? Lan.editClientName : Lan.editInviterName;
  const ownerName = (await askForText({ title, label: Lan.name, text: name, check: checkName }))?.trim();
  // A cancelled dialog, a text of blanks and an unchanged name all end here without a request.
  if (!ownerName || refused(phoneOffline) || ownerName === name) return;
  const inviteeEmail = session.get('userName');
  sendSocketCmd('changeOwnerName', { ownerName, ownerUsername: username, inviteeEmail });
}

export function onChangeOwnerNameRes(reply: ServerEvents['changeOwnerName-res'], sent?: Sent<'changeOwnerName'>): void {
  if (!sent) return;
  if (reply.result !== 'Succeed') tellWithReason(reply.errMsg || Lan.ofailtry);
  else changeOwnerEntry({ username: sent.payload.ownerUsername }, { name: sent.payload.ownerName });
}

/** All faults of a new text at once. An empty text has only that fault. */
function checkChange(text: string, problems: (text: string) => string[], same: string | false): string | undefined {
  const all = same ? [...problems(text), same] : problems(text);
  // Without faults the joined text is empty and becomes undefined, which stands for a valid text.
  return checkGiven(text) ?? (all.join(' ') || undefined);
}

/** Takes over the new name or address, also for the next automatic sign-in if that uses the old one. */
function takeOver(field: 'username' | 'email', text: string): void {
  // This must come before the record is overwritten, because the kept sign-in is looked up by the
  // old value.
  void renameKeptSignIn(user.value[field] ?? '', text);
  typed[field] = '';
  user.value[field] = text;
  if (account.value) account.value[field] = text;
  session.set(field === 'username' ? 'userName' : 'email', text);
}
