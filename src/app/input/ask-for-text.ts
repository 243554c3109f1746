import { openPopUp } from '@/app/screen/pop-ups';

/** One field in a pop-up. */
export interface TextQuestion {
  title: string;
  label: string;
  hint?: string;
  /** The gateway or device that it closes with, where no page of that stands behind it. */
  about?: string;
  type?: 'text' | 'email';
  /** The text is for signing in: the phone neither corrects it nor begins it with a capital letter. */
  exact?: boolean;
  /** The text is a number: its keyboard, and what it counts. */
  number?: { unit?: string };
  /** A longer text is cut while it is typed, and the user told why. */
  limit?: { told: string } & ({ width: number } | { length: number });
  /** Most characters that the field takes. */
  maxlength?: number;
  /** What stands in the field at first. */
  text: string;
  /** What is wrong with the text; nothing lets it pass. */
  check: (text: string) => string | undefined;
}

export interface TextQuestionProps {
  question: TextQuestion;
  close: (text?: string) => void;
}

/** Asks for a text that passes its check; none comes back when the user leaves things as they are. */
export const askForText = (question: TextQuestion): Promise<string | undefined> =>
  openPopUp('text-question', { question }, question.about).closed;
