import { expect, test } from '@playwright/test';
import { MINUTE } from './fixtures/browser/cloud.ts';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
import { button, expectAccessible, plansCard, popUp } from './fixtures/browser/screen.ts';

test('a plan pauses for as long as the user says, and comes back by itself or when asked', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  await button(page, 'Lawn').first().click();
  await button(plansCard(page), 'Pause').click();
  await expect(popUp(page).getByLabel('Pause for 72 hours')).toBeChecked();
  await button(popUp(page), 'Edit Pause Duration').click();
  const hours = page.getByLabel('Edit Pause Duration, hours');
  await hours.fill('300');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('Please enter a valid value between 0.1 and 240.');
  await hours.fill('0,5');
  await button(page, 'Save').click();
  await expect(page.getByLabel('Pause for 0.5 hours')).toBeChecked();
  await expectAccessible(page);
  await button(page, 'OK').click();
  await expect(plansCard(page)).toContainText(/Paused for 0.5 hours until 1\/6\/2026, Mon, \d\d:\d\d/);
  await account.advance(page, 31 * MINUTE);
  await expect(plansCard(page)).toContainText('7-day mode activated');

  await button(page, 'Pause All Devices').click();
  await popUp(page).getByLabel('Pause until I resume it').check();
  await button(page, 'OK').click();
  await expect(plansCard(page)).toContainText('Paused indefinitely since');
  await button(page, 'Resume All Devices').click();
  await button(page, 'Yes').click();
  await account.advance(page, 1000);
  await expect(plansCard(page)).toContainText('7-day mode activated');
});

test('a device takes over the plans of another one', async ({ page }) => {
  await openSmallGarden(page);
  await button(page, 'Hedge').first().click();
  await button(page, /^Create \/ Edit/).click();
  await button(page, 'Copy Watering Plans').click();
  await page.getByRole('combobox', { name: 'Copy Watering Plans' }).selectOption('Lawn');
  await expectAccessible(page);
  await button(page, 'Copy').click();
  await expect(popUp(page)).toContainText(
    'The watering plans of Lawn will overwrite all watering plans, if any, in Hedge',
  );
  await button(page, 'Yes').click();
  await expect(popUp(page)).toContainText('Operation succeeded!');
  await button(page, 'Close').click();
  await button(page, /^7-Day Mode/).click();
  await expect(button(page.locator('#timerMode'), 'Activate')).toBeVisible();
});
