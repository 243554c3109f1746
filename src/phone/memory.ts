/**
 * Remembers a choice for the next time. If the phone has no room for it, the choice is lost, but the user can go on.
 */
export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The choice is lost.
  }
}

/**
 * Keeps what the page needs after a reload. If the phone has no room for it in the local storage, it goes into the
 * session's.
 */
export function keepForReload(key: string, value: string): void {
  sessionStorage.removeItem(key);
  try {
    localStorage.setItem(key, value);
  } catch {
    sessionStorage.setItem(key, value);
  }
}

export const keptForReload = (key: string): string | null => sessionStorage.getItem(key) ?? localStorage.getItem(key);
