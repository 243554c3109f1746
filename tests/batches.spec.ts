/*
 * Drives batch watering in the browser, from choosing devices to the state each device shows
 * afterwards. The tests share openBatches, which opens the page and returns the account whose
 * clock and records they use. Time moves through account.advance, so the minutes entered in the
 * form decide what a device must show at each step.
 */
import { expect, test, type Page } from '@playwright/test';
import { MINUTE } from './fixtures/browser/cloud.ts';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
import { button, card, expectAccessible, popUp } from './fixtures/browser/screen.ts';

/**
 * The exact match keeps a name from also finding groups whose longer names contain it.
 */
const group = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

/** Two devices, of which the lawn keeps to a plan; the page of batches is open. */
async function openBatches(page: Page) {
  const { account } = await openSmallGarden(page);
  await button(page, 'More').click();
  await button(page, 'Batch Watering').click();
  return account;
}

test('a batch waters one device after the other, and ends from the device list', async ({ page }) => {
  const account = await openBatches(page);
  // With no device chosen, saving only brings up a message, which has to be closed before the form
  // can be used.
  await button(page, 'Save / Start').click();
  await expect(popUp(page)).toContainText('Please select at least one device.');
  await button(page, 'Close').click();

  for (const name of ['Lawn', 'Hedge']) {
    await page.getByRole('checkbox', { name }).check();
    await group(page, name).getByLabel('Duration, min').fill('5');
  }
  // The lawn waters from minute 0 to 5, and the hedge follows one minute after that, from 6 to 11.
  await group(page, 'Hedge').getByLabel('Start At').selectOption('Postpone 2');
  await group(page, 'Hedge').getByLabel('after the previous device finished watering').fill('1');
  // The shortcut is needed later: the batch is stopped through its group outside the batch page.
  await page.getByLabel('Add a shortcut to the home page').click();
  await expect(page.getByLabel('Add a shortcut to the home page')).toBeChecked();
  await expectAccessible(page);
  await button(page, 'Save / Start').click();

  await button(page, 'Lawn').first().click();
  await expect(card(page)).toContainText('Instant watering ON activated');
  await account.advance(page, 2 * MINUTE);
  await expect(card(page)).toContainText('Watering in progress');
  await button(page, 'Hedge').first().click();
  await expect(card(page)).not.toContainText('Watering in progress');
  // Now at minute 7, the hedge is watering and the lawn has returned to its weekly plan.
  await account.advance(page, 5 * MINUTE);
  await expect(card(page)).toContainText('Watering in progress');
  await button(page, 'Lawn').first().click();
  await expect(card(page)).toContainText('7-day mode activated');

  await button(page, 'More').click();
  await button(page, 'Batch Watering').click();
  await expect(page.locator('footer .solid')).toHaveText('Stop');
  await button(page, 'Back').click();
  await button(group(page, 'Batch 1'), 'Stop').click();
  await button(page, 'Hedge').first().click();
  await expect(card(page)).toContainText('Instant watering OFF activated');
  // Minute 8 is still before the hedge's planned end at 11, so the dry valve is due to the stop.
  await account.advance(page, MINUTE);
  await expect(card(page)).not.toContainText('Watering in progress');
});

test('another of the four batches is named and started with its own devices', async ({ page }) => {
  const account = await openBatches(page);
  await page.getByRole('checkbox', { name: 'Lawn' }).check();
  await button(page, 'More').click();
  await button(page, 'Edit Batch Watering Plan Name: Batch 2').click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Evening');
  await button(page, 'Save').click();
  await button(page, 'Evening').click();
  // The lawn was checked in the first batch. The choice must not carry over to the second.
  await expect(page.getByRole('checkbox', { name: 'Lawn' })).not.toBeChecked();
  await page.getByRole('checkbox', { name: 'Hedge' }).check();
  await group(page, 'Hedge').getByLabel('Duration, min').fill('5');
  await button(page, 'Save / Start').click();

  await button(page, 'Hedge').first().click();
  await expect(card(page)).toContainText('Instant watering ON activated');
  const [{ chainIdx, chainName, pendravel }] = (await account.tree()).nexora;
  expect([chainIdx, chainName![1]]).toEqual([1, 'Evening']);
  // Gives the position of the first row in use for each device: -1 for the lawn, which has none,
  // and 1 for the hedge, the second batch counted from 0. Empty rows count as unused.
  expect(pendravel!.map(({ chainMode }) => chainMode!.map((row) => !!row?.use).indexOf(true))).toEqual([-1, 1]);
});

test('what a device does in a batch comes into view as it opens', async ({ page }) => {
  // The window is kept small so that newly opened fields do not fit without scrolling. A ratio of
  // 1 asks for the whole element to be visible.
  await page.setViewportSize({ width: 360, height: 400 });
  await openBatches(page);
  await page.getByRole('checkbox', { name: 'Hedge' }).check();
  const start = group(page, 'Hedge').getByLabel('Start At');
  await expect(start).toBeInViewport({ ratio: 1 });
  await start.selectOption('Time');
  await expect(button(group(page, 'Hedge'), /^Time/)).toBeInViewport({ ratio: 1 });
  const eco = group(page, 'Hedge').getByRole('switch');
  // Puts the switch at the lower edge, so that the fields it opens below start out of view.
  await eco.evaluate((element) => element.scrollIntoView({ block: 'end' }));
  await eco.check();
  await button(page, 'Close').click();
  await expect(group(page, 'Hedge').getByLabel('Valve Off, min')).toBeInViewport({ ratio: 1 });
});
