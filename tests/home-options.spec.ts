import { readFile } from 'node:fs/promises';
import { expect, test, type Page } from '@playwright/test';
import { enterAtHome, knownAtHome } from './fixtures/browser/home-network.ts';
import { button, cardNamed, expectAccessible, expectNoPopUp } from './fixtures/browser/screen.ts';

async function readAndClose(page: Page, text: string | RegExp): Promise<void> {
  await expect(page.getByText(text)).toBeVisible();
  await button(page, 'Close').last().click();
}

test('the history of a device is read, saved and deleted', async ({ page }) => {
  const account = await knownAtHome(page);
  await enterAtHome(page);
  await button(page, 'Watering History').first().click();
  await readAndClose(page, 'You can view daily watering details');
  await expect(page.getByRole('row')).toHaveCount(30);
  await button(page, '30-Day Watering History').click();
  await page.getByRole('radio', { name: '60-Day' }).click();
  await expect(page.getByRole('row')).toHaveCount(60);
  const [{ macaddr: tId }] = (await account.tree()).nexora[0].pendravel!;
  expect(await account.arrivalOf('wateringHistory')).toEqual({ tId, startPoint: expect.any(Number) });

  await button(page, 'More').click();
  const download = page.waitForEvent('download');
  await button(page, 'Save Watering History').click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^watering_history_\d{8}_\d{8}\.csv$/);
  expect(await readFile(await file.path(), 'utf8')).toMatch(/^Date,Time,Duration\r\n(\d{8},\d+:\d\d,-?\d+\r\n)+$/);

  await button(page, 'Delete Watering History').click();
  await button(page, 'Yes').click();
  await readAndClose(page, 'Watering history has been deleted.');
  await button(page, 'Watering History').first().click();
  await expect(page.getByText(/^There is no watering data in the last 60 days/)).toBeVisible();
  await expect(button(page, '90-Day')).toBeHidden();
});

test("a device's info tab switches its alerts, and its card dismisses them", async ({ page }) => {
  const account = await knownAtHome(page, 'oldGateway', 1, { sleepTime: 0 });
  const lawn = async () => (await account.tree()).nexora[0].pendravel![0];
  await enterAtHome(page);
  await button(cardNamed(page, 'Lawn'), 'Lawn').click();
  await page.getByRole('switch', { name: 'Pendravel fall alert' }).click();
  for (const name of ['Got It', 'Accept', 'Enable']) await button(page, name).click();
  await readAndClose(page, 'Operation succeeded!');
  await expectNoPopUp(page);
  await page.getByRole('switch', { name: /^Water cut-off/ }).click();
  await readAndClose(page, 'Operation succeeded!');
  await expectNoPopUp(page);
  await expect(page.getByRole('switch', { checked: true })).toHaveCount(2);
  expect(await lawn()).toMatchObject({ fallAF: true, valveBrokenAF: false, noWaterAF: true });
  await expectAccessible(page);

  await button(page, 'Back').click();
  await account.raiseAlarm((await lawn()).macaddr, 'noWater');
  for (const name of ['Dismiss', 'OK']) await button(page, name).click();
  await readAndClose(page, 'Alert has been dismissed');
  expect((await lawn()).noWater).toBe(false);

  // Without a session only the gateway tells of the alerts. The app's next start still signs in by itself.
  await button(page, 'Sign out').click();
  await enterAtHome(page, () => button(page, 'Yes').click());
  await expect(cardNamed(page, 'Lawn').getByRole('img', { name: 'Fault Alerts: Enabled' })).toBeVisible();
  await page.goto('/');
  await expect(page.getByText('Device(s) Linked to')).toBeVisible();
});

test('the settings lead to the gateway, its price of water and its new firmware', async ({ page }) => {
  const account = await knownAtHome(page, 'oldGateway');
  await enterAtHome(page);
  await button(page, 'Settings').click();
  await button(page, /^Gateway 1/).click();
  await expect(button(page, 'Add New Gateway')).toBeDisabled();
  await button(page, 'Gateway details: Walled Garden').click();

  await button(page, 'Edit: Water Rate').click();
  await page.getByRole('textbox', { name: 'Water Rate' }).fill('2.504');
  await button(page, 'Save').click();
  await readAndClose(page, 'Water rate has been updated');
  await expect(page.getByText('$2.50 per cubic meter')).toBeVisible();
  expect((await account.tree()).nexora[0].wf).toBe(2.5);

  await account.holdTime();
  for (const name of ['Upgrade', 'Yes', 'Start']) await button(page, name).click();
  await account.arrivalOf('downloadFwFromApp');
  await account.advance(page, 1000);
  await expect(page.getByText(/^1\/\d+$/)).toBeVisible();
  await expect(button(page, 'Upgrade')).toBeDisabled();
});
