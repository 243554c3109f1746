import { expect, test, vi } from 'vitest';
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

test('the back key does nothing behind an open pop-up, and is free again afterwards', () => {
  const handler = vi.fn();
  const giveBack = onBackButton(handler);

  const popUp = document.body.appendChild(document.createElement('ion-loading'));
  pressBack();
  expect(handler).not.toHaveBeenCalled();

  popUp.classList.add('overlay-hidden');
  pressBack();
  expect(handler).toHaveBeenCalledOnce();

  giveBack();
  pressBack();
  expect(handler).toHaveBeenCalledOnce();
});

/** As Ionic asks around for who wants the key. */
function pressBack(): void {
  const detail = { register: (_priority: number, handler: () => void) => handler() };
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail }));
}
