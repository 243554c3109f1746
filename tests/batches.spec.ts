import AxeBuilder from '@axe-core/playwright';
import { expect, test, type Locator, type Page } from '@playwright/test';
import { accountOf, newAccount } from './cloud.ts';
import { signIn } from './phone.ts';

const MINUTE = 60_000;

const button = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true });
const card = (page: Page) => page.locator('article');
const group = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

/** Two devices, of which the lawn keeps to a plan; the page of batches is open. */
async function openBatches(page: Page) {
  const { others } = await newAccount('invitee');
  const owner = others.find(({ name }) => name.startsWith('meadow'))!;
  await page.clock.install();
  await signIn(page, owner);
  await button(page, 'More').click();
  await button(page, 'Batch Watering').click();
  return accountOf(owner.name);
}

test('a batch waters one device after the other, and ends from the device list', async ({ page }) => {
  const account = await openBatches(page);
  await button(page, 'Save / Start').click();
  await expect(page.locator('ion-modal')).toContainText('Please select at least one device.');
  await button(page, 'Close').click();

  for (const name of ['Lawn', 'Hedge']) {
    await page.getByRole('checkbox', { name }).check();
    await group(page, name).getByLabel('Duration, min').fill('5');
  }
  await group(page, 'Hedge').getByLabel('Start At').selectOption('Postpone 2');
  await group(page, 'Hedge').getByLabel('after the previous device finished watering').fill('1');
  await page.getByLabel('Add a shortcut to the home page').click();
  await expect(page.getByLabel('Add a shortcut to the home page')).toBeChecked();
  const { violations } = await new AxeBuilder({ page }).analyze();
  expect(violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')).toEqual([]);
  await button(page, 'Save / Start').click();

  await button(page, 'Lawn').first().click();
  await expect(card(page)).toContainText('Instant watering ON activated');
  await account.advance(page, 2 * MINUTE);
  await expect(card(page)).toContainText('Watering in progress');
  await button(page, 'Hedge').first().click();
  await expect(card(page)).not.toContainText('Watering in progress');
  await account.advance(page, 5 * MINUTE);
  await expect(card(page)).toContainText('Watering in progress');
  await button(page, 'Lawn').first().click();
  await expect(card(page)).toContainText('7-day mode activated');

  await button(group(page, 'Batch 1'), 'Stop').click();
  await button(page, 'Hedge').first().click();
  await expect(card(page)).toContainText('Instant watering OFF activated');
  await account.advance(page, MINUTE);
  await expect(card(page)).not.toContainText('Watering in progress');
});
