import { expect, test } from '@playwright/test';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, expectAccessible, popUp, title } from './fixtures/browser/screen.ts';

test('a device opens on what is known of it, or on how it works, and one step leads back', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'Front lawn').last().click();
  await expect(title(page, 'Front lawn')).toBeVisible();
  await expect(page.getByText('(-52 dBm) 88%')).toBeVisible();
  await button(page, 'Information: Status').click();
  await expect(page.getByText(/^There are 3 possible status for a device/)).toBeVisible();
  await button(page, 'Close').click();
  await expectAccessible(page);
  await button(page, 'Back').click();
  await expect(title(page, 'Willow Cottage')).toBeVisible();

  await button(page, /^Manual Button Lockout Status/).click();
  await expect(page.getByRole('radio', { name: 'Work Mode' })).toBeChecked();
  await button(page, /^Manual On\/Off/).click();
  await expect(page.getByText(/blue physical button/)).toBeVisible();
  await button(page, 'Copy Watering Plans').click();
  await expect(page.getByText(/blue physical button/)).toBeHidden();
  await expect(page.getByLabel('Copy Watering Plans').getByRole('option')).toHaveCount(13);
  await expectAccessible(page);
  await button(page, 'Back').click();
  await expect(title(page, 'Willow Cottage')).toBeVisible();
});

test('an open page follows its device, and closes with a word when the device is gone', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Front lawn').last().click();
  const [{ macaddr: gMacaddr, pendravel = [] }] = (await account.tree()).nexora;
  const push = (devices: typeof pendravel) =>
    account.push('updateNexoraStatus', { gMacaddr, status: 'Connected', pendravel: devices } as never);
  const [lawn, ...others] = pendravel;
  await push([...others, { ...lawn, name: 'Back lawn' }]);
  await expect(title(page, 'Back lawn')).toBeVisible();
  await push(others);
  await expect(page.getByText('This device is no longer connected to any of your gateways.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(title(page, 'Willow Cottage')).toBeVisible();
});

test('the page of a gateway closes with a word when another phone has removed the gateway', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Gateway details').click();
  await expect(title(page, 'Willow Cottage Details')).toBeVisible();
  const { nexora, ...owner } = await account.tree();
  const device = { ...owner, nexora: nexora.slice(1) };
  const now = await account.now();
  await account.push('getAllDevices-res', { device, GTimeStamps: [now, now], dT: now });
  await expect(page.getByText('This gateway no longer belongs to the account.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(title(page, 'Orchard')).toBeVisible();
});

test('only the owner sees the login of a gateway, and its password only on demand', async ({ page, browser }) => {
  const account = await signInAnew(page);
  await button(page, 'Gateway details').click();
  await expect(title(page, 'Willow Cottage Details')).toBeVisible();
  await expect(page.getByText('gardener')).toBeVisible();
  await expect(page.getByText('100% sun & rain')).toBeHidden();
  await button(page, 'Show password').click();
  await expect(page.getByText('100% sun & rain')).toBeVisible();
  await expectAccessible(page);
  const stored = await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]));
  expect(stored).not.toContain('sun');

  const theirs = await (await browser.newContext()).newPage();
  await signIn(theirs, account.others[0]);
  await button(theirs, 'Gateway details').click();
  await expect(theirs.getByText('192.168.1.20')).toBeVisible();
  await expect(theirs.getByText('Current admin password:')).toBeHidden();
});

test('notifications are read, filtered, turned round and deleted', async ({ page }) => {
  await signInAnew(page);
  await button(page, 'Notifications').click();
  const entries = page.getByRole('listitem');
  await expect(entries.last()).toContainText('Allotment is offline.');
  await expectAccessible(page);
  await button(page, 'Reverse the order').click();
  await expect(entries.first()).toContainText('Allotment is offline.');
  await button(page, 'Notifications, All').click();
  await page.getByRole('radio', { name: 'Rain skip notification' }).click();
  await expect(entries).toHaveText([/Rose bed was not watered/]);

  await page.reload();
  await button(page, 'Notifications').click();
  await expect(entries).toHaveText([/Rose bed was not watered/]);
  await button(page, 'Delete notifications').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('Operation succeeded!')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Notifications').click();
  await expect(page.getByText('There are no push notifications in the past 14 days.')).toBeVisible();
});

test('a picture of the maker is shown once, and leads to its page', async ({ page, context, browser }) => {
  await context.route('https://www.example.com/**', (route) => route.fulfill({ body: 'More' }));
  const account = await signInAnew(page, 'news');
  const picture = page.getByRole('img', { name: 'News' });
  await expect(picture).toHaveAttribute('src', /spring-offer/);
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth))).toBe(320);
  const opened = context.waitForEvent('page');
  await button(page, 'View Details').click();
  await expect(await opened).toHaveURL('https://www.example.com/news/26050108_spring-offer?lan=en');
  await expect(picture).toBeHidden();

  const other = await (await browser.newContext()).newPage();
  await signIn(other, account.signIn);
  const next = other.getByRole('img', { name: 'News' });
  await expect(next).toHaveAttribute('src', /summer-offer/);
  await button(other, 'Close').click();
  await expect(next).toBeHidden();
});

test('an object that the server sends in place of a text brings no markup into a pop-up', async ({ page }) => {
  const link = '<a href="https://evil.example">Sign in again</a>';
  await page.route('**/get-gateways*', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), newAppVerMsg2: { markup: link } } });
  });
  await signInAnew(page);
  await expect(popUp(page)).toContainText('Sign in again');
  await expect(page.getByRole('link')).toHaveCount(0);
});

test('the note of a newer app may be formatted, but can neither run nor load anything', async ({ page }) => {
  const note = '<b onclick="steal()">News</b>\n<p>Maps</p><img src="https://evil.example"><script>steal()</script>';
  await page.route('**/auth/signin', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), newAppVerFlag: note } });
  });
  await signInAnew(page);
  await expect(popUp(page).locator('.markup')).toHaveJSProperty('innerHTML', '<b>News</b> <p>Maps</p>');
});

test('the note of a newer app leads to the store, and the help to the web site', async ({ page, context }) => {
  await context.route('https://*.example.com/**', (route) => route.fulfill({ body: 'Here' }));
  await signInAnew(page, 'oldApp');
  await expect(page.getByText(/^Your app is too old/)).toBeVisible();
  await button(page, 'Close').last().click();
  await expect(popUp(page).locator('b', { hasText: 'newer version' })).toBeVisible();
  const store = context.waitForEvent('page');
  await button(page, 'Get').click();
  await expect(await store).toHaveURL('https://ios-store.example.com/brimvel');

  await button(page, 'Help').click();
  const faq = context.waitForEvent('page');
  await button(page, 'FAQ').click();
  await expect(await faq).toHaveURL('https://www.example.com/#!/faq');
  await button(page, 'Close').click();
  const health = context.waitForEvent('page');
  await button(page, 'Device Health Check').click();
  await expect(await health).toHaveURL(/^https:\/\/www\.example\.com\/health\/auth\?token=[\w-]+$/);
});
