import { expect, test, type Page } from '@playwright/test';
import { newAccount } from './cloud.ts';
import { pressBack, signIn } from './phone.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const title = (page: Page) => page.getByRole('heading', { level: 1 });

test('the list is found as it was left, and is out of reach while it is covered', async ({ page }) => {
  await signIn(page, (await newAccount()).signIn);
  await button(page, 'Show all devices').tap();
  const tab = page.getByRole('article').nth(5).getByRole('heading').getByRole('button').first();
  await tab.scrollIntoViewIfNeeded();
  const [name, place] = [await tab.innerText(), await tab.boundingBox()];

  await tab.tap();
  await expect(title(page)).toHaveText(name);
  await expect(title(page)).toBeFocused();
  await expect(page.getByRole('article')).toHaveCount(0);
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Shift+Tab');
  await expect(page.locator('.covered :focus')).toHaveCount(0);

  await pressBack(page);
  await expect(tab).toBeFocused();
  expect(await tab.boundingBox()).toEqual(place);
});
