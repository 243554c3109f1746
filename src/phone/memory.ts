/** Remembers a choice for the next time. A phone without room for it forgets it; whatever the user is doing goes on. */
export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The next time begins without it.
  }
}

/** Keeps what the page needs after it is loaded anew. Where the phone has no room for it, the session has. */
export function keepForReload(key: string, value: string): void {
  sessionStorage.removeItem(key);
  try {
    localStorage.setItem(key, value);
  } catch {
    sessionStorage.setItem(key, value);
  }
}

export const keptForReload = (key: string): string | null => sessionStorage.getItem(key) ?? localStorage.getItem(key);
