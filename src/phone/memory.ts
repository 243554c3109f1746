/** Remembers a choice for the next time. A phone without room for it forgets it; whatever the user is doing goes on. */
export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The next time begins without it.
  }
}
