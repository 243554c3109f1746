import { openPopUp } from '@/app/screen/pop-ups';

/** One field in a pop-up. */
export interface TextQuestion {
  title: string;
  label: string;
  hint?: string;
  /** The gateway or device that is asked about: the pop-up closes if it leaves the account. Not needed on its page. */
  about?: string;
  type?: 'text' | 'email';
  /** The text is for signing in: the phone neither corrects it nor begins it with a capital letter. */
  exact?: boolean;
  /** Set if the text is a number: the phone shows the keyboard for that, and the field the unit. */
  number?: { unit?: string };
  /** A longer text is cut while it is typed, and the user is told why. */
  limit?: { faultText: string } & ({ width: number } | { length: number });
  /** Most characters that the field takes. */
  maxlength?: number;
  /** What stands in the field at first. */
  text: string;
  /** Answers what is wrong with the text; `undefined` accepts it. */
  check: (text: string) => string | undefined;
}

export interface TextQuestionProps {
  question: TextQuestion;
  close: (text?: string) => void;
}

/** Asks for a text that passes its check; `undefined` if the user cancels. */
export const askForText = (question: TextQuestion): Promise<string | undefined> =>
  openPopUp('text-question', { question }, question.about).closed;
