import { expect, test } from '@playwright/test';
import { enterAtHome, knownAtHome } from './fixtures/browser/home-network.ts';
import { expectBriefly } from './fixtures/browser/phone.ts';
import { button, cardNamed } from './fixtures/browser/screen.ts';

test('the app itself looks for no gateway on the home network', async ({ page }) => {
  const addresses: string[] = [];
  page.on('request', (request) => addresses.push(request.url()));
  page.on('websocket', (socket) => addresses.push(socket.url()));
  await knownAtHome(page);
  const bridges = () => addresses.filter((address) => address.includes('/home-network'));
  expect(bridges()).toEqual([]);

  await enterAtHome(page);
  expect(bridges()).not.toEqual([]);
});

test('a phone that has never been signed in gets no further than the entry', async ({ page }) => {
  await page.goto('/local.html#/local-get-gateways/0');
  await button(page, 'Information').click();
  await expect(page.getByText('SAME local area network')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Cloudless Access').click();
  await expect(page.getByText('you need to sign in to the Brimvel cloud service')).toBeVisible();
});

test('signed out, a gateway is read, and another takes its place', async ({ page }) => {
  const account = await knownAtHome(page);
  await page.evaluate(() => sessionStorage.clear());
  await enterAtHome(page);
  await expect(page.getByRole('heading', { name: 'Willow Cottage', exact: true })).toBeVisible();
  await expect(cardNamed(page, 'Vegetable patch')).toContainText('7-day mode activated');
  await expect(cardNamed(page, 'Greenhouse')).toContainText('Not connected');
  await expect(button(page, 'Sign out')).toBeHidden();
  await expect(button(page, 'Flow meter not connected')).toHaveCount(0);

  await button(page, 'Select Gateway').click();
  const [, , allotment] = (await account.tree()).nexora;
  await page.getByText(allotment.macaddr).click();
  await expect(cardNamed(page, 'Potatoes')).toContainText('No watering plan activated');
  await expect(page).toHaveURL(/local\.html#\/local-get-gateways\/2$/);
  // The app itself still opens the gateway that it showed last.
  expect(await page.evaluate(() => localStorage.getItem('nexoraIndex'))).toBe('0');

  await button(page, 'Gateway details').click();
  await expect(page.getByText('Not connected to server')).toBeVisible();
  await expect(button(page, 'Edit: Name')).toBeDisabled();
  await button(page, 'Reset Gateway').click();
  await expect(page.getByText('needs to be online')).toBeVisible();
  expect((await account.received()).connections).toBe(0);
});

test('signed in, the server adds what it knows, and goes on reporting', async ({ page }) => {
  const account = await knownAtHome(page, 'garden', 1);
  await enterAtHome(page);
  await expect(button(page, 'Select Gateway')).toBeHidden();
  await expect(cardNamed(page, 'Front lawn')).toContainText('Watering in progress');

  await cardNamed(page, 'Vegetable patch').getByRole('button', { name: 'Work Mode' }).click();
  await expect(page.getByRole('heading', { name: 'Summer beds' })).toBeVisible();
  await expect(button(page, 'Activate')).toBeDisabled();
  await button(page, 'Back').click();

  await expect.poll(async () => (await account.received()).connections).toBe(1);
  await account.setOnline((await account.tree()).nexora[0].macaddr, false);
  await expect(cardNamed(page, 'Front lawn')).toContainText('Not available');

  await expectBriefly(page.getByText('logged in from another device'), account.signInElsewhere);
  await expect(button(page, 'Cloudless Access')).toBeVisible();
  expect(await page.evaluate(() => sessionStorage.getItem('token'))).toBeNull();
});

test('while the server is out of reach a gateway is read all the same, and the list follows later', async ({
  page,
}) => {
  await knownAtHome(page, 'garden', 1);
  let serverIsBack = () => {};
  const outage = new Promise<void>((resolve) => (serverIsBack = resolve));
  await page.route('**/get-gateways?*', (route) => route.abort());
  await page.routeWebSocket('**/socket.io/**', (socket) => outage.then(() => socket.connectToServer()));
  await enterAtHome(page);
  await expect(cardNamed(page, 'Vegetable patch')).toContainText('7-day mode activated');
  await expect(cardNamed(page, 'Front lawn')).not.toContainText('Watering in progress');

  serverIsBack();
  await expect(cardNamed(page, 'Front lawn')).toContainText('Watering in progress');
  await expect(cardNamed(page, 'Vegetable patch')).toContainText('Summer beds');
});
