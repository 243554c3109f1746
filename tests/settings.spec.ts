/*
 * Drives the app in a browser through its settings panel and checks that a choice takes hold on
 * screen and, where the test asks, at the server or after a new start. Most tests make an account
 * of their own, sign in through openSettings, unfold a section by its title and pick a radio
 * button in it. What the server holds is read back through the account object, what the phone
 * holds through storedOn. Three tests deal with movement and access instead: the ways back from a
 * panel, a double tap, and the accessibility scan.
 */
import { expect, test, type Page } from '@playwright/test';
import type { SignIn } from '../cloud/demo/demo.ts';
import { newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { pressBack, signIn, storedOn, whileClockStands } from './fixtures/browser/phone.ts';
import { button, expectAccessible, expectNoSlide, shownPanel, title, unfold } from './fixtures/browser/screen.ts';

/**
 * Matches on the start of the button's name, so text after the title does not matter. The title
 * goes into the pattern as it is, so characters special to regular expressions would need
 * escaping. Several buttons may match, hence the first() in some callers.
 */
const section = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) });
/**
 * A plain string matches any part of the name and ignores case. It must fit just one radio button,
 * as Playwright refuses to act on several.
 */
const choice = (page: Page, name: string | RegExp) => page.getByRole('radio', { name });

async function openSettings(page: Page, { signIn: user }: { signIn: SignIn }): Promise<void> {
  await signIn(page, user);
  // An invitee has to pick the garden of an inviter first; the Settings button is looked for after
  // that.
  if (user.invitee) await page.getByText('Birch Lane').click();
  await button(page, 'Settings').click();
}

/**
 * Sends raw touch events over the DevTools protocol, which works in Chromium only. A swipe to the
 * right goes from x 100 to x 300, one to the left from 300 to 100, both at height 700.
 */
async function swipe(page: Page, side: 'left' | 'right'): Promise<void> {
  // A panel still sliding in could take the touch for the wrong screen, so the swipe waits for it.
  await expectNoSlide(page);
  const touch = await page.context().newCDPSession(page);
  const [from, to] = side === 'right' ? [100, 300] : [300, 100];
  // Without an x the list of touch points is empty, as the protocol demands for touchEnd.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: x === undefined ? [] : [{ x, y: 700 }] });
  // A slow finger does not swipe.
  await whileClockStands(page, () => Promise.all([send('touchStart', from), send('touchMove', to), send('touchEnd')]));
}

test('a new language reaches the device list at once, the server, and the next start', async ({ page }) => {
  const account = await newAccount();
  await openSettings(page, account);
  await section(page, 'Language').click();
  await choice(page, 'Deutsch').check();
  // The arrow already bears its German name, so finding it shows that the settings panel itself
  // has changed language without a reload.
  await button(page, 'Zurück').click();
  await expect(page.getByText('Geräte verbunden mit Willow Cottage')).toBeVisible();
  expect(await account.arrivalOf('changeLan')).toMatchObject({ inviteeFlag: 'false', lan: 'de' });
  // The choice is stored in its own time. Reloading before it is there could start the app in the
  // old language and fail the last check.
  await expect.poll(() => storedOn(page)).toContain('"content":"de"');
  await page.reload();
  await expect(page.getByText('Geräte verbunden mit Willow Cottage')).toBeVisible();
});

test('the chosen appearance holds on every screen, or follows the phone', async ({ page }) => {
  await openSettings(page, await newAccount());
  const background = () =>
    shownPanel(page)
      .locator('ion-content')
      .evaluate((part) => getComputedStyle(part).color);
  // The light value is the yardstick for all later comparisons, so it must be read before the
  // appearance is changed.
  const light = await background();
  await section(page, 'Appearance').click();
  await choice(page, 'Dark').check();
  await button(page, 'Back').click();
  // Polled, because the new style need not be in force at the moment the panel is back.
  await expect.poll(background).not.toBe(light);

  // The page's background is dark before the app runs, and without the app.
  const app = /\/assets\/.*\.js$/;
  const ground = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  const dark = await ground();
  // With the app's scripts blocked, only the page itself can set the colour. Both pages must then
  // show the same ground as the running app did.
  await page.route(app, (route) => route.abort());
  for (const address of ['/local.html', '/']) {
    await page.goto(address);
    expect(await ground()).toBe(dark);
  }
  // The scripts must be let through again before the reload, or the app would not start and there
  // would be no Settings button to click.
  await page.unroute(app);
  await page.reload();

  await button(page, 'Settings').click();
  await section(page, 'Appearance').click();
  await choice(page, 'Follow system appearance').check();
  // Following the phone gives the light value again while the browser reports a light scheme.
  // Emulating a dark one must then change the colour with no further click.
  await expect.poll(background).toBe(light);
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(background).not.toBe(light);
});

