/**
 * How long panels and pop-ups slide in or out, in ms. The screen is deaf for that time, so that the second tap of a slow
 * double tap does nothing: hence as long as such a tap takes, and no longer.
 */
export const SLIDE = 350;

/** Runs when what is drawn next has slid: counted from its first picture, since drawing may take a while. */
export function afterSlide(action: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const frame = requestAnimationFrame(() => (timer = setTimeout(action, SLIDE)));
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
