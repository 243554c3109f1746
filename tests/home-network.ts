import { expect, type Page } from '@playwright/test';
import type { WorldOptions } from '../cloud/demo.ts';
import type { TemplateName } from '../cloud/templates.ts';
import { newAccount } from './cloud.ts';
import { signIn } from './phone.ts';

/** Signs in once on the app's page: since then the phone knows the account's gateways, which are on its network. */
export async function knownAtHome(
  page: Page,
  template?: TemplateName,
  gatewaysAtHome?: number,
  options?: WorldOptions,
) {
  const account = await newAccount(template, options);
  await account.homeNetwork.join(gatewaysAtHome);
  await signIn(page, account.signIn);
  await expect(page.getByText('Device(s) Linked to')).toBeVisible();
  await expect.poll(async () => (await account.received()).connections).toBe(1);
  // The list of known gateways is written on the side: a page that is left too soon loses it.
  await expect
    .poll(async () => JSON.stringify(await page.context().storageState({ indexedDB: true })))
    .toContain('gIdList');
  return account;
}

/** Opens the page for the home network, and there the first gateway that is found. */
export async function enterAtHome(page: Page): Promise<void> {
  await page.goto('/local.html');
  await page.getByRole('button', { name: 'Cloudless Access' }).click();
  await expect(page.getByText('Device(s) Linked to')).toBeVisible();
}
