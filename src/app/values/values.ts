/** Rounds as the number is written: 1.005 to two places is 1.01. Halves go up. */
function roundToPlaces(value: number, places: number): number {
  const shifted = Math.round(Number(`${value}e+${places}`));
  return Number.isNaN(shifted) ? Number(value.toFixed(places)) : Number(`${shifted}e-${places}`);
}

export const roundToOne = (value: number): number => roundToPlaces(value, 1);
export const roundToTwo = (value: number): number => roundToPlaces(value, 2);
export const roundTo3 = (value: number): number => roundToPlaces(value, 3);

/** A volume as it is shown: whole, or with one decimal. */
export const formatVolExp = (value: number): number => (Number.isInteger(value) ? value : roundToOne(value));

export const isValidUrl = (text: string): boolean => /^(https?|ftp):\/\/[^\s/$.?#].\S*$/i.test(text);

export const isAllDigits = (text: string): boolean => /^\d+$/.test(text);

export const containsNumbersAndDashOnly = (text: string): boolean => /^[\d\s()-]+$/.test(text);

/** Two random digits, as they lead the ID of a pause. */
export const random2 = (): string => String(Math.floor(Math.random() * 100)).padStart(2, '0');

/**
 * Words joined by single dots or dashes, an at sign, the same again, and an ending of 2 to 5 word characters. Each part
 * is checked by itself, so that a long text takes no longer than its length.
 */
export function isEmailAddress(text: string): boolean {
  const [name, domain, ...more] = text.split('@');
  if (!name || !domain || more.length) return false;
  const ending = domain.slice(domain.lastIndexOf('.') + 1);
  return words.test(name) && words.test(domain) && domain.includes('.') && /^\w{2,5}$/.test(ending);
}

const words = /^\w+(?:[.-]\w+)*$/;

/** Width of a name: characters outside plain Latin, and "^", count twice. */
export const textWidth = (text: string): number =>
  text.split('').reduce((width, character) => width + (character > '\x7f' || character === '^' ? 2 : 1), 0);

/** The part of a text that a name may have, without half a character at its end; blanks around it don't count. */
export function cutToWidth(text: string, width: number): string {
  let kept = '';
  for (const character of text.trim()) {
    if (textWidth(kept + character) > width) return kept;
    kept += character;
  }
  return text;
}

/** The same where every character counts once. */
export const cutToLength = (text: string, length: number): string =>
  text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
