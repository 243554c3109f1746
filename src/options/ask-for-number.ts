import { Lan } from '@/services/authentication';
import { askForText, type TextQuestion } from './ask-for-text';

interface NumberQuestion extends Pick<TextQuestion, 'title' | 'label' | 'hint'> {
  unit?: string;
  value?: number;
  min: number;
  max: number;
  /** Tells whatever is wrong; without it each mistake has its own words. */
  told?: string;
}

/** Asks for a whole number between two limits; none comes back when the user leaves things as they are. */
export async function askForNumber(question: NumberQuestion): Promise<number | undefined> {
  const { unit, value, min, max, told, ...rest } = question;
  const check = (text: string) => {
    const problem = numberProblem(readNumber(text), min, max);
    return problem && (told ?? problem);
  };
  const text = await askForText({ ...rest, text: String(value ?? ''), number: { unit }, check });
  return text === undefined ? undefined : readNumber(text);
}

/** Reads what keyboards of all languages write; not a number if it is none. */
function readNumber(text: string): number {
  const plain = text.normalize('NFKC').trim().replace(',', '.').replace('−', '-');
  return /^-?\d+(\.\d+)?$/.test(plain) ? Number(plain) : Number.NaN;
}

function numberProblem(value: number, min: number, max: number): string | undefined {
  if (Number.isNaN(value) || (value === 0 && min > 0)) return Lan.editSafeDurErr1;
  if (value < min) return Lan.editSafeDurErr2 + min + Lan.editSafeDurErr2b;
  if (value > max) return Lan.editSafeDurErr3 + max + Lan.editSafeDurErr3b;
  return Number.isInteger(value) ? undefined : Lan.editSafeDurErr4;
}
