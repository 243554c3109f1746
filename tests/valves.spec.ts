import { expect, test, type Page } from '@playwright/test';
import { accountOf, newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, card, expectAccessible, expectNoPopUp, popUp, unfold } from './fixtures/browser/screen.ts';

/** Opens the page of a device in the orchard on what is known of it. */
async function openInOrchard(page: Page, name: string) {
  const account = await signInAnew(page);
  await button(page, 'Select Gateway').click();
  await page.getByRole('radio', { name: 'Orchard' }).click();
  await button(page, name).first().click();
  await button(card(page), name).click();
  return account;
}

test('a master valve opens with its zone valve, until it is none any more', async ({ page }) => {
  const { others } = await newAccount('invitee');
  const account = accountOf(others[0].name);
  await signIn(page, others[0]);
  const configure = async () => {
    await button(card(page), /^Create/).click();
    await unfold(button(page, /Master Valve Mode$/));
    await button(page, 'Configure').click();
  };
  await button(page, 'Hedge').first().click();
  await configure();
  await expect(button(popUp(page), 'Deactivate')).toBeDisabled();
  await button(popUp(page), 'Activate').click();
  await expect(popUp(page)).toContainText('At least one valve needs to be selected');
  await button(popUp(page), 'Close').click();
  await page.getByRole('checkbox', { name: 'Lawn' }).check();
  await expectAccessible(page);
  await button(popUp(page), 'Activate').click();
  await expect(popUp(page)).toContainText('anti-freeze protection cannot be applied');
  await button(popUp(page), 'Close').click();
  await expect(card(page)).toContainText(/Master valve mode activated.*Lawn/);

  await button(page, 'Lawn').first().click();
  await button(card(page), 'ON').click();
  await button(popUp(page), 'Activate').click();
  await button(page, 'OK').click();
  await button(page, 'Hedge').first().click();
  await account.advance(page, 31_000);
  await expect(card(page)).toContainText('Manual watering');

  await configure();
  await expect(button(popUp(page), 'Activate')).toBeDisabled();
  await button(popUp(page), 'Deactivate').click();
  await button(page, 'Yes').click();
  await expect(card(page)).toContainText('No watering plan activated');
});

test('the pulse of a valve keeps to its limits, and stays as it is when the server refuses', async ({ page }) => {
  const account = await openInOrchard(page, 'Pear trees');
  const edit = button(page, /^Edit: Pulse width for closing valve/);
  await edit.click();
  const field = popUp(page).getByLabel('Solenoid Pulse Width');
  await expect(field).toHaveValue('100');
  await field.fill('19');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('The minimum value is 20.');
  await field.fill('80');
  await account.refuse('setPulseWidth', 'tNotMatch');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('(tNotMatch)');
  await button(popUp(page), 'Close').click();
  await expect(page.getByText('Pulse width for closing valve: 100 ms')).toBeVisible();

  await edit.click();
  await field.fill('80');
  await button(page, 'Save').click();
  await expect(popUp(page)).toContainText('Please wait 1 minute for changes to take effect.');
  await button(popUp(page), 'Close').click();
  await expect(page.getByText('Pulse width for closing valve: 80 ms')).toBeVisible();
  await page.getByRole('radio', { name: /F6/ }).check();
  await expect(page.getByText('Solenoid Pulse Width')).toBeHidden();
});

test('protection against frost is set for all outlets of a device', async ({ page }) => {
  const account = await openInOrchard(page, 'Balcony');
  await button(page, 'Edit: Smart Anti-Freeze Protection').click();
  await page.getByLabel(/detects that the ambient temperature drops below$/).selectOption('3 °C');
  await button(page, 'Preview').click();
  await expect(popUp(page)).toContainText(/At -1\s°C →\s*10 x 1.2 x 1.2 =\s*14 s/);
  await page.getByLabel(/^Since this is a multi-zone/).selectOption('Zone 2');
  await expect(popUp(page)).toContainText('(Balcony)');
  await expectAccessible(page);
  await account.refuse('editSafp', 'gNotMatch');
  await button(popUp(page), 'Submit').click();
  await expect(popUp(page)).toContainText('gNotMatch');
  await button(popUp(page), 'Close').click();
  await button(popUp(page), 'Submit').click();
  await expectNoPopUp(page);
  await expect(page.getByText(/temperature drops below 3\s°C/)).toBeVisible();
  await expect(page.getByText(/Zone 2 \(Balcony\)/)).toBeVisible();
});

test('a form closes with its device when another phone removes that', async ({ page }) => {
  const account = await openInOrchard(page, 'Balcony');
  await button(page, 'Edit: Smart Anti-Freeze Protection').click();
  await expect(button(page, 'Preview')).toBeVisible();
  const { macaddr: gMacaddr, pendravel } = (await account.tree()).nexora[1];
  const tMacaddr = pendravel!.at(-1)!.macaddr.slice(0, 16);
  await account.send('removePendravel', { gMacaddr, tMacaddr, gIndex: 1, tIndex: 6, t: 27 } as never);
  await button(popUp(page), 'Close').click();
  await expectNoPopUp(page);
  await expect(button(page, 'Apple trees').first()).toBeVisible();
});
