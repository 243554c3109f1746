import { errorPopUp } from '@/app/screen/pop-ups';
import { takeListFailure, takeSignedOutMark } from '@/app/session-end';
import { Lan } from '@/services/texts';
import { readKeptSignIn, type KeptSignIn } from './kept-sign-in';

let begun = false;

/**
 * What the phone keeps for the sign-in, and whether the app signs in with that by itself: once for each start, unless
 * the user has just signed out, or the device list could not be loaded.
 */
export async function beginSignIn(): Promise<{ kept?: KeptSignIn; automatic: boolean }> {
  const first = !begun;
  begun = true;
  const failure = takeListFailure();
  if (failure) errorPopUp(Lan.errorTitle, failure);
  const kept = await readKeptSignIn();
  return { kept, automatic: !!kept && first && !failure && !takeSignedOutMark() };
}
