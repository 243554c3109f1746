import { expect, test } from '@playwright/test';
import { MINUTE, MONDAY, newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { pressBack, signIn } from './fixtures/browser/phone.ts';
import { button, expectNoPopUp, shownPanel, title } from './fixtures/browser/screen.ts';

test('the list is found as it was left, and is out of reach while it is covered', async ({ page }) => {
  // The waterings at eight are over: if one ended during the test, its card would become lower and move the others.
  await signInAnew(page, 'largest', { now: MONDAY + 5 * MINUTE });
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
  await expect(page.locator('.kept[inert] :focus')).toHaveCount(0);

  await pressBack(page);
  await expect(tab).toBeFocused();
  await expect.poll(() => tab.boundingBox()).toEqual(place);
});

test('a covered list stands still, and has caught up when it is back', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'Settings').tap();
  await expect(title(page)).toHaveText('Settings');
  const run = page.locator('.live .amounts');
  const before = await run.textContent();
  await page.clock.runFor(3000);
  expect(await run.textContent()).toBe(before);
  await pressBack(page);
  await expect(run).not.toHaveText(before!);
});

test('one text is typed at once, with its hint beside an error, and Escape leads back step by step', async ({
  page,
}) => {
  await signInAnew(page);
  await button(page, 'Settings').tap();
  await button(page, 'My Profile').tap();
  await button(page, 'Change Username').tap();
  const field = page.getByRole('textbox');
  await expect(field).toBeFocused();
  const hint = await page.locator('.bv-layer .note').innerText();
  await field.fill('');
  await page.keyboard.press('Enter');
  await expect(page.locator('.bv-layer .note p')).toHaveText([/./, hint]);

  await page.keyboard.press('Escape');
  await expect(button(page, 'Change Username')).toBeFocused();
  await button(page, /^Gateway/).tap();
  await button(page, 'Add New Gateway').tap();
  await expect(field).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(button(page, 'Add New Gateway')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(title(page)).toHaveText('Willow Cottage');
});

test('a key that closes a pop-up leaves a ring around the button only if a key had opened it', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'Gateway details').tap();
  const opener = button(page, 'Edit: Name');
  await opener.tap();
  for (const ring of ['none', 'solid']) {
    await expect(page.getByRole('textbox')).toBeFocused();
    await page.keyboard.press('Enter');
    await expect(opener).toBeFocused();
    await expect(opener).toHaveCSS('outline-style', ring);
    await page.keyboard.press('Enter');
  }
});

for (const way of ['a tap', 'the back key']) {
  test(`${way} closes a notice while a command waits`, async ({ page }) => {
    const account = await newAccount();
    await signIn(page, account.signIn);
    await button(page, 'Settings').tap();
    await button(page, 'About').tap();
    await expect(button(page, 'Close')).toBeVisible();
    await account.loseReply('getNotifications');
    await page.getByLabel('Notifications').dispatchEvent('click');
    const overlay = page.locator('.overlay');
    await expect(overlay).toBeVisible();

    await (way === 'a tap' ? button(page, 'Close').tap() : pressBack(page));
    await expectNoPopUp(page);
    await expect(overlay).toBeVisible();
  });
}

test('the strip of names shows the chosen one', async ({ page }) => {
  await signInAnew(page, 'largest');
  await shownPanel(page).locator('[aria-pressed]').last().tap();
  await page.reload();
  const chosen = page.getByRole('button', { name: 'Bed 15 D', pressed: true });
  await expect(chosen).toBeInViewport({ ratio: 1 });
});

test('stopping a plan leads to the top of the page', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 400 });
  await signInAnew(page, 'garden', { sleepTime: 0 });
  await button(page, /^Vegetable/).tap();
  await button(page, /^Create \/ Edit/).tap();
  await button(page, 'Deactivate').evaluate((one) => one.scrollIntoView());
  const tabs = page.getByRole('radiogroup');
  await expect(tabs).not.toBeInViewport();
  await button(page, 'Deactivate').tap();
  await expect(tabs).toBeInViewport();
});
