import { expect, test } from '@playwright/test';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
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
