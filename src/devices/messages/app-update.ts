import { mainState } from '@/app/screen/main-state';
import { ask } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import { isAndroid } from '@/phone/platform';
import { settings } from '@/services/settings';
import { Lan } from '@/services/texts';

/** The server's note of a newer app, once it has been shown: the options then offer the update. */
export const appUpdate = mainState(() => ({ msg: '' }));

export async function offerUpdate(note: string): Promise<void> {
  if (await askForUpdate(note, Lan.close)) await openStorePage();
}

/** Shows the words of the note, and asks whether the user wants the newer app. */
export function askForUpdate(note: string, decline: string): Promise<boolean> {
  appUpdate.msg = note;
  return ask(Lan.note, wordsOf(note), Lan.gets, decline);
}

/** The server may send markup, which is never shown as such: only the words and their lines stay. */
function wordsOf(note: string): string {
  const lines = note.replace(/<br\b|<\/(p|div|li|h\d)>/gi, '\n$&');
  const { body } = new DOMParser().parseFromString(lines, 'text/html');
  for (const code of body.querySelectorAll('script, style')) code.remove();
  return body.textContent.trim();
}

/** Opens the app's page in the phone's store, and tells whether that worked. */
export const openStorePage = (): Promise<boolean> =>
  openInBrowser(isAndroid ? settings.androidStorePage : settings.iosStorePage);
