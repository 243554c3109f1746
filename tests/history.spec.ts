import { readFile } from 'node:fs/promises';
import { expect, test, type Page } from '@playwright/test';
import { newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, expectAccessible, popUp } from './fixtures/browser/screen.ts';

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/** Opens the history of the first device; the first time, it is explained. */
async function openHistory(page: Page): Promise<void> {
  await button(page, 'Watering History').first().click();
  await expect(page.getByText('You can view daily watering details by clicking the bar chart.')).toBeVisible();
  await button(page, 'Close').click();
}

test('the history of a device has a row for each day, of as many days as one likes', async ({ page }) => {
  await signInAnew(page);
  await openHistory(page);
  await expect(page.getByRole('row')).toHaveCount(30);
  await expectAccessible(page);
  await button(page, 'Cost').click();
  await expect(page.getByText(/and Cost$/)).toBeVisible();
  await button(page, '30-Day Watering History').click();
  await page.getByRole('radio', { name: '90-Day' }).click();
  await expect(heading(page, '90-Day Watering History')).toBeVisible();
  await expect(page.getByRole('row')).toHaveCount(90);
  await button(page, 'Back').click();
  await expect(heading(page, 'Willow Cottage')).toBeVisible();
});

test('a bar opens its day: what it was made of, and how the water flowed', async ({ page }) => {
  // A summer in which the demo's gardens have had both sun and rain.
  const now = Date.parse('2026-07-15T12:00:00Z');
  const account = await newAccount('garden', { now });
  await signIn(page, account.signIn);
  await openHistory(page);
  const [watering, rainSkip] = [/^\d\d-07, Watering/, /Rain Skip/].map((name) => button(page, name).first());
  await watering.click();
  await expect(page.getByRole('cell', { name: / L$/ }).first()).toBeVisible();
  await expect(page.getByRole('img', { name: /^Flow Rates: Max. 3/ }).getByText('Max. 3')).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Close').click();
  await rainSkip.click();
  await expect(page.getByRole('img', { name: /^(Past rainfall|Rainfall forecast)$/ }).first()).toBeVisible();
});

test('a finger draws the enlarged flow curve sideways, wherever it starts, and scrolls the page otherwise', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 500 });
  await signInAnew(page);
  await openHistory(page);
  await button(page, /Watering/)
    .last()
    .click();
  const curve = page.getByRole('img', { name: /^Flow Rates/ });
  await curve.hover();
  await page.keyboard.down('Control');
  for (let turns = 0; turns < 5; turns++) await page.mouse.wheel(0, -200);
  await page.keyboard.up('Control');
  const start = page.getByText(/^00:00, /);
  await expect(start).toHaveCount(0);

  const phone = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints });
  // The drag begins on a line of the grid.
  const number = curve.getByText(/^1\.\d$/).first();
  const { y: top, height } = (await number.boundingBox())!;
  const [x, y] = [90, top + height / 2];
  await touch('touchStart', { x, y });
  for (let way = 0; way < 300; way += 20) await touch('touchMove', { x: x + way, y });
  await touch('touchEnd');
  await expect(start).toHaveCount(1);

  await touch('touchStart', { x, y });
  for (let way = 0; way < 200; way += 20) await touch('touchMove', { x, y: y + way });
  await touch('touchEnd');
  await expect.poll(async () => (await number.boundingBox())!.y).toBeGreaterThan(top);
});

test('the history of all devices can be saved, but not deleted', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'More').click();
  await button(page, 'All Watering History').last().click();
  await expect(popUp(page)).toContainText('You can view daily watering details');
  await button(popUp(page), 'Close').click();
  await expect(page.getByText('All', { exact: true })).toBeVisible();
  await button(page, 'More').click();
  await expect(button(page, 'Delete Watering History')).toBeDisabled();
  const download = page.waitForEvent('download');
  await button(page, 'Save Watering History').click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^All_watering_history_\d{8}_\d{8}\.csv$/);
  expect(await readFile(await file.path(), 'utf8')).toMatch(/^Date,Time,Duration,Volume,Cost\r\n\d{8},\d+:\d\d,-?\d+,/);
});

test('the history of a device can be deleted, and then there is none', async ({ page }) => {
  await signInAnew(page);
  await openHistory(page);
  await button(page, 'More').click();
  await button(page, 'Delete Watering History').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('Watering history has been deleted.')).toBeVisible();
  await button(page, 'Close').last().click();
  await button(page, 'Watering History').first().click();
  await expect(page.getByText(/^There is no watering data in the last 30 days/)).toBeVisible();
  await button(page, '90-Day').click();
  await expect(page.getByText(/^There is no watering data in the last 90 days/)).toBeVisible();
});