test('dates, times and rain on the device list follow the units', async ({ page }) => {
  // Months count from 0 here, so 6 is July: the moment is Saturday, 25 July 2026, 13:05 UTC. The
  // list is expected to show 2:05 PM, one hour ahead of UTC.
  const account = await newAccount('garden', { now: Date.UTC(2026, 6, 25, 13, 5) });
  await openSettings(page, account);
  await section(page, 'Date Format').click();
  await choice(page, /^MM-DD-YYYY/).check();
  await section(page, 'Time Format').click();
  await choice(page, '12-hour (AM/PM)').check();
  await section(page, 'Rainfall Unit').click();
  await choice(page, 'Inch').check();
  // This choice is answered by a pop-up, which has to be closed before the arrow behind it can be
  // clicked.
  await expect(page.getByText('Rainfall unit has been updated.')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Back').click();
  await expect(page.getByText(/7\/25\/2026,\s*Sat, 2:05 PM/)).toBeVisible();
  await button(page, 'Vegetable patch').first().click();
  await expect(page.getByText(/^0.2 inch/)).toBeVisible();
  // The rain unit is kept with each gateway, so one choice has to reach all three of them.
  expect((await account.tree()).nexora.map(({ rUnit }) => rUnit)).toEqual(['inch', 'inch', 'inch']);
});

test('temperatures and the week follow the user’s choice', async ({ page }) => {
  await openSettings(page, await newAccount());
  await section(page, 'Temperature Unit').click();
  await choice(page, 'Fahrenheit').check();
  await section(page, 'First Day of The Week').click();
  await choice(page, 'Sunday').check();
  await button(page, 'Back').click();
  await button(page, 'Weather Forecast').click();
  await expect(page.getByRole('main').getByRole('listitem').first()).toContainText('℉');
  await button(page, 'Vegetable patch').first().click();
  await button(page, 'Edit Watering Plan').click();
  await expect(page.getByRole('rowheader').first()).toHaveText('Sun');
});

test('a refused choice returns to what the server has confirmed', async ({ page }) => {
  const account = await newAccount();
  await openSettings(page, account);
  await account.refuse('changeUserPara', 'uUpdateError');
  await section(page, 'Time Format').click();
  // click() and not check(): check() fails if the button is not checked afterwards, and here the
  // refusal may already have put the old choice back.
  await choice(page, '12-hour (AM/PM)').click();
  await expect(page.getByText('Message delivery failed')).toBeVisible();
  await button(page, 'Close').click();
  await expect(choice(page, '24-hour')).toBeChecked();

  await account.refuse('setPushSwitch', 'uUpdateError');
  await section(page, 'Push Notification').click();
  const frost = page.getByLabel('Freeze warning notification');
  await frost.click();
  await button(page, 'Close').click();
  // The switch was on, the click turned it off, and the refusal has to turn it on again.
  await expect(frost).toBeChecked();
});

test('an invitee sets its own notifications, and leaves those of the inviter alone', async ({ page }) => {
  const account = await newAccount('contractor');
  await openSettings(page, account);
  await section(page, 'Push Notification').click();
  await page.getByLabel('Rain skip notification').uncheck();
  await page.getByLabel('Battery low notification').uncheck();
  // Waits until the server has received the change. A reload before that could cut the request
  // off.
  await account.arrivalOf('setPushEnabled');
  await page.reload();
  await button(page, 'Settings').click();
  await section(page, 'Push Notification').click();
  await expect(page.getByLabel('Rain skip notification')).not.toBeChecked();
  await expect(page.getByLabel('Battery low notification')).not.toBeChecked();
  await section(page, 'My Profile').click();
  await expect(page.getByText('Green Thumb Gardens')).toBeVisible();
  // The invitee has switched two notifications off, yet both flags in the account's tree must
  // still be true.
  expect(await account.tree()).toMatchObject({ rStc: true, pStc: true });
});

test('arrow, back key and swipe lead back from every panel', async ({ page }) => {
  const account = await signInAnew(page);
  const heading = (name: string) => page.getByRole('heading', { level: 1, name, exact: true });
  // Returns a function, so that the section is unfolded anew each time the panel is opened. It may
  // still be open from the round before.
  const openSection = (title: string, name: string) => async () => {
    await unfold(section(page, title).first());
    await button(page, name).click();
  };
  const invitee = account.others.find(({ name }) => name.startsWith('sam'))!.name;
  const list = 'Willow Cottage';
  const panels = [
    {
      title: 'Willow Cottage Details',
      from: list,
      open: () => button(page, 'Gateway details').click(),
      swipes: ['right'],
    },
    { title: 'Front lawn', from: list, open: () => button(page, 'Front lawn').last().click(), swipes: ['right'] },
    {
      title: 'Notifications in Past 14 Days',
      from: list,
      open: () => button(page, 'Notifications').click(),
      swipes: [],
    },
    { title: 'Settings', from: list, open: () => button(page, 'Settings').click(), swipes: ['left', 'right'] },
    {
      title: 'Orchard Details',
      from: 'Settings',
      open: openSection('Gateway', 'Gateway details: Orchard'),
      swipes: ['right'],
    },
    { title: 'Add Invitee', from: 'Settings', open: openSection('Share My', 'Invite'), swipes: [] },
    { title: 'Edit Invitee', from: 'Settings', open: openSection('Share My', `Edit ${invitee}`), swipes: [] },
  ] as const;

  for (const { title, from, open, swipes } of panels) {
    // The panels below Settings come last in the list. The first of them opens Settings, and the
    // following ones find it open already, since each way back ends there.
    if (from === 'Settings' && !(await heading(from).isVisible())) await button(page, from).click();
    // Each panel is opened once for every way: Settings four times, for the arrow, the back key
    // and two swipes, but Add Invitee only twice.
    const ways = [
      () => button(page, 'Back').click(),
      () => pressBack(page),
      ...swipes.map((side) => () => swipe(page, side)),
    ];
    for (const goBack of ways) {
      await open();
      await expect(heading(title)).toBeVisible();
      await goBack();
      await expect(heading(from)).toBeVisible();
    }
  }
});

test('the second tap of a double tap reaches no panel: another button stands there by then', async ({ page }) => {
  // Without animations, the other button stands there at once.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signIn(page, (await newAccount()).signIn);
  // Measured once and used for all taps. They go to a spot on the screen, not to a button, so they
  // hit whatever stands there at that moment.
  const { x, y, width, height } = (await button(page, 'Settings').boundingBox())!;
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);
  // The order matters: the first round ends in Settings, where the same spot holds the button that
  // leads back to the list for the second round.
  for (const [name, other] of [
    ['Settings', 'Willow Cottage'],
    ['Willow Cottage', 'Settings'],
  ]) {
    await expectNoSlide(page);
    await whileClockStands(page, async () => {
      await tap();
      await expect(title(page, name)).toBeVisible();
      // The page's clock stands still otherwise, so by that clock the second tap comes 100 ms
      // after the first, however slow the test machine is.
      await page.clock.runFor(100);
      await tap();
    });
    await expectNoSlide(page);
    await expect(title(page, name)).toBeVisible();
    await expect(title(page, other)).toBeHidden();
  }
});

test('the settings can be read and used by everybody', async ({ page }) => {
  await openSettings(page, await newAccount());
  for (const title of ['Gateway', 'Watering Device', 'Push Notification', 'Language']) {
    await section(page, title).first().click();
    await expectAccessible(page);
  }
});
