/**
 * Like `text.replace(what, by)`, but fails if nothing matches, as may happen with a newer template of Capacitor.
 */
export function replaced(text: string, what: string | RegExp, by: string | ((found: string) => string)): string {
  const isThere = typeof what === 'string' ? text.includes(what) : text.search(what) >= 0;
  if (!isThere) throw new Error(`Nothing matches ${String(what)}`);
  return text.replace(what, by as string);
}
