import { expect, test, type Page } from '@playwright/test';
import { MONDAY, newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { pressBack, signInByHand, storedOn, usedPhone } from './fixtures/browser/phone.ts';
import { button, expectAccessible } from './fixtures/browser/screen.ts';

const password = (page: Page) => page.getByLabel('Password', { exact: true });

/** A gateway that nobody has registered yet. */
function newGatewayId(): string {
  const digits = crypto.randomUUID().replaceAll('-', '').slice(0, 20).toUpperCase();
  return digits.match(/.{4}/g)!.join('-');
}

test.beforeEach(({ page }) => page.clock.install({ time: MONDAY }));

test.describe('at the very first start', () => {
  test.use({ storageState: { cookies: [], origins: [] } });

  test('one chooses a language, and reads once which gateways the app works with', async ({ page }) => {
    await page.goto('/');
    await button(page, 'OK').click();
    await expect(page.getByText('Please select your language')).toBeVisible();
    await expectAccessible(page);
    await pressBack(page);
    await expect(page.getByText('Please select your language')).toBeHidden();
    await pressBack(page);
    await page.getByLabel('Deutsch').check();
    await button(page, 'OK').click();
    await expect(page.getByText(/NX-71, NX-72\)\.$/)).toBeVisible();
    await expect.poll(() => storedOn(page)).toContain('locationRestrict');

    await page.reload();
    await expect(button(page, 'Anmelden')).toBeVisible();
    await expect(page.getByText(/NX-71/)).toBeHidden();
  });
});

