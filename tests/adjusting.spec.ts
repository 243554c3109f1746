/*
 * Drives two views of a garden's watering plans in a browser: the adjustment of one plan's
 * durations, and the overview of days. The first test follows a change from the controls to the
 * plan's card and on to the account's record; the second fixes the clock, because the days shown
 * depend on the date.
 */
import { expect, test } from '@playwright/test';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { button, doubleText, expectAccessible } from './fixtures/browser/screen.ts';

test('all waterings of a plan become longer, and its card tells by how much', async ({ page }) => {
  const account = await signInAnew(page, 'garden');
  const card = page.locator('article').filter({ has: page.getByText('Summer beds') });
  await button(page, /^Vegetable/)
    .first()
    .click();
  const before = await card.getByRole('row').nth(1).innerText();
  await card.getByRole('button', { name: 'Adjust Watering Duration' }).click();
  await page.getByRole('radio', { name: 'By percentage' }).check();
  await page.getByRole('slider').press('ArrowRight');
  await expect(page.getByRole('status')).toHaveText('+1%');
  // Takes back the +1% before minutes are chosen; the record at the end must hold adjDur 2 with
  // adjPer 0.
  await button(page, 'Back to the durations without adjustment').click();
  await page.getByRole('radio', { name: 'By minute' }).check();
  await button(page, 'Longer').click();
  await button(page, 'Longer').click();
  await expect(page.getByRole('status')).toHaveText('+2 min');
  await expectAccessible(page);
  await button(page, 'OK').click();
  await expect(card.getByRole('button', { name: '+2 min' })).toBeVisible();
  expect(await card.getByRole('row').nth(1).innerText()).not.toBe(before);
  const { timerMode } = (await account.tree()).nexora[0].pendravel!.find(({ name }) => name === 'Vegetable patch')!;
  expect(timerMode[0]).toMatchObject({ adjDur: 2, adjPer: 0 });
});

// Date.UTC counts months from 0, so the clock below stands at 23:30 on 14 July, UTC.
test('the overview shows when each device will water, and lists a day', async ({ page }) => {
  // In the garden the next day has begun; at the server and on the phone it hasn't.
  await signInAnew(page, 'garden', { now: Date.UTC(2026, 6, 14, 23, 30) });
  await button(page, 'More').click();
  await button(page, 'Watering Plan').last().click();
  const days = page.getByRole('button', { name: /^\d\d-\d\d/ });
  await expect(days).toHaveCount(31);
  await expectAccessible(page);
  await button(page, /^Vegetable/).click();
  await expect(days.first().locator('path')).toHaveCount(1);
  await button(page, 'All').click();
  await days.nth(2).click();
  await expect(page.getByRole('row').filter({ hasText: 'Apple trees' })).toContainText(/05:00.*40 min/);

  await button(page, 'Close').click();
  await doubleText(page);
  const day = (await days.first().locator('svg').boundingBox())!;
  const evening = (await page.getByText('18:00', { exact: true }).boundingBox())!;
  // 18:00 is 18 / 24 = 0.75 of a day, so its label must begin three quarters along the day's
  // drawing, to within one pixel.
  expect(Math.abs(evening.x - day.x - 0.75 * day.width), 'an hour stands at its line').toBeLessThan(1);
});
