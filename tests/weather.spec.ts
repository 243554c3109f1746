import { expect, test, type Page } from '@playwright/test';
import { newAccount } from './fixtures/browser/cloud.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, card, expectAccessible, expectNoPopUp, popUp } from './fixtures/browser/screen.ts';

/** A July evening at the gateways, the next day is near; the phone is in New York. */
const JULY = Date.UTC(2026, 6, 28, 22, 30);

/** The card of a device that keeps to a plan. */
async function openPatch(page: Page) {
  const account = await newAccount('garden', { now: JULY });
  await signIn(page, account.signIn);
  await button(page, 'Vegetable patch').first().click();
  const [cottage] = (await account.tree()).nexora;
  return { account, cottage, patch: cottage.pendravel!.find(({ name }) => name === 'Vegetable patch')! };
}

test('the weather opens and closes with a tap, and looks back if the user wants', async ({ page }) => {
  const { account } = await openPatch(page);
  const days = page.getByRole('main').getByRole('listitem');
  await button(page, 'Weather Forecast').click();
  await expect(page.getByRole('heading', { name: 'Willow Cottage Local Weather' })).toBeVisible();
  await expect(days).toHaveCount(7);
  await expect(days.first()).toContainText('28 Jul, Tue');
  await expectAccessible(page);
  await days.nth(3).click();
  await expect(days).toHaveCount(0);

  await button(page, 'Settings').click();
  await page.getByRole('button', { name: /^Weather Forecast/ }).click();
  await page.getByRole('radio', { name: 'Show 4-day forecast and past 3 days' }).check();
  await expect.poll(async () => (await account.tree()).wea).toBe('P');
  await button(page, 'Back').click();
  await button(page, 'Weather Forecast').click();
  await expect(days.first()).toContainText('25 Jul, Sat');
});

test('rain skip is explained once, set, and stays as typed when it is refused', async ({ page }) => {
  const { account } = await openPatch(page);
  const open = () => button(page, /^Skip Watering if Rain/).click();
  await open();
  await expect(popUp(page)).toContainText('What is Rain Skip?');
  await button(page, 'Close').click();
  await expect(popUp(page).getByRole('checkbox')).toBeChecked();
  await expectAccessible(page);

  const past = page.getByLabel('Skip a watering cycle if rainfall in the last is over, mm');
  await past.fill('150.5');
  await button(page, 'OK').click();
  const refusal = page.getByText('Please enter a value between 0 and 150.');
  await expect(refusal).toBeVisible();
  await button(page, 'Close').click();
  await expect(refusal).toBeHidden();
  await past.fill('2,5');
  await page.getByLabel('Skip a watering cycle if rainfall in the last', { exact: true }).selectOption('6 hours');
  await account.refuse('editRainfallTH', 'tUpdateError');
  await button(page, 'OK').click();
  await expect(popUp(page)).toContainText('Message delivery failed');
  await button(page, 'Close').click();
  await expect(past).toHaveValue('2.5');
  await button(page, 'OK').click();
  await expect(popUp(page)).toContainText('Rainfall thresholds have been updated.');
  await button(page, 'Close').click();
  await expect(card(page)).toContainText('2.5 mm / 6H');

  await open();
  await page.getByRole('checkbox').uncheck();
  await button(page, 'OK').click();
  await expect(popUp(page)).toContainText('Rain Skip has been deactivated.');
  await button(page, 'Close').click();

  await open();
  await past.fill('3');
  await expect(page.getByRole('checkbox')).toBeChecked();
  await page.getByRole('checkbox').uncheck();
  await past.fill('');
  await expect(page.getByRole('checkbox')).not.toBeChecked();
});

test('an older gateway has a switch for rain skip on the card', async ({ page }) => {
  const account = await newAccount('oldGateway');
  await signIn(page, account.signIn);
  const skip = card(page).getByLabel('Skip if Rain');
  await skip.click();
  // Either of the two pop-ups may lie over the other.
  for (const hasText of ['What is Rain Skip?', 'Rain Skip has been activated.']) {
    await page.locator('.bv-layer', { hasText }).getByRole('button').dispatchEvent('click');
  }
  await expect(skip).toBeChecked();
  const [{ _id: gId, pendravel = [] }] = (await account.tree()).nexora;
  await account.send('editPendravelWc', { gId, tMacaddr: pendravel[0].macaddr, wc: false });
  await expect(skip).not.toBeChecked();
});

test('heat makes waterings longer as the user has set it', async ({ page }) => {
  await openPatch(page);
  await button(page, /^Temperature Controlled Watering/).click();
  const rule = 'If the highest temperature on the watering day is over';
  await page.getByLabel(', then increase the watering by, %').fill('20');
  await expect(page.getByRole('switch', { name: `${rule}, then increase the watering by.` })).toBeChecked();
  await button(page, 'OK').click();
  await expect(popUp(page)).toContainText('Invalid temperature value!');
  await expectAccessible(page);
  await page.getByLabel(`${rule}, ℃`).first().fill('5');
  await button(page, 'OK').click();
  await expectNoPopUp(page);
  await expect(card(page)).toContainText('5℃ / +20%');
  await expect(button(page, '+20%')).toBeVisible();
});

test('a Japanese keyboard writes temperatures below zero', async ({ page, context }) => {
  await openPatch(page);
  await button(page, /^Temperature Controlled Watering/).click();
  const field = page.getByLabel('If the highest temperature on the watering day is over, ℃').first();
  const keyboard = await context.newCDPSession(page);
  for (const typed of ['ー5', '－５']) {
    await field.fill('');
    for (const text of [typed[0], typed])
      await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await keyboard.send('Input.insertText', { text: typed });
    await expect(field).toHaveValue('-5');
  }
});
