import { expect, test, type Locator, type Page } from '@playwright/test';
import { MINUTE } from './fixtures/browser/cloud.ts';
import { addSlot } from './fixtures/browser/editor.ts';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
import { pressBack, signIn, usedPhone, whileClockStands } from './fixtures/browser/phone.ts';
import {
  button,
  doubleText,
  expectAccessible,
  expectNoPopUp,
  plansCard,
  popUp,
  title,
  unfold,
} from './fixtures/browser/screen.ts';

/** The bar below an editor. */
const bar = (page: Page) => page.getByRole('contentinfo');

/** Opens the part of a device's page that has the plans of a mode. */
async function openMode(page: Page, device: string, id: string, title: RegExp): Promise<Locator> {
  await button(page, device).first().click();
  await button(page, /^Create \/ Edit/).click();
  const section = page.locator(`#${id}`);
  await unfold(button(section, title));
  return section;
}

test('a week’s plan is made, and waters at its time', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  const section = await openMode(page, 'Hedge', 'timerMode', /7-Day Mode/);
  await button(section, 'Create Watering Plan').click();
  await addSlot(page, '08:30', '12');
  await button(page, 'Add a watering').click();
  await expect(popUp(page)).toContainText(/overlapped with the following existing time slot.*Mon.*08:30.*12 min/);
  await button(page, 'Close').click();
  await button(page, 'Copy Watering Slots').click();
  await page.getByLabel('Wednesday').check();
  await button(page, 'Copy').click();
  await button(page, 'Edit Name').click();
  await popUp(page).getByRole('textbox').fill('Summer hedge');
  await button(popUp(page), 'Save').click();
  await expect(page.getByRole('row', { name: 'Wed' })).toContainText(/08:30\s*12 min/);
  await button(bar(page), 'Save').click();
  await expect(popUp(page)).toContainText('The watering plan has been saved. Would you like to activate it now?');
  await button(page, 'Yes').click();
  await expect(plansCard(page)).toContainText(/7-day mode activated.*Summer hedge/s);
  await account.advance(page, 32 * MINUTE);
  await expect(plansCard(page)).toContainText(/Watering in progress.*\/ 12 min/s);
});

test('a second press of the back key over the time picker doesn’t leave the unsaved plan', async ({ page }) => {
  await openSmallGarden(page);
  await button(page, 'Lawn').first().click();
  await button(plansCard(page), 'Edit Watering Plan').click();
  await button(page, /^Start Time/).click();
  await expect(popUp(page).locator('ion-datetime')).toBeVisible();
  await whileClockStands(page, async () => {
    await pressBack(page);
    await pressBack(page);
  });
  await expectNoPopUp(page);
  await expect(title(page)).toHaveText('Edit Watering Plan');
});

test('an active plan changes at once, and can be switched off and deleted', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  await button(page, 'Lawn').first().click();
  await button(plansCard(page), 'Edit Watering Plan').click();
  await expect(button(bar(page), 'Save')).toBeDisabled();
  await expectAccessible(page);
  await button(page, '04:00').first().click();
  await popUp(page).getByLabel('Duration, min').fill('20');
  await button(popUp(page), 'Save').click();
  await button(bar(page), 'Save').click();
  await expect(plansCard(page)).toContainText(/04:00\s*20 min/);
  await account.arrivalOf('activateTimerMode');

  const section = await openMode(page, 'Lawn', 'timerMode', /7-Day Mode/);
  await section.getByRole('heading', { level: 3 }).getByRole('button').click();
  await expect(popUp(page)).toContainText(/Watering Plan Details.*04:00\s*20 min/s);
  await button(popUp(page), 'Edit').click();
  await expect(button(page, '04:00').first()).toBeVisible();
  await button(page, 'Back').click();
  await button(section, 'Deactivate').click();
  await expect(button(section, 'Activate')).toBeVisible();
  await button(section, 'Delete Watering Plan').click();
  await expect(popUp(page)).toContainText('Are you sure you want to delete');
  await button(page, 'Yes').click();
  await expect(section).toContainText('No watering plan exists');
});

