/*
 * Checks rounding, text shapes and name widths together, mostly with tables of an input and its
 * expected result. The functions under test depend on nothing but their arguments, so no test
 * needs any preparation.
 */
import { describe, expect, it } from 'vitest';
import { formatVolExp, roundToOne, roundToTwo } from './rounding';
import { containsNumbersAndDashOnly, isEmailAddress, isValidUrl } from './text-shapes';
import { cutToWidth, textWidth } from './text-width';

describe('values', () => {
  it('are rounded as they are written, halves up', () => {
    // -2.45 becomes -24.5 when shifted by one place, and `Math.round` takes that half up to -24,
    // hence -2.4 and not -2.5.
    expect([roundToOne(2.45), roundToTwo(1.005), roundToOne(-2.45), roundToTwo(1e-7)]).toEqual([2.5, 1.01, -2.4, 0]);
    expect([formatVolExp(3), formatVolExp(3.25)]).toEqual([3, 3.3]);
  });

  it.each([
    ['ann@example.com', true],
    ['ann.b-c_d@mail.example.co.uk', true],
    ['a..b@example.com', false],
    ['ann@example', false],
    ['ann@example.museum', false],
    ['ann+garden@example.com', false],
    ['ann@b@example.com', false],
  ])('tell an e-mail address: %s', (text, expected) => expect(isEmailAddress(text)).toBe(expected));

  it('check a hostile e-mail address in no time', () => {
    const start = performance.now();
    // The name already fails at its "!", so the `&&` chain ends before the long domain is matched.
    expect(isEmailAddress(`${'a'.repeat(50_000)}!@${'b-c.'.repeat(20_000)}`)).toBe(false);
    expect(performance.now() - start).toBeLessThan(200);
  });

  it('know web addresses, phone numbers and the width of names', () => {
    // The last address fails because a host can't begin with a dot.
    expect([isValidUrl('HTTPS://example.com/a'), isValidUrl('example.com'), isValidUrl('http://.x')]).toEqual([
      true,
      false,
      false,
    ]);
    expect([containsNumbersAndDashOnly('(02) 1234-5678'), containsNumbersAndDashOnly('+49 30')]).toEqual([true, false]);
    expect([textWidth('Rasen'), textWidth('芝生^')]).toEqual([5, 6]);
  });

  // 21 wide characters count 42, so only 20 fit into 40; blanks at the ends stay if the rest fits.
  it.each([
    ['a'.repeat(40), 'a'.repeat(40)],
    ['a'.repeat(41), 'a'.repeat(40)],
    [` ${'a'.repeat(40)} `, ` ${'a'.repeat(40)} `],
    ['芝'.repeat(21), '芝'.repeat(20)],
    [`${'a'.repeat(39)}^`, 'a'.repeat(39)],
    [`${'a'.repeat(38)}🌱`, 'a'.repeat(38)],
  ])('cut a name that is wider than 40: %s', (typed, kept) => expect(cutToWidth(typed, 40)).toBe(kept));
});
