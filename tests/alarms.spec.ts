/*
 * Walks through the alerts of one device as a user meets them: switching them on, setting
 * thresholds, calibrating a meter, naming addresses and choosing units. Nearly every test begins
 * with openLawn, which makes a small garden, signs its owner in and opens the lawn's page. From
 * there the page is driven by clicks, while the account object plays the other side: it raises
 * alarms, refuses commands, pushes events and moves time. What was stored is then read from the
 * account's tree or seen again on the page.
 */
import { expect, test, type Page } from '@playwright/test';
import { smallGarden } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, expectAccessible, expectNoPopUp, popUp, shownPanel, title } from './fixtures/browser/screen.ts';

const turn = (page: Page, name: string | RegExp) => page.getByRole('switch', { name });
const alarm = (page: Page, text: string) => page.locator('article .alarm').filter({ hasText: text });

/** A lawn with a flow meter, on its information page; nobody has switched on an alert yet. */
async function openLawn(page: Page) {
  const { owner, account } = await smallGarden({ sleepTime: 500 });
  await signIn(page, owner);
  await button(page, 'Lawn').last().click();
  // Fetches the tree anew at each call, so a test can poll it and see what a command has changed
  // since.
  const lawn = async () => (await account.tree()).nexora[0].pendravel!.find(({ name }) => name === 'Lawn')!;
  return { account, lawn, id: (await lawn()).macaddr };
}

test('the first alert has its notes; then a fall is told, and dismissed', async ({ page }) => {
  const { account, lawn, id } = await openLawn(page);
  const falls = turn(page, /^Pendravel fall alert/);
  // A plain click rather than check(), which would fail unless the switch were on right
  // afterwards; it goes on only after the three notes are answered.
  await falls.click();
  await expect(popUp(page)).toContainText('Mains water has been cut off.');
  await button(page, 'Got It').click();
  await expect(popUp(page)).toContainText('accept no liability');
  await button(page, 'Accept').click();
  await expect(popUp(page)).toContainText('install the Pendravel on the faucet');
  await button(page, 'Enable').click();
  await expect(falls).toBeChecked();
  await expectAccessible(page);

  await button(page, 'Back').click();
  await account.raiseAlarm(id, 'fallFlag');
  await expect(alarm(page, 'this device has fallen off faucet')).toBeVisible();
  await button(page, 'Dismiss').click();
  await button(page, 'OK').click();
  // Polled because the dismissal may reach the account after the click returns. Only the flag of
  // this fall is cleared; the alert itself, fallAF, has to stay on.
  await expect.poll(lawn).toMatchObject({ fallAF: true, fallFlag: false });
  await expect(alarm(page, 'fallen off')).toBeHidden();
});

test('a watering above the new threshold is shut off, and says so', async ({ page }) => {
  const { account } = await openLawn(page);
  // Must be set before the click, since it decides how the account answers the command that the
  // switch sends.
  await account.refuse('updatePipeCheckStatus', 'busy');
  await turn(page, 'Unusually high flow alert').click();
  await expect(popUp(page)).toContainText('Error code: busy');
  await button(page, 'Close').click();
  // A refused change leaves the switch off, so the next click turns it on rather than off.
  await expect(turn(page, 'Unusually high flow alert')).not.toBeChecked();
  await turn(page, 'Unusually high flow alert').click();
  await turn(page, /automatically shut off the water if unusually high/).click();

  await button(page, '35.00 L/min').click();
  await expect(title(page)).toContainText('Edit Flow Rate Upper Threshold');
  await button(page, 'Cancel').click();
  // The button still carries 35.00 in its name, which shows that Cancel has left the threshold as
  // it was.
  await button(page, 'Edit: 35.00 L/min').click();
  const threshold = page.getByLabel('Flow Rate Upper Threshold');
  await threshold.fill('500.1');
  await button(page, 'Save').click();
  await expect(page.getByText('The value needs to be less than 500.')).toBeVisible();
  await expectAccessible(page);
  // A decimal comma is accepted: 2,5 ends up as 2.50 L/min in the text below. The mark of the
  // earlier error has to go as soon as the value is valid, before Save.
  await threshold.fill('2,5');
  await expect(threshold).not.toHaveAttribute('aria-invalid');
  await page.getByRole('combobox').selectOption('5');
  await page.getByRole('slider').press('ArrowRight');
  await button(page, 'Save').click();
  await expectNoPopUp(page);
  await expect(page.getByText('When flow rate is above 2.50 L/min')).toBeVisible();

  await button(page, 'Back').click();
  // Time is held before the watering starts, so that the test itself decides when it moves on to
  // the point where the alarm is due.
  await account.holdTime();
  await button(page, 'ON').click();
  await button(page, 'Activate').click();
  await expect(popUp(page)).toContainText('Watering will start');
  await button(page, 'OK').click();
  await account.advance(page, 6000);
  const flood = alarm(page, 'unusually high flow');
  // This wording depends on the second switch turned on above, the one for the automatic shut-off.
  await expect(flood).toContainText('the system has automatically turned off the water');
  await expect(page.getByText('Watering in progress')).toBeHidden();
});

