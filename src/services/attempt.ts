/** Runs `act`, whose error must not stop the code that follows: it is only reported, like an uncaught one. */
export function attempt(act: () => void): void {
  try {
    act();
  } catch (error) {
    setTimeout(() => {
      throw error;
    });
  }
}
