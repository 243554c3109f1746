import { expect, test } from 'vitest';
import { onBackButton, versionCode } from './app';

test.each([
  ['iOS', { version: '3.2.1', build: '77' }, 30201],
  ['iOS', { version: '10.12.3' }, 1001203],
  ['iOS', { version: '3.2' }, 3020],
  ['iOS', { version: 'beta' }, 90909],
  ['Android', { version: '3.2.1', build: '77' }, 77],
  ['Android', { version: '3.2.1', build: '0' }, 909090],
  ['Android', { version: '3.2.1' }, 909090],
])('the version code on %s of %o is %i', (platform, info, code) => {
  expect(versionCode(info, platform === 'Android')).toBe(code);
});

test('the back key goes to what covers the screen, newest first, and is free again afterwards', () => {
  const pressed: string[] = [];
  const takeAs = (name: string, place: 'cover' | 'screen') => onBackButton(place, () => pressed.push(name));
  const closers = [takeAs('question', 'cover'), takeAs('answer', 'cover'), takeAs('screen', 'screen')];
  for (const close of [closers[1], closers[0], closers[2]]) {
    pressBack();
    close();
  }
  pressBack();
  expect(pressed).toEqual(['answer', 'question', 'screen']);
});

/** Presses the back key: like Ionic, asks who wants it and calls the handler with the highest priority. */
function pressBack(): void {
  let chosen = { priority: 0, handler: () => {} };
  const register = (priority: number, handler: () => void) => {
    if (priority >= chosen.priority) chosen = { priority, handler };
  };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  chosen.handler();
}
