import { expect, test, type Page, type WebSocketRoute } from '@playwright/test';
import type { Commands } from '../src/protocol/commands.ts';
import { newAccount } from './fixtures/browser/cloud.ts';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
import { expectBriefly, signIn, whileClockStands } from './fixtures/browser/phone.ts';
import { button, card, popUp } from './fixtures/browser/screen.ts';

const notifications = (page: Page) => button(page, 'Notifications');

async function open(page: Page) {
  const account = await newAccount();
  await signIn(page, account.signIn);
  await expect(notifications(page)).toBeVisible();
  return account;
}

test('the link names the session, its kind and the owner, in this order', async ({ page }) => {
  const account = await open(page);
  const { handshakes } = await account.received();
  expect(Object.keys(handshakes[0]).slice(0, 3)).toEqual(['token', 'inviteeLog', 'ownerId']);
});

test('a lost reply is told, nothing goes out later, and one link stays', async ({ page }) => {
  const account = await open(page);
  await account.loseReply('getNotifications');
  await notifications(page).click();
  await account.arrivalOf('getNotifications');
  await account.advance(page, 10_000);
  await expect(page.getByText('Message delivery failed')).toBeVisible();

  await account.arrivalOf('getAllDevices');
  await account.advance(page, 30_000);
  await expect.poll(async () => (await account.received()).connections).toBe(1);
  const { commands } = await account.received();
  expect(commands.filter(({ command }) => command === 'getNotifications')).toHaveLength(1);
});

test('what was asked for while the link was down does not go out after the word of its failure', async ({ page }) => {
  let down = false;
  await page.routeWebSocket('**/socket.io/**', (socket) => void (down ? socket.close() : socket.connectToServer()));
  const account = await open(page);
  down = true;
  await account.cutLink();
  await notifications(page).click();
  await account.advance(page, 12_000);
  await expect(page.getByText('Message delivery failed')).toBeVisible();

  down = false;
  await page.clock.runFor(30_000);
  await expect.poll(async () => (await account.received()).connections).toBe(1);
  expect((await account.received()).commands.map(({ command }) => command)).not.toContain('getNotifications');
});

test('water that was ordered without a connection doesn’t start when the phone wakes up hours later', async ({
  page,
}) => {
  let down = false;
  await page.routeWebSocket('**/socket.io/**', (socket) => void (down ? socket.close() : socket.connectToServer()));
  const { account } = await openSmallGarden(page);
  await button(page, 'Hedge').first().click();
  await button(card(page), 'ON').click();
  down = true;
  await account.cutLink();
  await button(popUp(page), 'Activate').click();
  await whileClockStands(page, async () => {
    await page.clock.setSystemTime(await page.evaluate(() => Date.now() + 3 * 3_600_000));
    down = false;
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  });
  await expect(page.getByText('Message delivery failed')).toBeVisible();
  await account.arrivalOf('getAllDevices');
  expect((await account.received()).commands.map(({ command }) => command)).not.toContain('activateManualMode');
});

test('water is turned off although the server hangs up, refuses the phone, or never greets it', async ({ page }) => {
  /** What the server does with the next connections, before it takes one. */
  const rebuffs: ('refuses' | 'says nothing')[] = [];
  let connection: WebSocketRoute;
  await page.routeWebSocket('**/socket.io/**', (socket) => {
    connection = socket;
    const rebuff = rebuffs.shift();
    if (!rebuff) return void socket.connectToServer();
    socket.onMessage((text) => void (text === '2' && socket.send('3')));
    socket.send('0{"sid":"1","upgrades":[],"pingInterval":25000,"pingTimeout":5000}');
    if (rebuff === 'refuses') socket.send('44"Too many connections"');
  });
  const { account } = await openSmallGarden(page);
  await button(page, 'Hedge').first().click();
  const isOn = async () => {
    const { commands } = await account.received();
    const last = commands.findLast(({ command }) => command === 'activateManualMode');
    return (last?.payload as Commands['activateManualMode']).action;
  };

  for (const coming of [[], ['refuses', 'refuses'], ['says nothing']] as const) {
    await button(card(page), 'ON').click();
    await button(popUp(page), 'Activate').click();
    await button(popUp(page), 'OK').click();
    await expect.poll(isOn).toBe(true);

    rebuffs.push(...coming);
    connection!.send('41');
    await button(card(page), 'OFF').click();
    if (coming.length === 1) {
      await page.clock.runFor(11_000);
      await expect(popUp(page)).toContainText('Message delivery failed');
      await button(popUp(page), 'Close').click();
      await page.clock.runFor(25_000);
      await button(card(page), 'OFF').click();
    }
    await expect(card(page)).toContainText('Instant watering OFF activated');
    expect(await isOn()).toBe(false);
  }
});

test('the first notice can tell that the network is gone', async ({ page, context }) => {
  await open(page);
  await page.waitForLoadState('networkidle');
  await context.setOffline(true);
  await notifications(page).click();
  await expect(page.getByText('App Offline')).toBeVisible();
});

test('the code of the settings comes before anybody opens them', async ({ page }) => {
  const code = page.waitForResponse(/OptionsPanel/);
  await open(page);
  await code;
});

test('a revoked session ends at the home screen', async ({ page }) => {
  const account = await open(page);
  await account.revokeToken();
  await expect(page.getByText('Session Expired')).toBeVisible();
  await button(page, 'OK').click();
  await expect(button(page, 'Sign In')).toBeVisible();
  expect(await page.evaluate(() => sessionStorage.getItem('token'))).toBeNull();
});

test('a sign-in elsewhere is told before the session ends here', async ({ page }) => {
  const account = await open(page);
  await expectBriefly(page.getByText('Your account has been logged in from another device'), account.signInElsewhere);
  await page.clock.runFor(4000);
  await expect(button(page, 'Sign In')).toBeVisible();
});

test('a reload while the device list is on its way leaves the session alone', async ({ page }) => {
  const { signIn: who } = await newAccount();
  await page.route('**/get-gateways?*', () => {}, { times: 1 });
  await signIn(page, who);
  await expect(page).toHaveURL(/get-gateways/);
  await page.reload();
  await expect(notifications(page)).toBeVisible();
});
