import { mainState } from '@/app/screen/main-state';
import { ask, joinText } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import { isAndroid } from '@/phone/platform';
import { settings } from '@/services/settings';
import { Lan } from '@/services/texts';

/** The server's note of a newer app, once it has been shown: the options then offer the update. */
export const appUpdate = mainState(() => ({ msg: '' }));

export async function offerUpdate(note: string): Promise<void> {
  if (await askForUpdate(note, Lan.close)) await openStorePage();
}

/** Shows the note, and asks whether the user wants the newer app. The note may be formatted, and is cleaned when shown. */
export function askForUpdate(note: string, decline: string): Promise<boolean> {
  appUpdate.msg = note;
  // A pop-up shows each line break. In formatted text, only tags begin a new line.
  return ask(Lan.note, joinText(note.replaceAll('\n', ' ')), Lan.gets, decline);
}

/** Opens the app's page in the phone's store, and tells whether that worked. */
export const openStorePage = (): Promise<boolean> =>
  openInBrowser(isAndroid ? settings.androidStorePage : settings.iosStorePage);
