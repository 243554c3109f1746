/**
 * Adds the present value to the choices, in their order, if it isn't one of them: it may have been chosen in another
 * unit, or when there were other choices.
 */
export function withCurrent(choices: readonly number[], present: number): readonly number[] {
  if (choices.includes(present)) return choices;
  const falls = choices[0] > choices[1];
  return [...choices, present].sort((a, b) => (falls ? b - a : a - b));
}
