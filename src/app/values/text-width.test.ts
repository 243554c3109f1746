/*
 * Checks how wide names count and where they are cut.
 */
import { expect, it } from 'vitest';
import { cutToWidth, textWidth } from './text-width';

it('wide characters count twice', () => {
  expect([textWidth('Rasen'), textWidth('芝生^')]).toEqual([5, 6]);
});

// The sprout is two UTF-16 units of width 2 each, so 38 + 4 = 42 exceeds 40 and it is dropped
// whole.
it.each([
  ['a'.repeat(40), 'a'.repeat(40)],
  ['a'.repeat(41), 'a'.repeat(40)],
  [` ${'a'.repeat(40)} `, ` ${'a'.repeat(40)} `],
  ['芝'.repeat(21), '芝'.repeat(20)],
  [`${'a'.repeat(39)}^`, 'a'.repeat(39)],
  [`${'a'.repeat(38)}🌱`, 'a'.repeat(38)],
])('cuts a name that is wider than 40: %s', (typed, kept) => expect(cutToWidth(typed, 40)).toBe(kept));
