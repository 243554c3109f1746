import { expect, test, type Page } from '@playwright/test';
import { accountOf, MONDAY, newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { pressBack, usedPhone } from './fixtures/browser/phone.ts';
import { button, expectAccessible, expectNoPopUp, title } from './fixtures/browser/screen.ts';

test.use({
  storageState: usedPhone(),
  permissions: ['geolocation'],
  geolocation: { latitude: 51, longitude: 0 },
});

test.beforeEach(({ page }) => page.clock.install({ time: MONDAY }));

const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
const newAddress = () => `kim.${crypto.randomUUID().slice(0, 8)}@example.com`;

/** A contractor with clients, at the list of them. */
async function openClientList(page: Page) {
  const account = await signInAnew(page, 'contractor');
  await expect(page.getByRole('heading', { name: 'Client List' })).toBeVisible();
  const nameOf = (start: string) => account.others.find(({ name }) => name.startsWith(start))!.name;
  return { ...account, nameOf };
}

test('a contractor registers, and makes an account for the first client', async ({ page, request }) => {
  const email = newAddress();
  await page.goto('/#/contractor');
  await button(page, 'Register New Contractor Account').click();
  await expect(title(page, 'Register New Contractor Account')).toBeFocused();
  await page.getByLabel('Your name *').fill('Kim');
  await button(page, 'Next').click();
  await expect(page.getByText('THIS FIELD IS REQUIRED!')).toHaveCount(1);
  await page.getByLabel('Email *', { exact: true }).fill(email);
  await page.getByLabel('Confirm email *').fill(email.toUpperCase());
  await page.getByLabel('Password *', { exact: true }).fill('watering');
  await page.getByLabel('Confirm password *').fill('watering');
  await page.getByLabel('Confirm password *').press('Enter');

  await page.getByLabel('Your business name *').fill('Green Thumb');
  await page.getByLabel('Contact name *').fill('Kim Taylor');
  await page.getByLabel('Country code *').fill('+44');
  await page.getByLabel('Contact phone number *').fill('(020) 7946-0000');
  await page.getByLabel('Contact email *').fill(email);
  await page.getByLabel('Country', { exact: true }).selectOption('United Kingdom');
  await button(page, 'Submit').click();
  await expect(page.getByText('INVALID COUNTRY CODE!')).toBeVisible();
  await page.getByLabel('Country code *').fill('44');
  await button(page, 'Back').last().click();
  await expect(page.getByLabel('Your name *')).toHaveValue('Kim');
  await button(page, 'Next').click();
  await pressBack(page);
  await expect(page.getByLabel('Your name *')).toHaveValue('Kim');
  await button(page, 'Next').click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Your account has been successfully created!')).toBeVisible();

  const client = newAddress();
  await button(page, 'Add New Client').click();
  await page.getByLabel('Client name *').fill('Birch Lane');
  await page.getByLabel('Email *', { exact: true }).last().fill(client);
  await page.getByLabel('Confirm email *').fill(client);
  const digits = crypto.randomUUID().replaceAll('-', '').slice(0, 20).toUpperCase();
  await page.getByLabel('Gateway ID *').fill(digits.match(/.{4}/g)!.join('-'));
  await button(page, 'Next').click();
  await expect(page.getByText('Guildford, England, United Kingdom')).toBeVisible();
  await button(page, 'Submit').click();
  await expect(page).toHaveURL(/#\/get-gateways\/0$/);

  const password = '135790';
  expect((await request.post('/auth/signin', { data: { username: client, password } })).ok()).toBe(true);
  await page.goto('/#/list-inviters');
  await expect(button(row(page, 'Birch Lane'), 'Unfollow')).toBeVisible();
});

test('a contractor invites a user who then accepts', async ({ page }) => {
  const contractor = await openClientList(page);
  const owner = accountOf(contractor.nameOf('orchard'));
  await button(page, 'Add New Client').click();
  await button(page, 'Add an Existing Brimvel User').click();
  await page.getByLabel("User's name *").fill('Orchard');
  await page.getByLabel('Your name *').fill('Kim');
  await page.getByLabel('Email *', { exact: true }).last().fill('nobody@example.com');
  await button(page, 'Submit').click();
  await expect(page.getByText('No such account was found.')).toBeVisible();
  await button(page, 'Close').click();
  await page
    .getByLabel('Email *', { exact: true })
    .last()
    .fill((await owner.tree()).email);
  await button(page, 'Submit').click();
  await expect(page.getByText(/^An invitation email has been sent/)).toBeVisible();
  await button(page, 'Close').click();

  const invited = row(page, 'Orchard');
  await expect(invited.getByText('Invited')).toBeVisible();
  await owner.answerInvitation(contractor.signIn.name, 'Accepted');
  await button(invited, 'Invite Again').click();
  await expect(page.getByText('Your invitation has already been accepted by the user.')).toBeVisible();
  await button(page, 'Close').click();
  await invited.click({ position: { x: 5, y: 5 } });
  await expect(page).toHaveURL(/#\/get-gateways\/0$/);
  await expect(page.getByRole('heading', { name: 'Orchard House', exact: true })).toBeVisible();

  // Back in the browser, to another client.
  await page.goto('/#/list-inviters');
  await button(page, 'Birch Lane').click();
  await expect(page.getByRole('heading', { name: 'Birch Lane', exact: true })).toBeVisible();
});

test('a contractor unfollows and follows a client, and gives up a rejected invitation', async ({ page }) => {
  const contractor = await openClientList(page);
  const client = row(page, 'Birch Lane');
  await button(client, 'Unfollow').click();
  await button(page, 'Yes').click();
  await button(client, 'Follow').click();
  await button(page, 'Yes').click();
  await expect(button(client, 'Unfollow')).toBeVisible();

  const invited = row(page, 'Abbey Road');
  await button(invited, 'Invite Again').click();
  await expect(page.getByText(/^An invitation email has been sent/)).toBeVisible();
  await button(page, 'Close').click();
  await accountOf(contractor.nameOf('abbey')).answerInvitation(contractor.signIn.name, 'Rejected');
  await button(invited, 'Refresh').click();
  await expect(invited.getByText('Rejected')).toBeVisible();
  await expect(button(invited, 'Invite Again')).toBeDisabled();
  await button(invited, 'Delete').click();
  await button(page, 'Yes').click();
  await expect(invited).toBeHidden();
});

test('no step back leads from the list to a sign-in, also after a switch of clients', async ({ page }) => {
  const { signIn: who } = await newAccount('contractor');
  await page.goto('/');
  await button(page, 'Contractor Portal').click();
  await page.getByLabel('Email address').fill(who.name);
  await page.getByLabel('Password', { exact: true }).last().fill(who.password);
  await button(page, 'Sign In').last().click();

  async function expectRoot(): Promise<void> {
    await button(page, 'Add New Client').click();
    await expect(page.getByLabel('Client name *')).toBeVisible();
    // A page is there some moments before anybody sees it.
    await expect(page.locator('.ion-page-invisible')).toHaveCount(0);
    await pressBack(page);
    await expect(page.getByLabel('Client name *')).toBeHidden();
    await pressBack(page);
    await page.goBack();
    await expect(page).toHaveURL(/list-inviters$/);
    await button(page, 'Birch Lane').click();
    await expect(page.getByRole('heading', { name: 'Birch Lane', exact: true })).toBeVisible();
  }
  await expectRoot();
  await button(page, 'Switch Client, Logout').click();
  await button(page, 'Switch Client').click();
  await expectRoot();
});

test.describe('signing out from the list', () => {
  test('ends in a refusal that is told, or at the home screen', async ({ page }) => {
    const { signIn: kept } = await openClientList(page);
    const refusal = { status: 500, json: { message: 'Try later.' } };
    await page.route('**/auth/signout', (route) => route.fulfill(refusal), { times: 1 });
    await button(page, 'Sign out').click();
    await button(page, 'Yes').click();
    await expect(page.getByText('Try later.')).toBeVisible();
    await button(page, 'Close').click();

    await button(page, 'Sign out').click();
    await button(page, 'Yes').click();
    await expect(page.getByLabel('Username or Email')).toHaveValue(kept.name);
    await page.reload();
    await expect(page.getByRole('heading', { name: 'Client List' })).toBeVisible();
  });

  test('forgets the password if the user wants it', async ({ page }) => {
    await openClientList(page);
    await button(page, 'Sign out').click();
    await page.getByLabel('Automatically sign me in').uncheck();
    await button(page, 'No').click();
    await expectNoPopUp(page);
    await button(page, 'Sign out').click();
    await expect(page.getByLabel('Automatically sign me in')).not.toBeChecked();
    await button(page, 'Yes').click();
    await expect(button(page, 'Sign In')).toBeVisible();
    await page.goto('/#/list-inviters');
    await page.reload();
    await button(page, 'Sign In').click();
    await expect(page.getByText('Please enter password')).toBeVisible();
  });
});

test('the screens of contractors are open to everybody', async ({ page }) => {
  await openClientList(page);
  for (const screen of [
    'list-inviters',
    'contractor-add-client',
    'contractor-add-existing-client',
    'contractor-signup',
  ]) {
    await page.goto(`/#/${screen}`);
    await page.reload();
    await page.getByRole('heading').first().waitFor();
    await expectAccessible(page);
  }
});
