import { expect, test, type Page } from '@playwright/test';
import { addSlot } from './fixtures/browser/editor.ts';
import { openSmallGarden, signInAnew } from './fixtures/browser/gardens.ts';
import { expectBriefly, whileClockStands } from './fixtures/browser/phone.ts';
import { button, card, expectNoSlide, plansCard, popUp } from './fixtures/browser/screen.ts';

/**
 * The text that a screen reader will say by itself, in a live region that is there already: some say nothing of one
 * that appears together with its text.
 */
async function nextWords(page: Page, words: string) {
  await page
    .locator('[aria-live=polite]')
    .evaluateAll((regions) => regions.forEach((region) => region.setAttribute('data-known', '')));
  const region = '[data-known]:not([aria-hidden] *, [inert] *)';
  return page.locator(`${region}, ${region} *`).filter({ hasText: words }).last();
}

test('the wheels of a start time have names, and it can be picked without them', async ({ page }) => {
  await openSmallGarden(page);
  await button(plansCard(page), 'Edit Watering Plan').click();
  const start = button(page, /^Start Time/);
  await start.click();
  for (const name of ['hours', 'minutes']) await expect(popUp(page).getByRole('slider', { name })).toBeVisible();
  const time = popUp(page).getByLabel('Start Time');
  await time.fill('23:05');
  await expect(popUp(page).locator('ion-datetime')).toHaveJSProperty('value', '2000-02-01T23:05:00');
  await time.fill('');
  await expect(time).toHaveValue('23:05');
  await button(popUp(page), 'OK').click();
  await expect(start).toHaveText('23:05');
});

test('by keyboard one sees which wheel of a start time has the focus', async ({ page }) => {
  await openSmallGarden(page);
  await button(plansCard(page), 'Edit Watering Plan').click();
  await button(page, /^Start Time/).click();
  const wheels = popUp(page).locator('ion-picker-column');
  const frames = () =>
    wheels.evaluateAll((all) => all.map((wheel) => getComputedStyle(wheel, '::after').borderTopStyle));
  await expect(wheels).toHaveCount(2);
  await popUp(page).locator('.content').focus();
  for (const focused of [0, 1]) {
    await page.keyboard.press('Tab');
    await expect.poll(frames).toEqual([0, 1].map((index) => (index === focused ? 'solid' : 'none')));
  }
});

test('where a button has gone, the nearest title has the focus', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  await button(plansCard(page), 'Pause').click();
  await button(page, 'OK').click();
  await expect(page.getByRole('heading', { name: /^Paused for 72 hours/ })).toBeFocused();

  const ids = { gId: gateway.macaddr, tId: device('Lawn').macaddr };
  await whileClockStands(page, async () => {
    await account.push('pnCondition', { ...ids, type: 5, status: 'sdf' });
    await expect(card(page).getByRole('alert')).toHaveText(/^Lawn: The duration/);
  });
  await button(page, 'Dismiss').click();
  await expect(page.getByRole('heading', { name: 'Dismiss Alert' })).toHaveAccessibleDescription(/^If the fault/);
  await button(page, 'OK').click();
  await expect(button(card(page), 'Lawn')).toBeFocused();

  await button(page, 'Edit Watering Plan').click();
  await button(page, /^Delete Mon/).click();
  await expect(page.getByRole('rowheader', { name: 'Mon' })).toBeFocused();
});

test('the focus stays away from where another phone changes something later', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  const ids = { gId: gateway.macaddr, tId: device('Lawn').macaddr };
  await account.push('pnCondition', { ...ids, type: 5, status: 'sdf' });
  await button(page, 'Dismiss').click();
  await button(page, 'Cancel').click();
  await expect(button(page, 'Dismiss')).toBeFocused();
  await account.advance(page, 31_000);
  await account.push('dischargeAlarm-res', { ...ids, result: 'Succeed', alarm: 'sdf' });
  await expect(button(page, 'Dismiss')).toBeHidden();
  await expect(page.locator(':focus')).toHaveCount(0);
});

