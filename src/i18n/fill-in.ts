/** Puts values into a text, at the `{names}` that it holds. A name without a value stays as it is. */
export const fillIn = (text: string, values: Record<string, string | number>): string =>
  text.replace(/\{(\w+)\}/g, (marker, name: string) => String(values[name] ?? marker));
