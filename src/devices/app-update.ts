import { mainState } from '@/app/main-state';
import { ask } from '@/app/pop-ups';
import { openSystem } from '@/phone/browser';
import { isAndroid } from '@/phone/platform';
import { Lan } from '@/services/authentication';
import { settings } from '@/services/settings';

/** The server's note of a newer app, once it has been shown: the options then offer the update. */
export const appUpdate = mainState(() => ({ msg: '' }));

/** Shows the note. It may hold markup. */
export async function gotoAppStore(newAppVerMsg: string): Promise<void> {
  appUpdate.msg = newAppVerMsg;
  if (await ask(Lan.note, { markup: newAppVerMsg }, Lan.gets, Lan.close)) updateApp();
}

/** Opens the app's page in the phone's store. */
export const updateApp = (): void => void openSystem(isAndroid ? settings.androidStorePage : settings.iosStorePage);
