/*
 * Checks the fallback to English, the filling in of build settings, and how a change of language
 * reaches open screens. The tests share one loaded module, so the language is set back after each;
 * replaced loaders return English tables with another `signIn`, which shows whose table was used.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { computed } from 'vue';
import en from '@/i18n/en';
import { tableLoaders } from '@/i18n/tables';
import { settings } from './settings';
import { Lan, language, setLanguage, tableOf } from './texts';

afterEach(async () => {
  vi.restoreAllMocks();
  await setLanguage('en');
});

// `zh` would match `zh-Hans` by its beginning, and `constructor` is a name that plain objects
// inherit.
it.each(['EN', 'zh', 'pt', '', 'constructor'])('answers the unknown code "%s" with English', async (code) => {
  vi.spyOn(tableLoaders, 'zh-Hans').mockResolvedValue(tableWith('登录'));
  expect((await tableOf(code)).signIn).toBe('Sign In');
});

it('fills the build settings into the texts', async () => {
  const table = await tableOf('en');
  expect(table.battErrTxt).toContain(settings.supportEmail);
  expect(table.noMap).toContain(`${settings.webSite}/signup`);
  // No placeholder may be left unfilled in the table.
  expect(Object.values(table).filter((text) => text.includes('{'))).toEqual([]);
});

it('changes the texts of open screens with the language', async () => {
  vi.spyOn(tableLoaders, 'de').mockResolvedValue(tableWith('Anmelden'));
  const button = computed(() => Lan.signIn);
  expect(button.value).toBe('Sign In');
  await setLanguage('de');
  expect([button.value, language.value, document.documentElement.lang]).toEqual(['Anmelden', 'de', 'de']);
});

it('keeps the last choice when an earlier table arrives after it', async () => {
  let arrive = (_: ReturnType<typeof tableWith>): void => {};
  vi.spyOn(tableLoaders, 'de').mockReturnValue(new Promise((resolve) => (arrive = resolve)));
  vi.spyOn(tableLoaders, 'fr').mockResolvedValue(tableWith('Se connecter'));
  const first = setLanguage('de');
  await setLanguage('fr');
  // By now `wanted` is `fr`, so the late German table is dropped.
  arrive(tableWith('Anmelden'));
  await first;
  expect([Lan.signIn, language.value]).toEqual(['Se connecter', 'fr']);
});

function tableWith(signIn: string): { default: typeof en } {
  return { default: { ...en, signIn } };
}
