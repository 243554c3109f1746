import { forgetAwaited } from '@/app/link/commands';
import { giveUpOrders } from '@/app/link/order-waits';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp, notice } from '@/app/screen/pop-ups';
import { exitApp } from '@/phone/app';
import { keepForReload, keptForReload } from '@/phone/memory';
import { isAndroid } from '@/phone/platform';
import { showSplash } from '@/phone/splash';
import { HttpError, httpGetIgnoringBody, messageOf } from '@/services/http';
import { isSignedIn, OWNERS_KEY, session } from '@/services/session';
import { closeLink } from '@/services/socket';
import { Lan } from '@/services/texts';

/** How long the notice about a sign-in on another phone stands before the session ends here, in ms. */
const ELSEWHERE_NOTICE_MS = 3500;

/** The account has signed in on another phone since. */
let isTakenOver = false;

/** The server has ended the session, so no link comes up any more. */
let isOver = false;

export const isSessionOver = (): boolean => isOver;

const SIGNED_OUT_KEY = 'exitBrimvelAppFlagE';

/** What follows the end of a session. */
export type Afterwards =
  /** The home screen, which signs in again by itself if the phone keeps the password. */
  | 'signInAgain'
  /** The app ends where the phone lets it; elsewhere the home screen waits for the user. */
  | 'closeApp'
  /** The home screen says why the device list did not come, and waits: a sign-in would only lead to the same. */
  | { tell: string };

/**
 * Every session ends here. Its keys and the list of inviters or clients are forgotten, and what the page holds goes
 * with the page; the phone's settings and the kept sign-in stay. The history begins anew at the home screen.
 */
export function endSession(afterwards: Afterwards): void {
  forgetSession();
  if (afterwards === 'closeApp' && isAndroid) return void exitApp();
  if (afterwards === 'closeApp') keepForReload(SIGNED_OUT_KEY, 'true');
  if (afterwards === 'signInAgain') void showSplash();
  if (typeof afterwards === 'object') session.set('listFailure', afterwards.tell);
  reloadAt('/');
}

/** When the user just closes the app, the session ends without running any code. So the next start clears up. */
export function forgetClosedSession(): void {
  if (!isSignedIn()) localStorage.removeItem(OWNERS_KEY);
}

/** Why the last session's device list did not come, if the session ended for that reason; told only once. */
export function takeListFailure(): string {
  const reason = session.get('listFailure');
  session.remove('listFailure');
  return reason;
}

/** Whether the page was loaded anew in place of closing the app; true only once. */
export function takeSignedOutMark(): boolean {
  const marked = !isAndroid && keptForReload(SIGNED_OUT_KEY) === 'true';
  if (marked) keepForReload(SIGNED_OUT_KEY, 'false');
  return marked;
}

/** Makes the session's token worthless at the server. If that refuses the token, the session has already ended. */
export const signOut = (): Promise<void> =>
  httpGetIgnoringBody('/auth/signout').catch((error: unknown) => {
    if (!(error instanceof HttpError && error.status === 401)) throw error;
  });

/**
 * Ends a session whose token the server refuses. The phone forgets the token at once, and signs in again after the
 * notice.
 */
export async function endRefusedSession(): Promise<void> {
  isOver = true;
  const { closed } = notice({ title: Lan.note, text: Lan.signAgain, tone: 'error' });
  cutLink();
  forgetSession();
  await closed;
  await signOutForNewToken(Lan.loggingout);
}

/** Ends a session whose token was revoked. The phone keeps the token until the sign-out, which still needs it. */
export async function endRevokedSession(): Promise<void> {
  isOver = true;
  const buttons = [{ text: Lan.okText }];
  const { closed } = notice({ title: Lan.sessionExpire, text: Lan.signAgain, tone: 'error', buttons });
  cutLink();
  await closed;
  await signOutForNewToken(Lan.refresh);
}

/** Tells the user that the account has signed in on another phone, and ends the session here. */
export function endSessionTakenOver(): void {
  errorPopUp(Lan.infoTitle, Lan.loggedout);
  const noticeTime = new Promise((resolve) => setTimeout(resolve, ELSEWHERE_NOTICE_MS));
  void closeTakenSession(noticeTime.then(signOut));
}

/** Closes the app after the sign-out. If that fails the user stays signed in, and the link comes back. */
export async function closeTakenSession(signingOut: Promise<unknown>): Promise<void> {
  isTakenOver = true;
  cutLink(signingOut);
  await signingOut.then(() => endSession('closeApp'), showServerMessage);
}

/** Signs out while the app is in the background. The session ends even if the server refuses. Nothing calls this. */
export async function signOutInBackground(): Promise<void> {
  await signOut().catch((error) => void showServerMessage(error));
  endSession('closeApp');
}

/** Goes to a screen and loads the page anew: that is what empties the app between two users. */
export function reloadAt(address: string): void {
  closeLink();
  // `location.hash` would open the screen already now, and again after the reload.
  history.replaceState(history.state, '', `#${address}`);
  setTimeout(() => location.reload());
}

function forgetSession(): void {
  sessionStorage.clear();
  session.set('isLogged', false);
  localStorage.removeItem(OWNERS_KEY);
}

/** Closes the link. A user who waits for an order is told that it failed; this message lies above any other. */
function cutLink(ending?: Promise<unknown>): void {
  closeLink(ending);
  if (giveUpOrders()) errorPopUp(Lan.errorTitle, Lan.timeout);
  forgetAwaited();
}

async function signOutForNewToken(text: string): Promise<void> {
  try {
    await whileCovered(signOut(), `${text}...`);
  } catch (error) {
    await showServerMessage(error);
    return endSession('closeApp');
  }
  // An automatic sign-in would end the session on the other phone.
  endSession(isTakenOver ? 'closeApp' : 'signInAgain');
}

async function showServerMessage(error: unknown): Promise<void> {
  const message = messageOf(error, '');
  if (message) await errorPopUp(Lan.errorTitle, message).closed;
}
