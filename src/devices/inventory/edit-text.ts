import { askForText, type TextQuestion } from '@/app/input/ask-for-text';
import { mainState } from '@/app/screen/main-state';

/**
 * Texts that the user has typed and the server has not stored yet. Each has the key of what it belongs to, such as a
 * device's ID for its name. If the server refuses a text, the next pop-up for the same thing begins with it.
 */
const unsaved = mainState((): Record<string, string> => ({}));

interface EditedText extends Omit<TextQuestion, 'check'> {
  /** What the text belongs to. */
  of: string;
  /** Tells that a text is needed. */
  empty: string;
}

/** Lets the user change a text. Undefined if it stays as it is. */
export async function askForChange({ of, empty, text, ...question }: EditedText): Promise<string | undefined> {
  const check = (typed: string) => (typed.trim() ? undefined : empty);
  const typed = (await askForText({ ...question, text: unsaved[of] ?? text, check }))?.trim();
  delete unsaved[of];
  if (!typed || typed === text) return undefined;
  return (unsaved[of] = typed);
}

/** Forgets a typed text that the server has stored. */
export const forgetTyped = (of: string): void => void delete unsaved[of];
