import { expect, test, type Locator, type Page } from '@playwright/test';
import { MINUTE, newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, doubleText, expectAccessible, expectNoPopUp, popUp, title } from './fixtures/browser/screen.ts';

const cardOf = (page: Page, name: string) =>
  page.getByRole('article').filter({ has: page.getByRole('button', { name }) });

/** The whole list of the shown gateway, not one device at a time. */
async function openList(page: Page, account: Awaited<ReturnType<typeof newAccount>>): Promise<void> {
  await signIn(page, account.signIn);
  await button(page, 'Show all devices').click();
}

/** The large values of a card's live block, in seconds. */
async function secondsIn(block: Locator): Promise<number> {
  const [, minutes, seconds] = /(\d+) min\s*(\d+) s/.exec(await block.innerText())!;
  return Number(minutes) * 60 + Number(seconds);
}

test('a running watering counts on, ends, and tells so by itself', async ({ page }) => {
  const account = await newAccount();
  await openList(page, account);
  const lawn = cardOf(page, 'Front lawn');
  const roses = cardOf(page, 'Rose bed');
  await expect(lawn).toContainText('Watering in progress');
  await expect(roses).toContainText('Next watering cycle starts in');

  const [watered, pause] = [await secondsIn(lawn), await secondsIn(roses)];
  await account.advance(page, 60_000);
  expect(await secondsIn(lawn)).toBeGreaterThanOrEqual(watered + 59);
  expect(await secondsIn(roses)).toBeLessThanOrEqual(pause - 59);

  await account.advance(page, 60_000);
  await expect(roses).toContainText('Watering in progress');
  await account.advance(page, 7 * 60_000);
  await expect(lawn).not.toContainText('Watering in progress');
});

test("a gateway's clock is right on the morning after summer time has begun", async ({ page }) => {
  const account = await signInAnew(page, 'garden', { now: Date.UTC(2026, 2, 29, 0, 30) });
  await expect(page.getByText(/Sun,\s00:3\d/)).toBeVisible();
  await account.advance(page, 190 * MINUTE);
  await expect(page.getByText(/Sun,\s04:4\d/)).toBeVisible();
});

test('what happens elsewhere shows at once, and after a lost link as soon as it is back', async ({ page }) => {
  const account = await newAccount();
  const [cottage] = (await account.tree()).nexora;
  const [, , greenhouse, patch] = cottage.pendravel!;
  await openList(page, account);
  await expect(cardOf(page, 'Greenhouse')).toContainText('Not connected');
  await account.setOnline(greenhouse.macaddr, true);
  await expect(cardOf(page, 'Greenhouse')).not.toContainText('Not connected');

  const fallen = page.getByText('has fallen off faucet');
  await expect(fallen).toBeVisible();
  await account.push('accAlarmStatus', { gId: cottage.macaddr, tId: patch.macaddr, t: patch.tType!, status: false });
  await expect(fallen).toBeHidden();

  await account.setOnline(cottage.macaddr, false);
  await expect(cardOf(page, 'Front lawn')).toContainText('Not available');
  await expect(page.getByText('Not connected')).toBeVisible();

  await page.context().setOffline(true);
  await account.cutLink();
  await account.setOnline(cottage.macaddr, true);
  await expect(cardOf(page, 'Front lawn')).toContainText('Not available');
  await page.context().setOffline(false);
  await expect(cardOf(page, 'Front lawn')).not.toContainText('Not available');
});

test('one changes to another gateway, and jumps to whatever waters anywhere', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'Select Gateway').click();
  await expect(page.getByRole('dialog', { name: 'Select Gateway' })).toBeVisible();
  await page.getByRole('radio', { name: 'Orchard' }).click();
  await expect(page).toHaveURL(/#\/get-gateways\/1$/);
  await expect(cardOf(page, 'Apple trees')).toContainText('Next watering will occur');

  await page.getByRole('radio', { name: 'Sensor' }).click();
  await expect(page.getByRole('article')).toContainText(/Data box.*Connected.*Signal.*\d+%.*Battery.*\d+%/s);
  await page.getByRole('radio', { name: 'Extender' }).click();
  await button(page, 'Devices Currently Watering').click();
  await page.getByRole('button', { name: /^Strawberries/ }).click();
  await expect(page.getByRole('heading', { level: 1, name: 'Willow Cottage' })).toBeVisible();
  await expect(cardOf(page, 'Strawberries')).toContainText('/ 40.0 L');
  await expect(button(cardOf(page, 'Strawberries'), 'Strawberries')).toBeFocused();

  await page.reload();
  await expect(cardOf(page, 'Strawberries')).toBeVisible();
});

test('in the list form a jump to another gateway leaves the card in view, with the focus', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 480 });
  await signInAnew(page);
  await button(page, 'Show all devices').click();
  await button(page, 'Select Gateway').click();
  await page.getByRole('radio', { name: 'Orchard' }).click();
  await button(page, 'Devices Currently Watering').click();
  await button(popUp(page), /^Strawberries/).click();
  await expectNoPopUp(page);
  await expect(title(page, 'Willow Cottage')).toBeVisible();
  await expect(button(cardOf(page, 'Strawberries'), 'Strawberries')).toBeFocused();
  await expect(cardOf(page, 'Strawberries').getByRole('heading').first()).toBeInViewport();
});

test('a device list that cannot be had leads to the sign-in once, with a word about it', async ({ page }) => {
  await signInAnew(page, 'newOwner');
  await expect(page.getByText('You have not got any Gateways')).toBeVisible();
  let requests = 0;
  await page.route('**/get-gateways?*', (route) => (requests++, route.abort()));
  await page.reload();
  await expect(page.getByText('Unable to connect to the server')).toBeVisible();
  await button(page, 'Close').click();
  await expect(button(page, 'Sign In')).toBeVisible();
  expect(requests).toBe(1);
});

test('a low battery is told once for each device, one after the other', async ({ page }) => {
  await signInAnew(page, 'lowBattery');
  await expect(page.getByText('The battery level in Pots is low.')).toHaveCount(1);
  await button(page, 'OK').click();
  await expect(page.getByText('The battery level in Pond is too low to operate valve.')).toHaveCount(1);
});

test('nothing serious keeps anyone from reading the list, by day, by night or in large text', async ({ page }) => {
  await openList(page, await newAccount());
  await expect(cardOf(page, 'Hedge')).toBeVisible();
  for (const dark of [false, true]) {
    await page.evaluate((force) => document.documentElement.classList.toggle('ion-palette-dark', force), dark);
    await expectAccessible(page);
  }

  await doubleText(page);
  const gapsBelowNames = await page.getByRole('article').evaluateAll((cards) =>
    cards.map((card) => {
      const [head, name] = ['header', 'h2'].map((part) => card.querySelector(part)!.getBoundingClientRect());
      return Math.round(head.bottom - name.bottom);
    }),
  );
  expect(new Set(gapsBelowNames), 'each name stands on its card').toEqual(new Set([0]));
});
