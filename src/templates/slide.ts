/**
 * How long panels and pop-ups slide in or out, in ms. The screen is deaf for that time, so that the second tap of a
 * slow double tap does nothing: hence as long as such a tap takes, and no longer.
 */
export const SLIDE = 350;

/**
 * Runs an action when what is drawn next has slid in or out. The time counts from its first picture, which may take a
 * while. Returns a function that calls the action off.
 */
export function afterSlide(action: () => void): () => void {
  let isDue = true;
  const end = () => setTimeout(() => isDue && action(), SLIDE);
  requestAnimationFrame(() => requestAnimationFrame(end));
  return () => void (isDue = false);
}