test('an alarm is said once the page is free, and only then', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  await button(plansCard(page), 'Pause').click();
  const ids = { gId: gateway.macaddr, tId: device('Lawn').macaddr };
  await account.push('pnCondition', { ...ids, type: 5, status: 'sdf' });
  await expect(card(page).getByText('Lawn: ')).toBeAttached();
  await page.clock.runFor(5000);
  const alert = page.getByRole('alert');
  await expectBriefly(alert, () => button(page, 'Cancel').click());
  await expect(alert).toBeHidden();
  await expect(button(page, 'Dismiss')).toBeVisible();
});

test('an alarm that came under a panel is said once that has slid away', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  await button(plansCard(page), 'Edit Watering Plan').click();
  await expectNoSlide(page);
  await account.push('pnCondition', { gId: gateway.macaddr, tId: device('Lawn').macaddr, type: 5, status: 'sdf' });
  await expect(page.getByText('Lawn: ')).toBeAttached();
  const alert = page.getByRole('alert');
  await whileClockStands(page, async () => {
    await button(page, 'Back').click();
    await expect(button(page, 'Dismiss')).toBeVisible();
    await expect(alert).toBeHidden();
    await page.clock.runFor(1000);
    await expect(alert).toBeVisible();
  });
});

test('a wait is said, and what else only a tick or a gap in a table tells', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  await button(plansCard(page), 'Edit Watering Plan').click();
  await expectNoSlide(page);
  const success = await nextWords(page, 'Success');
  await expectBriefly(success, () => button(page, /^Delete Mon/).click());
  await page.clock.runFor(5000);
  await expect(success).toBeHidden();
  await expectBriefly(success, () => button(page, 'Add a watering').click());

  const loading = await nextWords(page, 'Loading');
  await account.loseReply('addOrEditTimer');
  await button(page, 'Save').click();
  await expect(loading).toBeVisible();
});

test('a success is said once the focus is back', async ({ page }) => {
  await openSmallGarden(page);
  await button(page, 'Hedge').first().click();
  await button(page, /^Create \/ Edit/).click();
  await button(page, /^7-Day Mode/).click();
  await button(page.locator('#timerMode'), 'Create Watering Plan').click();
  await addSlot(page, '08:30', '12');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('Would you like to activate it now?');
  await page.clock.runFor(2000);
  const focusThen = page.waitForFunction(() => {
    const regions = [...document.querySelectorAll('[aria-live]')];
    return regions.some(({ textContent }) => textContent === 'Success') && document.activeElement?.tagName;
  });
  await button(page, 'Yes').click();
  expect(await (await focusThen).jsonValue()).toBe('BUTTON');
});

test('what is shown by a colour, or cut short, has its full name', async ({ page }) => {
  await signInAnew(page);
  await expect(button(page, 'Vegetable patch').first()).toHaveText('Vegetable ..');
  await button(page, 'More').click();
  await button(page, 'Watering Plan').first().click();
  await expect(button(page, 'Vegetable patch')).toHaveText('Vegetable ..');
  await button(page, 'Back').click();
  await button(page, 'Watering History').first().click();
  await button(page, 'Close').click();
  await expect(page.getByRole('img', { name: 'Rain Skip' })).toBeVisible();
});

test('a watering that turns grey without a connection is said to be offline', async ({ page, context }) => {
  await signInAnew(page);
  const offline = page.getByRole('img', { name: 'App Offline' });
  await expect(card(page)).toContainText('Watering in progress');
  await expect(offline).toBeHidden();
  await context.setOffline(true);
  await expect(offline).toBeVisible();
});

test('every page has one main part', async ({ page }) => {
  await signInAnew(page);
  const main = page.getByRole('main');
  await expect(main).toContainText('Strawberries');
  await button(page, 'Select Gateway').click();
  await expect(main).toContainText('Orchard');
  await button(page, 'Back').click();
  await button(page, 'Settings').click();
  await expect(main).toContainText('My Profile');
});
