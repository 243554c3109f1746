/** Does something that must not keep the rest from being done: an error is only reported, as one that nobody catches. */
export function attempt(act: () => void): void {
  try {
    act();
  } catch (error) {
    setTimeout(() => {
      throw error;
    });
  }
}
