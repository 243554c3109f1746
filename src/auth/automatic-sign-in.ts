import { errorPopUp } from '@/app/pop-ups';
import { isAndroid } from '@/phone/platform';
import { Lan } from '@/services/authentication';
import { session } from '@/services/session';
import { readKeptSignIn, type KeptSignIn } from './kept-sign-in';

const SIGNED_OUT = 'exitBrimvelAppFlagE';

let begun = false;

/**
 * What the phone keeps for the sign-in, and whether it goes ahead with that by itself: once for each start, unless the
 * user has just signed out, or the device list could not be loaded.
 */
export async function beginSignIn(): Promise<{ kept?: KeptSignIn; automatic: boolean }> {
  const first = !begun;
  begun = true;
  const failed = tellFailedList();
  const kept = await readKeptSignIn();
  return { kept, automatic: !!kept && first && !failed && !hasJustSignedOut() };
}

/** Signing in by itself after that would only fail again, for ever. */
function tellFailedList(): boolean {
  const failed = session.is('deviceListFailed');
  session.remove('deviceListFailed');
  if (failed) errorPopUp(Lan.errorTitle, Lan.failConServer);
  return failed;
}

/** Android ends the app after a sign-out; elsewhere the page is loaded anew, and must wait for the user once. */
function hasJustSignedOut(): boolean {
  if (isAndroid || localStorage.getItem(SIGNED_OUT) !== 'true') return false;
  localStorage.setItem(SIGNED_OUT, 'false');
  return true;
}
