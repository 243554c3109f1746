import { exitApp } from '@/phone/app';
import { isAndroid } from '@/phone/platform';
import { showSplash } from '@/phone/splash';
import { Lan } from '@/services/authentication';
import { httpGet, HttpError } from '@/services/http';
import { clearSignIn, session } from '@/services/session';
import { closeLink } from '@/services/socket';
import { forgetAwaited } from './commands';
import { whileCovered } from './overlay';
import { errorPopUp, notice } from './pop-ups';

/** Told to users who signed in on another phone before the session ends here. */
const ELSEWHERE_NOTICE = 3500;

/** The server refuses the token: it is gone at once, and the sign-out follows the notice. */
export async function endRefusedSession(): Promise<void> {
  forgetAwaited();
  session.set('isLogged', false);
  session.remove('token', 'userId', 'userName');
  await notice({ title: Lan.note, text: Lan.signAgain, tone: 'error' }).closed;
  await signOutAndReload(Lan.loggingout);
}

/** The token was revoked; it is needed once more, for the sign-out. */
export async function endRevokedSession(): Promise<void> {
  forgetAwaited();
  const buttons = [{ text: Lan.okText }];
  await notice({ title: Lan.sessionExpire, text: Lan.signAgain, tone: 'error', buttons }).closed;
  await signOutAndReload(Lan.refresh);
}

/** The account signed in on another phone: the app closes after the word about it, or stays if the sign-out fails. */
export function endSessionTakenOver(): void {
  errorPopUp(Lan.infoTitle, Lan.loggedout);
  setTimeout(() => void signOutAndClose('stay'), ELSEWHERE_NOTICE);
}

/** For a sign-out that the phone asks for while the app is in the background: it ends whatever the server says. */
export const logoutFromBackground = (): Promise<void> => signOutAndClose('close');

async function signOutAndClose(afterFailure: 'stay' | 'close'): Promise<void> {
  try {
    await signOut();
  } catch (error) {
    showServerMessage(error);
    if (afterFailure === 'stay') return;
  }
  clearSignIn();
  closeApp();
}

/** Makes the session's token worthless at the server. */
export const signOut = (): Promise<unknown> => httpGet('/auth/signout');

/** Ends the app where the phone lets it; elsewhere the home screen opens and waits for a new sign-in. */
export function closeApp(): void {
  if (isAndroid) {
    void exitApp();
    return;
  }
  localStorage.setItem('exitBrimvelAppFlagE', 'true');
  reloadAtHome();
}

export const reloadAtHome = (): void => reloadAt('/');

/** Goes to a screen and loads the page anew: that is what empties the app between two users. */
export function reloadAt(address: string): void {
  closeLink();
  // Not `location.hash`: that would open the screen already now, and again after the reload.
  history.replaceState(null, '', `#${address}`);
  setTimeout(() => location.reload());
}

async function signOutAndReload(text: string): Promise<void> {
  try {
    await whileCovered(signOut(), `${text}...`);
  } catch (error) {
    showServerMessage(error);
    closeApp();
    return;
  }
  clearSignIn();
  void showSplash();
  reloadAtHome();
}

function showServerMessage(error: unknown): void {
  if (error instanceof HttpError && error.body?.message) errorPopUp(Lan.errorTitle, error.body.message);
}
