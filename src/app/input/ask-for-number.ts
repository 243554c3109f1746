import { Lan } from '@/services/texts';
import { askForText, type TextQuestion } from './ask-for-text';

interface NumberQuestion extends Pick<TextQuestion, 'title' | 'label' | 'hint'> {
  unit?: string;
  value?: number;
  min: number;
  max: number;
  /** Rounds a number with decimals. Without this function only whole numbers are accepted. */
  round?: (typed: number) => number;
  /** One message for all mistakes. Without it each mistake has its own. */
  faultText?: string;
}

/** Asks for a number between two limits; `undefined` if the user cancels. */
export async function askForNumber(question: NumberQuestion): Promise<number | undefined> {
  const { unit, value, min, max, faultText, round, ...rest } = question;
  const read = (text: string) => (round ?? identity)(readNumber(text));
  const check = (text: string) => {
    // A whole number has no point or comma: "1,000" would count as 1.
    const hasSign = !round && /[.,．，]/.test(text);
    const problem = numberProblem(read(text), min, max, !round) ?? (hasSign ? Lan.editSafeDurErr4 : undefined);
    return problem && (faultText ?? problem);
  };
  const text = await askForText({ ...rest, text: String(value ?? ''), number: { unit }, check });
  return text === undefined ? undefined : read(text);
}

const identity = (value: number): number => value;

/** Reads a number as the keyboards of all languages write it; `NaN` for any other text. */
export function readNumber(text: string): number {
  const plain = text.normalize('NFKC').trim().replace(',', '.').replace('−', '-');
  return /^-?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : Number.NaN;
}

/** Whether a field holds a number between two limits; an empty one holds `null`. */
export const isBetween = (typed: number | null, min: number, max: number): boolean =>
  typed !== null && typed >= min && typed <= max;

/** What is wrong with a number that must lie between two limits, in words that suit any field. */
export function numberProblem(value: number, min: number, max: number, isWhole: boolean): string | undefined {
  if (Number.isNaN(value) || (value === 0 && min > 0)) return Lan.editSafeDurErr1;
  if (value < min) return Lan.editSafeDurErr2 + min + Lan.editSafeDurErr2b;
  if (value > max) return Lan.editSafeDurErr3 + max + Lan.editSafeDurErr3b;
  return !isWhole || Number.isInteger(value) ? undefined : Lan.editSafeDurErr4;
}
