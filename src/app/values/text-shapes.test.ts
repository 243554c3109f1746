/*
 * Checks the shapes of e-mail addresses, web addresses and phone numbers, and that a very long
 * address costs little time.
 */
import { expect, it } from 'vitest';
import { hasPhoneShape, isEmailAddress, isValidUrl } from './text-shapes';

it.each([
  ['ann@example.com', true],
  ['ann.b-c_d@mail.example.co.uk', true],
  ['a..b@example.com', false],
  ['ann@example', false],
  ['ann@example.museum', false],
  ['ann+garden@example.com', false],
  ['ann@b@example.com', false],
])('tells an e-mail address: %s', (text, expected) => expect(isEmailAddress(text)).toBe(expected));

it('checks a hostile e-mail address in no time', () => {
  // The processor's time in µs, not the clock's: waiting for a busy machine doesn't count.
  const start = process.cpuUsage();
  // The "!" comes after 50,000 letters, so a pattern that could split those letters in many ways
  // would try them all before it fails.
  expect(isEmailAddress(`${'a'.repeat(50_000)}!@${'b-c.'.repeat(20_000)}`)).toBe(false);
  expect(process.cpuUsage(start).user).toBeLessThan(200_000);
});

it('knows web addresses and phone numbers', () => {
  expect([isValidUrl('HTTPS://example.com/a'), isValidUrl('example.com'), isValidUrl('http://.x')]).toEqual([
    true,
    false,
    false,
  ]);
  // Blanks, brackets and dashes may stand between digits, but a "+" may not.
  expect([hasPhoneShape('(02) 1234-5678'), hasPhoneShape('+49 30')]).toEqual([true, false]);
});
