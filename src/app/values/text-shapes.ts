export const isValidUrl = (text: string): boolean => /^(https?|ftp):\/\/[^\s/$.?#].\S*$/i.test(text);

export const isAllDigits = (text: string): boolean => /^\d+$/.test(text);

export const hasPhoneShape = (text: string): boolean => /^[\d\s()-]+$/.test(text);

/**
 * Words joined by single dots or dashes, an at sign, the same again, and an ending of 2 to 5 word characters. Each part
 * is checked by itself, so that a long text takes no longer than its length.
 */
export function isEmailAddress(text: string): boolean {
  const [name, domain, ...more] = text.split('@');
  if (!name || !domain || more.length) return false;
  const ending = domain.slice(domain.lastIndexOf('.') + 1);
  return joinedWords.test(name) && joinedWords.test(domain) && domain.includes('.') && /^\w{2,5}$/.test(ending);
}

const joinedWords = /^\w+(?:[.-]\w+)*$/;
