import type { BrowserContextOptions, Page } from '@playwright/test';
import type { SignIn } from '../cloud/demo.ts';

/** What a phone remembers on which the app was opened before: the language, and that the first notice was shown. */
export function usedPhone(language = 'en'): Exclude<BrowserContextOptions['storageState'], string | undefined> {
  const folder = '/DOCUMENTS/brimvelSys';
  const file = (name: string, content: string) => ({
    value: { path: `${folder}/${name}`, folder, type: 'file', size: content.length, ctime: 0, mtime: 0, content },
  });
  const files = {
    name: 'FileStorage',
    keyPath: 'path',
    autoIncrement: false,
    indexes: [{ name: 'by_folder', keyPath: 'folder', unique: false, multiEntry: false }],
    records: [file('brimvelLan', language), file('locationRestrict', 'WORLD')],
  };
  const origin = {
    origin: `http://localhost:${process.env.APP_PORT}`,
    localStorage: [{ name: 'brimvelLan', value: language }],
    indexedDB: [{ name: 'Disc', version: 1, stores: [files] }],
  };
  return { cookies: [], origins: [origin] };
}

/** Signs in by hand, from the home screen on. */
export async function signIn(page: Page, { name, password, invitee }: SignIn): Promise<void> {
  await page.goto('/');
  await page.getByLabel('Username or Email').fill(name);
  await page.getByLabel('Password', { exact: true }).fill(password);
  if (invitee) await page.getByLabel('I am an invitee').check();
  await page.getByRole('button', { name: 'Sign In' }).click();
}

/** The phone's own back key. */
export const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
