import { openPopUp, errorPopUp } from '@/app/pop-ups';
import { whileCovered } from '@/app/overlay';
import { closeApp, signOut } from '@/app/session-end';
import { Lan, words } from '@/services/authentication';
import { messageOf } from '@/services/http';
import { clearSignIn, isInviteeSession, session } from '@/services/session';
import { forgetKeptPassword } from './kept-sign-in';

/** What the user ticks when signing out. A changed tick stays for the next time that the dialog opens. */
export interface SignOutChoice {
  /** The phone keeps the password, and signs in by itself at its next start. */
  keep: boolean;
}

/** Asks first, then ends the session and the app. */
export async function triggerLogout(choice: SignOutChoice): Promise<void> {
  if (await openPopUp('sign-out', { choice }).closed) await logOut(choice);
}

/** A user whom the server doesn't let go stays signed in, and learns why. */
async function logOut({ keep }: SignOutChoice): Promise<void> {
  try {
    await whileCovered(signOut(), `${Lan.loggingout}...`);
  } catch (error) {
    errorPopUp(Lan.errorTitle, messageOf(error, Lan.failConServer));
    return;
  }
  const who = { username: session.get('userName'), invitee: isInviteeSession() };
  clearSignIn();
  if (!keep) await forgetKeptPassword(who).catch(() => errorPopUp(Lan.errorTitle, words.passwordStays).closed);
  closeApp();
}
