/*
 * Checks how the app starts: without errors, from a folder below the root of the web server, and
 * when its code can no longer be loaded. Routes set on the page play the part of the web server in
 * the last two cases.
 */
import { expect, test, type Page } from '@playwright/test';
import { MONDAY, newAccount } from './fixtures/browser/cloud.ts';
import { button } from './fixtures/browser/screen.ts';

/** Signs in on the page that is open. */
async function signInHere(page: Page, { name, password }: { name: string; password: string }): Promise<void> {
  await page.getByLabel('Username or Email').fill(name);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await button(page, 'Sign In').click();
}

test('the app opens without an error', async ({ page }) => {
  const errors: string[] = [];
  // Both listeners are set before the page opens, or errors from the first moments would be
  // missed.
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  page.on('pageerror', (error) => errors.push(error.message));

  await page.goto('/');
  await expect(page).toHaveTitle('Brimvel');
  await expect(page.getByRole('button').first()).toBeVisible();
  expect(errors).toEqual([]);
});

test('both pages run below a path, and the cloud stays where it is', async ({ page }) => {
  const { signIn } = await newAccount();
  await page.clock.install({ time: MONDAY });
  // Serves /garden/x from /x, so the page believes it lives in a folder.
  await page.route('**/garden/**', async (route) => {
    const url = route.request().url().replace('/garden/', '/');
    await route.fulfill({ response: await route.fetch({ url }) });
  });
  // A file asked for at the root fails, which exposes absolute paths.
  await page.route(/:\d+\/(assets|favicon|first-look)/, (route) => route.abort());

  // Waits from before the navigation, lest the event pass unseen.
  const link = page.waitForEvent('websocket');
  await page.goto('/garden/');
  await signInHere(page, signIn);
  await expect(page).toHaveURL(/\/garden\/#\/get-gateways\/0$/);
  expect(new URL((await link).url()).pathname).toBe('/socket.io/');
  await page.goto('/garden/local.html');
  await expect(page.getByText('Cloudless Access')).toBeVisible();
});

test('a page whose code is gone from the web server says so when one signs in', async ({ page }) => {
  await page.goto('/');
  await expect(button(page, 'Sign In')).toBeVisible();
  await page.waitForLoadState('networkidle');
  // Blocked only after loading has settled, so just later requests fail.
  await page.route('**/assets/**', (route) => route.fulfill({ status: 404 }));
  await signInHere(page, { name: 'ann', password: 'secret' });
  await expect(page.getByText('App Offline')).toBeVisible();
});
