import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { preferences } from '@/services/preferences';

const system = { matches: false, addEventListener: () => {} };
vi.stubGlobal('matchMedia', () => system);

it('takes over the look that the phone got while the app was in the background, unless the user chose one', async () => {
  const { followAppearance } = await import('./appearance');
  const comeBack = async (isDark: boolean) => {
    system.matches = isDark;
    document.dispatchEvent(new Event('visibilitychange'));
    await nextTick();
    return document.documentElement.classList.contains('ion-palette-dark');
  };
  followAppearance();
  preferences.appearance = 'F';
  expect([await comeBack(true), await comeBack(false)]).toEqual([true, false]);
  preferences.appearance = 'L';
  expect(await comeBack(true)).toBe(false);
});
