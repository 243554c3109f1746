import { expect, test } from '@playwright/test';
import { openSmallGarden, signInAnew } from './fixtures/browser/gardens.ts';
import { button, plansCard, popUp } from './fixtures/browser/screen.ts';

test('a start time can be picked without the wheels', async ({ page }) => {
  await openSmallGarden(page);
  await button(plansCard(page), 'Edit Watering Plan').click();
  const start = button(page, /^Start Time/);
  await start.click();
  const time = popUp(page).getByLabel('Start Time');
  await time.fill('23:05');
  await expect(popUp(page).locator('ion-datetime')).toHaveJSProperty('value', '2000-02-01T23:05:00');
  await time.fill('');
  await expect(time).toHaveValue('23:05');
  await button(popUp(page), 'OK').click();
  await expect(start).toHaveText('23:05');
});

test('what is shown by a colour, or cut short, has its full name', async ({ page }) => {
  await signInAnew(page);
  await expect(button(page, 'Vegetable patch').first()).toHaveText('Vegetable ..');
  await button(page, 'More').click();
  await button(page, 'Watering Plan').first().click();
  await expect(button(page, 'Vegetable patch')).toHaveText('Vegetable ..');
  await button(page, 'Back').click();
  await button(page, 'Watering History').first().click();
  await button(page, 'Close').click();
  await expect(page.getByRole('img', { name: 'Rain Skip' })).toBeVisible();
});
