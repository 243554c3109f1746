import { expect, test, type Page } from '@playwright/test';
import { newInBox } from '../cloud/demo/labels.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { button, expectAccessible, expectNoPopUp, title } from './fixtures/browser/screen.ts';

/** Opens a section of the settings. */
async function openSection(page: Page, name: RegExp): Promise<void> {
  await button(page, 'Settings').click();
  await button(page, name).click();
}

const scan = (page: Page, code: string) => page.once('dialog', (dialog) => void dialog.accept(code));

test('a device is added by its typed ID, and removed', async ({ page }) => {
  const account = await signInAnew(page);
  await openSection(page, /^Watering Device/);
  await button(page, 'Add New Device').click();
  await button(page, 'Submit').click();
  await expect(page.getByText('THIS FIELD IS REQUIRED!')).toBeVisible();
  const id = newInBox['tap timer'];
  await page.getByLabel('Device ID *').pressSequentially(id.replaceAll('-', '').toLowerCase());
  await expect(page.getByLabel('Device ID *')).toHaveValue(id);
  await expect(page.getByRole('radio', { name: 'Willow Cottage' })).toBeChecked();
  await page.getByRole('radio', { name: 'Orchard' }).check();
  await expectAccessible(page);
  await account.holdTime();
  await button(page, 'Submit').click();
  await expect(page.getByText(/^The device has been successfully added/)).toBeVisible();
  await button(page, 'Close').click();

  const row = page.locator('.row', { hasText: '5C20-F1A3-7B94-0001' });
  await expect(row).toContainText('Not connected');
  await account.advance(page, 15_000);
  await expect(row).toContainText(/xxxx\s?Connected$/);

  await row.getByRole('button', { name: 'Remove Pendravel' }).click();
  await expect(page.getByText(`ID: ${id}`)).toBeVisible();
  await button(page, 'Submit').click();
  await expect(page.getByText(/^The device has been successfully removed/)).toBeVisible();
  await button(page, 'Close').click();
  await expect(row).toBeHidden();
});

test('a second Enter under the overlay sends nothing', async ({ page }) => {
  const account = await signInAnew(page);
  await openSection(page, /^Watering Device/);
  await button(page, 'Add New Device').click();
  await account.loseReply('addPendravel');
  await page.getByLabel('Device ID *').fill(newInBox['tap timer']);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('status', { name: /^Loading/ })).toBeVisible();
  await page.keyboard.press('Enter');
  await account.arrivalOf('addPendravel');
  await page.waitForTimeout(500);
  const { commands } = await account.received();
  expect(commands.filter(({ command }) => command === 'addPendravel')).toHaveLength(1);
});

test('a valve controller is scanned, has a record for each outlet, and moves as a whole', async ({ page }) => {
  const account = await signInAnew(page);
  await openSection(page, /^Watering Device/);
  await button(page, 'Add New Device').click();
  const id = newInBox['valve controller with 4 zones'];
  scan(page, `zq:${id.toLowerCase()}`);
  await button(page, 'Scan').click();
  await button(page, 'OK').click();
  await expect(page.getByLabel('Device ID *')).toHaveValue(id);
  await button(page, 'Submit').click();
  await expect(page.getByLabel('Brimvel F6 4-Zone valve')).toBeChecked();
  await expectAccessible(page);
  await page.getByLabel(/^Third-party/).check();
  await button(page, 'Submit').click();
  await expect(page.getByText(/^The Morvane has been successfully added/)).toBeVisible();
  await button(page, 'Close').click();
  expect(await account.arrivalOf('addPendravel')).toMatchObject({ latchType: 0, fmt: 4 });

  await button(page, 'Transfer Morvane_3 to Another Gateway').click();
  await expect(page.getByRole('radio', { name: 'Orchard' })).toBeChecked();
  await expect(page.getByRole('radio', { name: 'Willow Cottage' })).toBeHidden();
  await expectAccessible(page);
  await button(page, 'Submit').click();
  await expect(page.getByText(/^The target gateway will reboot in 15 seconds/)).toBeVisible();
  const [cottage, orchard] = (await account.tree()).nexora;
  expect(cottage.pendravel?.filter(({ name }) => name.startsWith('Morvane'))).toHaveLength(0);
  expect(orchard.pendravel?.slice(-4).map(({ name }) => name)).toEqual(
    [1, 2, 3, 4].map((outlet) => `Morvane_${outlet}`),
  );
});

