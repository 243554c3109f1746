import AxeBuilder from '@axe-core/playwright';
import { expect, test, type Locator, type Page } from '@playwright/test';
import { newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn, storedOn } from './fixtures/browser/phone.ts';
import { button, endAnimations, expectNoPopUp } from './fixtures/browser/screen.ts';

const username = (page: Page) => page.getByLabel('Username or Email');

async function openProfile(page: Page): Promise<void> {
  await button(page, 'Settings').click();
  await button(page, 'My Profile').click();
}

test('a sign-out waits for the user once, and then the phone signs in by itself again', async ({ page }) => {
  const account = await signInAnew(page, 'newOwner');
  await button(page, 'Sign out').click();
  await expect(page.getByText('Do you want to log out?')).toBeVisible();
  await button(page, 'Yes').click();
  await expect(username(page)).toHaveValue(account.signIn.name);
  await page.reload();
  await expect(page).toHaveURL(/get-gateways/);
  expect((await account.received()).commands.map(({ command }) => command)).not.toContain('deletePlayerId');
});

test('the user can keep a slow phone from signing in by itself, and a browser that fills in the form cannot', async ({
  page,
}) => {
  await signInAnew(page, 'newOwner');
  await expect(page).toHaveURL(/get-gateways/);
  await expect.poll(() => storedOn(page)).toContain('brimvelVault');
  await page.context().addInitScript(() => {
    const decrypt = crypto.subtle.decrypt.bind(crypto.subtle);
    const mayRead = new Promise((resolve) => addEventListener('readOn', resolve));
    crypto.subtle.decrypt = (...data) => mayRead.then(() => decrypt(...data));
  });
  const startAnew = async (happen: (field: Locator) => Promise<void>) => {
    const start = await page.context().newPage();
    await start.goto('/');
    await happen(username(start));
    await start.evaluate(() => dispatchEvent(new Event('readOn')));
    return start;
  };

  const touched = await startAnew((field) => field.press('Shift'));
  await expect(username(touched)).toHaveValue(/./);
  await expect(touched).toHaveURL(/#\/$/);
  const filledIn = await startAnew((field) => field.dispatchEvent('keydown'));
  await expect(filledIn).toHaveURL(/get-gateways/);
});

test('a sign-out can forget the password and end the notifications; a refused one changes nothing', async ({
  page,
}) => {
  const account = await signInAnew(page, 'newOwner');
  await button(page, 'Sign out').click();
  await page.getByLabel('Automatically sign me in').uncheck();
  await button(page, 'No').click();
  await expectNoPopUp(page);
  await button(page, 'Sign out').click();
  await expect(page.getByLabel('Automatically sign me in')).not.toBeChecked();
  await page.getByLabel(/^Stop receiving push notifications/).check();

  await page.route('**/auth/signout', (route) => route.fulfill({ status: 500, json: { message: 'Not now.' } }), {
    times: 1,
  });
  await button(page, 'Yes').click();
  await expect(page.getByText('Not now.')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Sign out').click();
  await button(page, 'Yes').click();
  await expect(button(page, 'Sign In')).toBeVisible();
  const { commands } = await account.received();
  expect(commands.find(({ command }) => command === 'deletePlayerId')?.payload).toMatchObject({
    username: account.signIn.name,
    inviteeLogin: 'false',
  });

  await page.reload();
  await expect(username(page)).toBeVisible();
  await page.waitForTimeout(300);
  await expect(page).toHaveURL(/#\/$/);
});

test('who looks after several gardens may go to another one instead', async ({ page }) => {
  await signInAnew(page, 'invitee');
  await button(page, 'Meadow Farm').click();
  await expect(page.getByRole('heading', { name: 'Meadow Farm', exact: true })).toBeVisible();
  await button(page, 'Switch Inviter, Logout').click();
  await button(page, 'Switch Inviter').click();
  await button(page, 'Harbour House').click();
  await expect(page.getByRole('heading', { name: 'Harbour House', exact: true })).toBeVisible();
  await button(page, 'Switch Inviter, Logout').click();
  await button(page, 'Logout').click();
  await button(page, 'No').click();
  await button(page, 'Logout').click();
  await button(page, 'Yes').click();
  await expect(button(page, 'Sign In')).toBeVisible();
});

test('an owner changes name and password, and signs in with them from then on', async ({ page, browser }) => {
  const account = await newAccount('garden');
  const taken = (await newAccount('newOwner')).signIn.name.replaceAll('-', '_');
  const name = `anna_${crypto.randomUUID().slice(0, 8)}`;
  await signIn(page, account.signIn);
  await openProfile(page);

  await button(page, 'Change Username').click();
  await page.getByLabel('New username').fill('a!');
  await page.getByLabel('New username').press('Enter');
  await expect(page.getByText(/5 CHARACTERS! .*INVALID CHARACTERS!$/)).toBeVisible();
  await account.refuse('changeUsername', 'exist');
  await page.getByLabel('New username').fill(taken);
  await button(page, 'Save').click();
  await expect(page.getByText(/^The username you entered is already taken/)).toBeVisible();
  await button(page, 'Close').click();
  await expect(page.getByText(account.signIn.name, { exact: true })).toBeVisible();
  await expectNoPopUp(page);
  await button(page, 'Change Username').click();
  await expect(page.getByLabel('New username')).toHaveValue(taken);
  await page.getByLabel('New username').fill(name);
  await button(page, 'Save').click();
  await expect(page.getByText(name, { exact: true })).toBeVisible();

  const fillIn = async (current: string, next: string) => {
    await button(page, 'Change Password').click();
    await page.getByLabel('Current Password *').fill(current);
    await page.getByLabel('New Password *', { exact: true }).fill(next);
    await page.getByLabel('Confirm New Password *').fill(next);
    await button(page, 'Save').click();
  };
  await fillIn('wrong', 'rain or shine ');
  await expect(page.getByText('Current password is incorrect')).toBeVisible();
  await button(page, 'Close').click();
  await expectNoPopUp(page);
  const withOldPassword = await storedOn(page);
  await fillIn('watering', 'rain or shine ');
  await expect(page.getByText('Password changed successfully')).toBeVisible();
  await expect.poll(() => storedOn(page)).not.toBe(withOldPassword);

  const nextStart = await page.context().newPage();
  await nextStart.goto('/');
  await expect(nextStart).toHaveURL(/get-gateways/);
  const otherPhone = await (await browser.newContext()).newPage();
  await signIn(otherPhone, { name, password: 'rain or shine', invitee: false });
  await expect(otherPhone).toHaveURL(/get-gateways/);
});

test('an invitee becomes a contractor, with the business as typed', async ({ page }) => {
  const account = await signInAnew(page, 'invitee');
  await button(page, 'Meadow Farm').click();
  await openProfile(page);
  await button(page, 'Convert to Contractor Account').click();
  await button(page, 'Save').click();
  await expect(page.getByLabel('Your name *')).toBeFocused();
  await page.getByLabel('Your name *').fill('Robin');
  await page.getByLabel('Your business name *').fill('Robin & Sons');
  await page.getByLabel('Contact name *').fill('Robin');
  await page.getByLabel(/^Country code/).fill('61');
  await page.getByLabel('Contact phone number *').fill('(03) 5550 0000');
  await page.getByLabel('Contact email *').fill('robin@example.com');
  await page.getByLabel('Country', { exact: true }).selectOption('AU');
  await endAnimations(page);
  const { violations } = await new AxeBuilder({ page }).include('.bv-layer').analyze();
  expect(violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')).toEqual([]);
  await button(page, 'Save').click();
  await expect(page.getByText(/^You are now on the Brimvel Contractor Account/)).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Back').click();
  await button(page, 'Switch Inviter, Logout').click();
  await button(page, 'Logout').click();
  const startedAnew = page.waitForEvent('load');
  await button(page, 'Yes').click();
  await startedAnew;

  await expect(username(page)).toHaveValue(account.signIn.name);
  await page.getByLabel('Password', { exact: true }).fill(account.signIn.password);
  await button(page, 'Sign In').click();
  await expect(page.getByRole('heading', { name: 'Client List' })).toBeVisible();
  await button(page, 'Meadow Farm').click();
  await openProfile(page);
  await expect(page.getByText('Robin & Sons')).toBeVisible();
  await expect(page.getByText('+61 (03) 5550 0000')).toBeVisible();
});
