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

/** The part of a text that fits where every character counts once, without half a character at its end. */
export const cutToLength = (text: string, length: number): string =>
  text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