test('an owner signs in with Enter, and by itself at the next start', async ({ page, context }) => {
  const account = await newAccount('newOwner');
  await page.goto('/');
  await page.getByLabel('Username or Email').fill(` ${account.signIn.name} `);
  await password(page).press('Enter');
  await expect(page.getByText('Please enter password')).toBeVisible();
  await password(page).fill(account.signIn.password);
  await password(page).press('Enter');
  await expect(page).toHaveURL(/#\/get-gateways\/0$/);

  const nextStart = await context.newPage();
  await nextStart.goto('/');
  await expect(nextStart).toHaveURL(/#\/get-gateways\/0$/);
});

test('who is quicker than the phone, which still looks for the password, is left alone', async ({ page, context }) => {
  const account = await signInAnew(page, 'newOwner');
  await expect(page).toHaveURL(/get-gateways/);
  const nextStart = await context.newPage();
  await nextStart.addInitScript(() => {
    const decrypt = crypto.subtle.decrypt.bind(crypto.subtle);
    const found = new Promise((resolve) => addEventListener('found', resolve));
    crypto.subtle.decrypt = (...given) => found.then(() => decrypt(...given));
  });
  await nextStart.goto('/');
  await button(nextStart, 'Register New Account').click();
  await nextStart.getByLabel('Username *').fill('somebody');
  await nextStart.evaluate(() => dispatchEvent(new Event('found')));
  await expect(nextStart.getByLabel('Username or Email')).toHaveValue(account.signIn.name);
  await pressBack(nextStart);
  await button(nextStart, 'Sign In').click();
  await expect(nextStart).toHaveURL(/get-gateways/);
});

test.describe('in German', () => {
  test.use({ storageState: usedPhone('de') });

  test('a refused sign-in says why, and keeps what was typed', async ({ page }) => {
    const account = await newAccount('newOwner');
    await page.goto('/');
    await page.getByLabel('Benutzername oder E-Mail').fill(account.signIn.name);
    await page.getByLabel('Passwort', { exact: true }).fill('wrong');
    await button(page, 'Anmelden').click();
    await expect(page.getByText('Falsches Passwort')).toBeVisible();
    await button(page, 'Schließen').click();
    const field = page.getByLabel('Passwort', { exact: true });
    await expect(field).toHaveValue('wrong');

    // Typing replaces a wrong password: as it is hidden, nobody sees where to correct it.
    await field.tap();
    await page.keyboard.type(account.signIn.password.slice(0, 3));
    // When the user comes back from another app, say from where the password stands, the field gets the focus like
    // this. What is typed next belongs to the same password.
    await field.dispatchEvent('focus');
    await page.keyboard.type(account.signIn.password.slice(3));
    await expect(field).toHaveValue(account.signIn.password);
    await button(page, 'Anmelden').focus();
    await field.focus();
    await page.keyboard.type(account.signIn.password);
    await expect(field).toHaveValue(account.signIn.password);
  });
});

test('without a network a sign-in says so, also when it is the first', async ({ page, context }) => {
  await page.goto('/');
  await page.getByLabel('Username or Email').fill('ann');
  await password(page).fill('secret');
  await page.waitForLoadState('networkidle');
  await context.setOffline(true);
  await button(page, 'Sign In').click();
  await expect(page.getByText('App Offline')).toBeVisible();
});

test('invitees and contractors come to their lists', async ({ page }) => {
  await signInAnew(page, 'invitee');
  await expect(page).toHaveURL(/#\/list-inviters$/);

  const contractor = await newAccount('contractor');
  await page.evaluate(() => localStorage.setItem('exitBrimvelAppFlagE', 'true'));
  await page.goto('/');
  await button(page, 'Contractor Portal').click();
  await page.getByLabel('Email address').fill(contractor.signIn.name);
  await password(page).last().fill(contractor.signIn.password);
  await button(page, 'Sign In').last().click();
  await expect(page).toHaveURL(/#\/list-inviters$/);
});

test('after a sign-out the kept password waits for a tap, and nobody can look at it', async ({ page, context }) => {
  const account = await signInAnew(page, 'newOwner');
  await expect(page).toHaveURL(/get-gateways/);
  await page.evaluate(() => localStorage.setItem('exitBrimvelAppFlagE', 'true'));

  const home = await context.newPage();
  await home.goto('/');
  await expect(home.getByLabel('Username or Email')).toHaveValue(account.signIn.name);
  await expect(password(home)).toHaveValue('');
  await expect(button(home, 'Show password')).toBeDisabled();
  await home.getByLabel('Username or Email').fill('somebody');
  await button(home, 'Sign In').click();
  await expect(home.getByText('Please enter password')).toBeVisible();
  await home.getByLabel('Username or Email').fill(account.signIn.name);
  await button(home, 'Sign In').click();
  await expect(home).toHaveURL(/get-gateways/);
});

test('a device list that can not be loaded is told, and not asked for again and again', async ({ page }) => {
  let requests = 0;
  await page.route('**/get-gateways?*', (route) => {
    requests += 1;
    return route.abort();
  });
  await signInByHand(page, (await newAccount('newOwner')).signIn);
  await expect(page.getByText(/^Unable to connect to the server/)).toBeVisible();
  await button(page, 'Close').click();
  await page.waitForTimeout(500);
  expect(requests).toBe(1);
  await expect(button(page, 'Sign In')).toBeVisible();
});

test.describe('registering', () => {
  async function fillIn(page: Page, username: string): Promise<void> {
    await page.goto('/');
    await button(page, 'Register New Account').click();
    await page.getByLabel('Username *').fill(username);
    await page.keyboard.press('Enter');
    await expect(page.getByLabel('Email *', { exact: true })).toBeFocused();
    await expect(page.getByText('THIS FIELD IS REQUIRED!')).toHaveCount(0);
    await page.getByLabel('Email *', { exact: true }).fill(`${username}@Example.com`);
    await page.getByLabel('Confirm email *').fill(`${username}@example.com `);
    await page.getByLabel('Password *', { exact: true }).fill(' watering');
    await page.getByLabel('Confirm password *').fill('watering');
  }

  const newName = () => `new_${crypto.randomUUID().slice(0, 8)}`;

  test('with a scanned code and the detected place', async ({ page, context }) => {
    await context.grantPermissions(['geolocation']);
    await context.setGeolocation({ latitude: 47, longitude: 15 });
    await fillIn(page, newName());
    await button(page, 'Next').click();
    await expect(page.getByText('THIS FIELD IS REQUIRED!')).toBeVisible();
    await expect(page.getByLabel('Gateway ID *')).toBeFocused();

    page.once('dialog', (dialog) => void dialog.accept(`zelvorante-gateway:${newGatewayId().toLowerCase()}`));
    await button(page, 'Scan').click();
    await button(page, 'OK').click();
    await expect(page.getByLabel('Gateway ID *')).toHaveValue(/^[0-9A-F-]{24}$/);
    await button(page, 'Next').click();
    await expect(page.getByText('Graz, Styria, Austria')).toBeInViewport();
    await button(page, 'Terms of Service').click();
    await expect(page.getByText('Responsible Use')).toBeVisible();
    await expectAccessible(page);
    await pressBack(page);
    await expect(page.getByText('Responsible Use')).toBeHidden();
    await button(page, 'Submit').click();
    await expect(page.getByText('Your account information has been sent to your email address.')).toBeVisible();
    await expect(page).toHaveURL(/#\/get-gateways\/0$/);
  });

  test('with a typed ID and place; a refusal keeps everything', async ({ page }) => {
    const taken = (await newAccount('newOwner')).signIn.name.replaceAll('-', '_');
    const id = newGatewayId();
    await fillIn(page, taken);
    await page.getByLabel('Gateway ID *').pressSequentially(id.replaceAll('-', '').toLowerCase());
    await expect(page.getByLabel('Gateway ID *')).toHaveValue(id);
    await page.getByLabel('Gateway ID *').press('Enter');
    await page.getByLabel('City or suburb *').fill('Atlantis');
    await page.getByLabel('State/Province/Region *').fill('Victoria');
    await button(page, 'Submit').click();
    await expect(page.getByLabel('Country *')).toBeFocused();
    await page.getByLabel('Country *').fill('Australia');
    await button(page, 'Submit').click();
    await expect(page.getByText(/^We cannot locate your Gateway/)).toBeVisible();
    await page.getByLabel('City or suburb *').fill('Geelong');

    await page.route('**/auth/signup', (route) => route.fulfill({ json: { message: 'Try later.' } }), { times: 1 });
    await button(page, 'Submit').click();
    await expect(page.getByText('Try later.')).toBeVisible();
    await button(page, 'Close').click();
    await expect(page.getByLabel('Country *')).toHaveValue('Australia');
    await button(page, 'Submit').click();
    await expect(page).toHaveURL(/#\/get-gateways\/0$/);

    await page.evaluate(() => Object.assign(window, { before: true }));
    await page.goto('/#/');
    await page.waitForFunction(() => !('before' in window));
    await expect(page).toHaveURL(/#\/get-gateways\/0$/);
  });
});

test('a field that an iPhone’s keyboard covers comes into view above it', async ({ page }) => {
  await page.goto('/#/auth/signup');
  const field = page.getByLabel('Gateway ID *');
  const appHeight = async () => (await page.locator('ion-app').boundingBox())!.height;
  const tell = (event: string) =>
    page.evaluate((name) => void dispatchEvent(Object.assign(new Event(name), { keyboardHeight: 336 })), event);
  const screen = await appHeight();

  for (const hiding of ['keyboardWillHide', 'keyboardDidHide']) {
    await field.click();
    await tell('keyboardDidShow');
    const { y, height } = (await field.boundingBox())!;
    expect(y + height).toBeLessThan(screen - 336);
    await tell(hiding);
    expect(await appHeight()).toBe(screen);
  }

  // While no field has the focus, the keyboard is that of another app.
  await field.blur();
  await tell('keyboardDidShow');
  expect(await appHeight()).toBe(screen);
});

test('a forgotten password and a forgotten user name are found again', async ({ page }) => {
  const account = await newAccount('garden');
  const { email, nexora } = await account.tree();
  await page.goto('/');
  await button(page, 'Forgot password?').click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Username or Email field must not be blank.')).toBeVisible();
  await page.getByLabel('Email', { exact: true }).fill('nobody@example.com');
  await button(page, 'Submit').click();
  await expect(page.getByText('No such account was found.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(page.getByLabel('Email', { exact: true })).toHaveValue('nobody@example.com');
  await page.getByLabel('Email', { exact: true }).fill(email);
  await button(page, 'Submit').click();
  await expect(page.getByText('We have emailed you how to set a new password.')).toBeVisible();
  await button(page, 'Close').click();

  await button(page, 'Forgot username and email address?').click();
  const id = nexora[0].macaddr.match(/.{4}/g)!.join('-');
  await page.getByLabel('Gateway ID *').fill(`${id}-xxxx`);
  await button(page, 'Submit').click();
  await expect(page.getByText(`${account.signIn.name}, ${email}`)).toBeVisible();
});

test('the access screens are open to everybody', async ({ page }) => {
  for (const address of ['/', '/auth/signup', '/password/forgot', '/auth/forgotUsername', '/contractor']) {
    await page.goto(`/#${address}`);
    await page.reload();
    await page.locator('form').waitFor();
    await expectAccessible(page);
  }
});
