/*
 * Checks where `sentence` puts blanks, in English and in Japanese.
 */
import { afterEach, expect, it } from 'vitest';
import { language } from '@/services/texts';
import { sentence } from './sentence';

// The language is shared state, so a test that switches it must not leave it to the next one.
afterEach(() => void (language.value = 'en'));

it('puts blanks between texts and values only where a language has them', () => {
  expect(sentence('below', '0 °C', ', flush for', '1 minute', '.')).toBe('below 0 °C, flush for 1 minute.');
  expect(sentence('Set this valve (', 'Lawn', ') as a master valve.', '')).toBe(
    'Set this valve (Lawn) as a master valve.',
  );
  // An empty first piece must not leave a blank at the start.
  expect(sentence('', 'Lawn', ' is one')).toBe('Lawn is one');
  language.value = 'ja';
  expect(sentence('気温が', '0 °C', 'を下回った')).toBe('気温が0 °Cを下回った');
});