test('a gateway hears of a changed plan, and of a deleted one, also if the app was closed before', async ({ page }) => {
  const { account, device } = await openSmallGarden(page);
  const orders = async () => (await account.received()).commands.map(({ command }) => command);
  const lawn = device('Lawn').macaddr;
  await account.setOnline(lawn, false);
  await button(page, 'Lawn').first().click();
  await button(plansCard(page), 'Edit Watering Plan').click();
  await button(page, '04:00').first().click();
  await popUp(page).getByLabel('Duration, min').fill('20');
  await button(popUp(page), 'Save').click();
  await button(bar(page), 'Save').click();
  await expect(popUp(page)).toContainText('did not reach your device');
  await page.reload();
  await expect(plansCard(page)).toContainText(/04:00\s*20 min/);
  expect(await orders()).not.toContain('activateTimerMode');
  await account.setOnline(lawn, true);
  await account.arrivalOf('activateTimerMode');

  const section = await openMode(page, 'Lawn', 'timerMode', /7-Day Mode/);
  await account.loseReply('removeTimer');
  await button(section, 'Delete Watering Plan').click();
  await button(page, 'Yes').click();
  await account.arrivalOf('removeTimer');
  expect(await orders()).not.toContain('deleteActivatedTimer');
  await page.reload();
  await account.arrivalOf('deleteActivatedTimer');
});

test('a calendar plan waters on its date, and another phone sees it', async ({ page, browser }) => {
  const { account, owner } = await openSmallGarden(page);
  const section = await openMode(page, 'Hedge', 'delayMode', /Calendar Mode/);
  await button(section, 'Create Watering Plan').click();
  await addSlot(page, '08:00', '5');
  await expect(popUp(page)).toContainText('needs to be later than your Gateway');
  await button(page, 'Close').click();
  await addSlot(page, '08:30', '5');
  await button(bar(page), 'Save').click();
  await button(page, 'Yes').click();
  await expect(plansCard(page)).toContainText(/Calendar mode activated.*01-06-2026/s);

  const other = await (await browser.newContext({ storageState: usedPhone() })).newPage();
  await signIn(other, owner);
  await button(other, 'Hedge').first().click();
  await account.advance([page, other], 32 * MINUTE);
  for (const phone of [page, other]) await expect(plansCard(phone)).toContainText(/Watering in progress.*\/ 5 min/s);
});

test('a calendar plan from another phone can be changed, switched off and deleted', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  const hedge = device('Hedge');
  const slot = { Y: 2026, X: 6, Z: 2, H: 5, M: 0, D: 10, e: false };
  const eco = { dEco: false, dEcoOn: 1, dEcoOff: 1, dEcoOnS: 0, dEcoOffS: 0 };
  const [address, who] = [
    { gMacaddr: gateway.macaddr, tMacaddr: hedge.macaddr },
    { userList: '', userId: '' },
  ];
  const plan = { ...eco, dwType: 'd', volU: 'L', wpVerFlag: 0 } as const;
  await button(page, 'Hedge').first().click();
  await account.send('saveTimerCalendar', { ...address, tempCalendar: [slot], ...plan, ...who });
  await account.send('activateDelayMode', { gId: gateway._id, tId: hedge.macaddr, delayModeIndex: 0, volU: 'L' });
  await expect(plansCard(page)).toContainText(/Calendar mode activated.*02-06-2026/s);

  await button(plansCard(page), 'Edit Watering Plan').click();
  await button(page, /^Start Date/).click();
  const day = (name: RegExp) => popUp(page).getByRole('button', { name }).first();
  // To turn the calendar to another month picks no day.
  await day(/year picker/).click();
  await popUp(page).locator('ion-picker-column-option', { hasText: 'July' }).click();
  await day(/year picker/).click();
  await expect(day(/July 3/)).toBeVisible();
  await day(/Previous month/).click();
  await day(/June 3/).click();
  await addSlot(page, '04:00', '3');
  await doubleText(page);
  const trash = (await button(page, /^Delete 03-06-2026/).boundingBox())!;
  expect(trash.x + trash.width).toBeLessThanOrEqual(page.viewportSize()!.width);
  await button(bar(page), 'Save').click();
  await expect(plansCard(page)).toContainText(/03-06-2026\s*04:00\s*3 min/);
  const section = await openMode(page, 'Hedge', 'delayMode', /Calendar Mode/);
  await button(section, 'Deactivate').click();
  await expect(button(section, 'Activate')).toBeVisible();
  await button(section, 'Delete Watering Plan').click();
  await button(page, 'Yes').click();
  await expect(section).toContainText('No watering plan exists');
});

