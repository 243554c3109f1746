import { mainState } from '@/app/screen/main-state';
import { openPopUp } from '@/app/screen/pop-ups';
import { reloadAt } from '@/app/session-end';
import { askToSignOut } from '@/auth/sign-out';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { canSwitchOwner } from './options-page';

const signOutChoice = mainState(() => ({ keep: true, stopNoti: false }));

/**
 * Asks whether to sign out. A user who looks after other people's gardens first chooses between that and the list of
 * these gardens.
 */
export function signOutOrSwitch(): void {
  if (canSwitchOwner.value) openPopUp('switch-user');
  else void openSignOut();
}

export const openSignOut = (): Promise<void> => askToSignOut(signOutChoice);

/** Leaves these gateways for the list of inviters or clients; the user stays signed in. */
export const openOwnerList = (): void => reloadAt('/list-inviters');

/** The label of the button that leads to that list. */
export const ownerListLabel = (): string => (session.is('buss') ? Lan.switchClient : Lan.switchInviter);