test('a micro flow meter is chosen and calibrated', async ({ page }) => {
  const { account, id } = await openLawn(page);
  await expect(button(page, 'Calibrate')).toBeDisabled();
  await page.getByRole('radio', { name: /^QK73-R/ }).click();
  await button(page, 'Calibrate').click();
  await page.getByLabel('minutes').selectOption('2');
  await expectAccessible(page);
  await button(page, 'Start').click();
  await expect(shownPanel(page).getByText('wait for approximately 3 minutes')).toBeVisible();
  // The test takes the server's part here and sends the result itself, so it needn't wait the
  // announced minutes. The event names gateway and device, and code 0 is told as a success.
  await account.push('fmCalResult', { gId: (await account.tree()).nexora[0].macaddr, tId: id, code: 0 });
  await expect(popUp(page)).toContainText('Calibration complete!');
  await button(page, 'Close').click();
  await expect(page.getByText('wait for approximately')).toBeHidden();
});

test('a rule of advanced monitoring needs its threshold', async ({ page }) => {
  const { lawn } = await openLawn(page);
  await button(page, 'Advanced Flow Monitoring').click();
  await expectAccessible(page);
  const first = page.getByRole('group', { name: /^If water flows for more than/ });
  await first.getByLabel('Send an email alert').check();
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('Please enter a valid duration.');
  await button(page, 'Close').click();
  await first.getByLabel(/min$/).fill('20');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('Operation succeeded!');
  await button(page, 'Close').click();
  // Only the minutes were filled in: 20 gives sdm 20, and the untouched seconds are stored as sds
  // 0. The ticked email box becomes sde.
  expect(await lawn()).toMatchObject({ sdm: 20, sds: 0, sde: true });
});

test('two further addresses hear of alerts', async ({ page }) => {
  const { account } = await openLawn(page);
  await button(page, 'Edit: Fault Alert Email Addresses').click();
  await page.getByLabel('Email address 2').fill('ann@example');
  await button(page, 'Save').click();
  await expect(page.getByText('Invalid email address 2')).toBeVisible();
  // The spaces around the address are deliberate; the record must hold it without them.
  await page.getByLabel('Email address 2').fill(' ann@example.com ');
  await button(page, 'Save').click();
  // Given an array, toContainText looks for a list item for each text, in this order.
  await expect(page.getByRole('listitem')).toContainText(['meadow', 'ann@example.com', '(Your invitee)']);
  expect((await account.tree()).nexora[0].email2).toBe('ann@example.com');
});

test('water is counted in gallons, and has a price', async ({ page }) => {
  const { account } = await openLawn(page);
  await button(page, 'Back').click();
  await button(page, 'Settings').click();
  await button(page, /^Volume Unit/).click();
  await page.getByRole('radio', { name: /^Gallon/ }).click();
  await button(page, /^Currency Symbol/).click();
  await page.getByRole('radio', { name: '€' }).click();
  await button(page, 'Back').click();
  await expect(page.getByText('GPM')).toBeVisible();
  await button(page, 'Gateway details').click();
  await button(page, 'Edit: Water Rate').click();
  await page.getByLabel('Water Rate *').fill('2,75');
  await button(page, 'Save').click();
  await expect(page.getByText('€2.75')).toBeVisible();
  // Without exact, this label would also match the field "Water Rate *", as labels are matched by
  // substring.
  await page.getByLabel('Water Rate', { exact: true }).selectOption('per 1000 gallons');
  // The reload would otherwise race the command, and the page could come back with the old unit.
  await account.arrivalOf('editCu');
  await page.reload();
  await button(page, 'Gateway details').click();
  // The option chosen by its text has the value 0. Finding it after the reload shows that the
  // choice was stored and not just kept by the page.
  await expect(page.getByLabel('Water Rate', { exact: true })).toHaveValue('0');
  await expectAccessible(page);
});