test('an odd-even plan waters on its days, and a month plan takes over from it', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  const section = await openMode(page, 'Hedge', 'oddEvenMode', /^Odd-Even Mode/);
  await button(section, 'Create Watering Plan').click();
  await page.getByLabel('Odd Dates').check();
  await addSlot(page, '09:00', '12');
  await expectAccessible(page);
  await button(bar(page), 'Save').click();
  await button(page, 'Yes').click();
  await expect(plansCard(page)).toContainText(/Odd-Even mode activated.*Odd Dates/s);
  await account.advance(page, 62 * MINUTE);
  await expect(plansCard(page)).toContainText(/Watering in progress.*\/ 12 min/s);

  const months = await openMode(page, 'Hedge', 'monthMode', /^Month Mode/);
  await button(months, 'Create Watering Plan').click();
  await page.getByLabel('Month', { exact: true }).selectOption('June');
  await addSlot(page, '10:00', '8');
  await button(page, 'Copy Watering Slots').click();
  await page.getByLabel('July').check();
  await button(page, 'Copy').click();
  await expect(page.getByRole('row', { name: 'Jul' })).toContainText(/10:00\s*8 min/);
  await button(bar(page), 'Save').click();
  await button(page, 'Yes').click();
  await expect(plansCard(page)).toContainText(/Month mode activated.*10:00/s);
});

test('interval plans start on a chosen day, stand side by side, and go one by one', async ({ page }) => {
  const { account } = await openSmallGarden(page);
  const section = await openMode(page, 'Hedge', 'intervalMode', /^Interval Mode/);
  await button(section, 'Create Watering Plan').click();
  await page.getByLabel('Interval').selectOption('2 Days');
  await addSlot(page, '09:00', '12');
  await expectAccessible(page);
  await button(bar(page), 'Save').click();
  await button(popUp(page), /^Select Start Date/).click();
  await popUp(page)
    .getByRole('button', { name: /June 2/ })
    .first()
    .click();
  await expect(popUp(page)).toContainText('02-06-2026');
  await expectAccessible(page);
  await button(page, 'Yes').click();
  await expect(plansCard(page)).toContainText(/Next watering will occur tomorrow.*Watering every 2 days/s);

  await button(page, /^Create \/ Edit/).click();
  await button(section, 'Create New Watering Plan').click();
  await page.getByLabel('Interval').selectOption('4 Days');
  await addSlot(page, '09:05', '5');
  await button(bar(page), 'Save').click();
  await button(popUp(page), /^Select Start Date/).click();
  await popUp(page)
    .getByRole('button', { name: /June 4/ })
    .first()
    .click();
  await button(page, 'Yes').click();
  await expect(popUp(page)).toContainText(/will overlap on certain days.*09:05.*09:00/s);
  await button(page, 'Close').click();
  await button(section, 'Activate').click();
  await button(popUp(page), 'Activate').click();
  await expect(plansCard(page)).toContainText(/every 2 days.*every 4 days/s);

  await account.advance(page, 25 * 60 * MINUTE + 2 * MINUTE);
  await expect(plansCard(page)).toContainText(/Watering in progress.*\/ 12 min/s);
  await button(page, /^Create \/ Edit/).click();
  await button(section, 'Deactivate').first().click();
  await expect(button(section, 'Deactivate')).toHaveCount(1);
  await button(section, 'Delete Watering Plan').last().click();
  await button(page, 'Yes').click();
  await expect(button(section, 'Deactivate')).toHaveCount(0);
  await expect(button(section, 'Activate')).toHaveCount(1);
});

test('of a fraction typed for minutes the whole part counts', async ({ page }) => {
  await openSmallGarden(page);
  await button(await openMode(page, 'Hedge', 'timerMode', /7-Day Mode/), 'Create Watering Plan').click();
  const minutes = page.getByLabel('Duration, min');
  await minutes.clear();
  await minutes.pressSequentially('2,7');
  await expect(minutes).toHaveValue('2.7');
  await button(page, 'Add a watering').click();
  await expect(page.getByText('2 min', { exact: true })).toBeVisible();
});

test('what is typed over a number replaces it, and a refused number has the cursor', async ({ page }) => {
  await openSmallGarden(page);
  await button(await openMode(page, 'Hedge', 'timerMode', /7-Day Mode/), 'Create Watering Plan').click();
  const minutes = page.getByLabel('Duration, min');
  await minutes.tap();
  await page.keyboard.type('2000');
  await button(page, 'Add a watering').tap();
  await expect(popUp(page)).toContainText('Duration must not exceed 24 hours');
  await button(page, 'Close').tap();
  await expect(minutes).toBeFocused();
  await expect(minutes).toHaveCSS('outline-style', 'solid');
  await expect(minutes).toHaveAttribute('aria-invalid');
  await page.keyboard.type('20');
  await expect(minutes).toHaveValue('20');
  await expect(minutes).not.toHaveAttribute('aria-invalid');

  await button(page, 'Add a watering').tap();
  await button(page, '20 min').tap();
  await expect(popUp(page).getByLabel('Duration, min')).toBeFocused();
  await page.keyboard.type('7');
  await button(popUp(page), 'Save').tap();
  await expect(button(page, '7 min')).toBeVisible();
});
