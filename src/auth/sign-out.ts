import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { bringLinkUp } from '@/app/link/once-known';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { endSession, isSessionOver, signOut } from '@/app/session-end';
import { playerId } from '@/phone/push';
import { messageOf } from '@/services/http';
import { isInviteeSession, session } from '@/services/session';
import { withdraw } from '@/services/socket';
import { Lan, words } from '@/services/texts';
import { forgetKeptPassword, keepSignIn, readKeptSignIn } from './kept-sign-in';

/** What the user ticks when signing out. A changed tick stays for the next time that the dialog opens. */
export interface SignOutChoice {
  /** The phone keeps the password, and signs in by itself at its next start. */
  keep: boolean;
  /** The phone gets no push notifications for this user any more; offered on the main screen only. */
  stopNoti?: boolean;
}

export interface SignOutProps {
  choice: SignOutChoice;
  close: (confirmed?: boolean) => void;
}

/** Milliseconds that the server has to forget the phone, before the sign-out ends the link. */
const FORGET_PHONE_MS = 1000;

/** Asks first, then ends the session and the app. */
export async function askToSignOut(choice: SignOutChoice): Promise<void> {
  if (await openPopUp('sign-out', { choice }).closed) await signOutAndClose(choice);
}

/** If the server refuses the sign-out, the user stays signed in and is told why. */
async function signOutAndClose({ keep, stopNoti }: SignOutChoice): Promise<void> {
  if (refused(phoneOffline)) return;
  const leave = stopNoti ? stopNotificationsAndSignOut : signOut;
  try {
    await whileCovered(keep ? leave() : forgetPasswordAndLeave(leave), `${Lan.loggingout}...`);
  } catch (error) {
    errorPopUp(Lan.errorTitle, messageOf(error, Lan.failConServer));
    return;
  }
  endSession('closeApp');
}

/**
 * Deletes the kept password first, as the app may be closed before the server answers. If the sign-out fails, the phone
 * keeps the password again.
 */
async function forgetPasswordAndLeave(leave: () => Promise<void>): Promise<void> {
  const kept = await readKeptSignIn();
  const who = { username: session.get('userName'), invitee: isInviteeSession() };
  const remains = await forgetKeptPassword(who).catch((error: Error) => error);
  try {
    await leave();
  } catch (error) {
    if (kept) await keepSignIn(kept);
    throw error;
  }
  if (remains) await errorPopUp(Lan.errorTitle, words.passwordStays).closed;
}

/**
 * Signs out, but first tells the server to forget the phone, so that it gets no more notifications. If the sign-out
 * fails, that order is withdrawn, unless it has already been sent.
 */
async function stopNotificationsAndSignOut(): Promise<void> {
  const { command, payload } = sendSocketCmd('deletePlayerId', {
    username: session.get('userName'),
    pId: playerId.value,
    userId: session.get('ownerId'),
    inviteeLogin: isInviteeSession() ? 'true' : 'false',
  });
  // If the server has ended the session meanwhile, no link comes up: the phone signs out all the same.
  if (!(await bringLinkUp()) && !isSessionOver()) throw new Error('No link');
  await new Promise((resolve) => setTimeout(resolve, FORGET_PHONE_MS));
  try {
    await signOut();
  } catch (error) {
    withdraw(command, payload);
    throw error;
  }
}
