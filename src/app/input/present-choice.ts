/** A list of choices that has the present one in its place, even if that comes from another unit or another time. */
export function withPresent(choices: readonly number[], present: number): readonly number[] {
  if (choices.includes(present)) return choices;
  const falls = choices[0] > choices[1];
  return [...choices, present].sort((a, b) => (falls ? b - a : a - b));
}
