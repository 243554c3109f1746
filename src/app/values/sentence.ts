import { language } from '@/services/texts';

/**
 * Joins texts of the tables with the values between them. Adds the blanks between them, unless a text has its own, or
 * the language is Japanese or Chinese.
 */
export function sentence(...pieces: (string | number)[]): string {
  const blank = languageHasBlanks() ? ' ' : '';
  return pieces.reduce<string>((text, piece) => {
    const next = String(piece);
    const isJoined = !text || !next || /[\s(（]$/.test(text) || /^[\s.,;:)）]/.test(next);
    return text + (isJoined ? '' : blank) + next;
  }, '');
}

/** A sentence with an error code or a limit in brackets before its full stop, whether the text has one or not. */
export const withCode = (text: string, code: string | number): string =>
  `${text.replace(/[\s.。]+$/, '')} (${code})${fullStop()}`;

export const fullStop = (): string => (languageHasBlanks() ? '.' : '。');

export const languageHasBlanks = (): boolean => language.value !== 'ja' && language.value !== 'zh-Hans';