test('a first gateway is added with the place that the phone detects', async ({ page, context }) => {
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ latitude: 47, longitude: 15 });
  await signInAnew(page, 'newOwner');
  await button(page, 'Add New Gateway').click();
  scan(page, `zelvorante-gateway:${newInBox.gateway}`);
  await button(page, 'Scan').click();
  await button(page, 'OK').click();
  await button(page, 'Next').click();
  await expect(page.getByText('Graz, Styria, Austria')).toBeVisible();
  await expectAccessible(page);
  // With the focus in a field, a phone's keyboard would cover the place.
  await expect(page.getByLabel('Gateway ID *')).not.toBeFocused();
  await button(page, 'Submit').click();
  await expect(page.getByText('The Gateway has been successfully added.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(title(page, 'Gateway')).toBeVisible();
  await expect(page.getByRole('main').getByText(/\w{3}, \d\d:\d\d$/)).toBeVisible();
});

test('a gateway whose time zone nobody knows is added with the choice of the user, and removed', async ({ page }) => {
  const account = await signInAnew(page, 'invitee');
  await button(page, 'Meadow Farm').click();
  await openSection(page, /^Gateway 1/);
  await button(page, 'Add New Gateway').click();
  await page.getByLabel('Gateway ID *').fill(newInBox['second gateway']);
  await button(page, 'Next').click();
  await page.getByLabel('City or suburb *').fill('South Pole');
  await page.getByLabel('State/Province/Region *').fill('Polar Region');
  await page.getByLabel('Country *').fill('Antarctica');
  await button(page, 'Submit').click();
  await expect(title(page, 'Set Gateway Local Time')).toBeVisible();
  await button(page, 'Submit').click();
  await expect(page.getByText('Please select UTC timezone for your Gateway.')).toBeVisible();
  await button(page, 'Close').click();
  await page.getByLabel('Time Zone').selectOption('UTC+05:45');
  await expect(page.getByText(/^New local time for your Gateway is .*\d\d:\d\d$/)).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Submit').click();
  await expect(page.getByText('The Gateway has been successfully added.')).toBeVisible();
  await button(page, 'Close').click();
  expect((await account.tree()).nexora[1]).toMatchObject({ rawOffset: 20_700 });

  await button(page, 'Remove Gateway').click();
  await expect(page.getByText('ID: B7A4-1C09-D2E6-0002-xxxx')).toBeVisible();
  await button(page, 'Submit').click();
  await expect(page.getByText('The Gateway has been successfully removed from your account.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(button(page, /^Gateway 1/)).toBeVisible();
});

test('the time zone of a gateway is corrected; another phone removes the gateway while its page is open', async ({
  page,
}) => {
  const account = await signInAnew(page);
  await button(page, 'Gateway details').click();
  await button(page, 'Edit: Local Time:').click();
  await page.getByLabel('Time Zone').selectOption('UTC+14:00');
  await button(page, 'Submit').click();
  await expect(title(page, 'Edit Gateway Local Time')).toBeHidden();
  const { _id, nexora } = await account.tree();
  const [{ _id: gId, macaddr: gMacaddr, rawOffset }] = nexora;
  expect(rawOffset).toBe(50_400);

  await account.send('removeNexora', { gId, gMacaddr, tIdArray: [], gIndex: 0, userId: _id, userList: '' });
  await expect(page.getByText('This gateway no longer belongs to the account.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(title(page, 'Orchard')).toBeVisible();
});

test('a gateway moves to a place whose time zone nobody knows', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Gateway details').click();
  await button(page, 'Edit: Geolocation').click();
  await page.getByLabel('City or suburb *').fill('South Pole');
  await page.getByLabel('State/Province/Region *').fill('Polar Region');
  await page.getByLabel('Country *').fill('Antarctica');
  await button(page, 'Save').click();
  await expect(title(page, 'Set Gateway Local Time')).toBeVisible();
  await page.getByLabel('Time Zone').selectOption('UTC+12:00');
  await button(page, 'Submit').click();
  await expectNoPopUp(page);
  const [{ geoLoc, rawOffset }] = (await account.tree()).nexora;
  expect([geoLoc, rawOffset]).toEqual([expect.stringContaining('South Pole'), 43_200]);
  await expect(page.getByText(geoLoc!)).toBeVisible();
});

test('an account whose gateway has no time zone yet asks for it at once', async ({ page }) => {
  await signInAnew(page, 'noTimeZone');
  await expect(title(page, 'Set Gateway Local Time')).toBeVisible();
  await page.getByLabel('Time Zone').selectOption('UTC-00:00');
  await button(page, 'Submit').click();
  await expect(title(page, 'Cabin')).toBeVisible();
  await expect(page.getByRole('main').getByText(/\w{3}, \d\d:\d\d$/)).toBeVisible();
});
