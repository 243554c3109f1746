import AxeBuilder from '@axe-core/playwright';
import { expect, test, type Page } from '@playwright/test';
import { accountOf, MINUTE } from './fixtures/browser/cloud.ts';
import { openSmallGarden } from './fixtures/browser/gardens.ts';
import { whileClockStands } from './fixtures/browser/phone.ts';
import { button, card, endAnimations, expectNoPopUp, popUp } from './fixtures/browser/screen.ts';

/** A device hears a command within this time. */
const SLEEP = 15_000;

type Account = ReturnType<typeof accountOf>;

/** The small garden, at the card of one of its devices. */
async function openGarden(page: Page, name: 'Lawn' | 'Hedge') {
  const { account, gateway, device } = await openSmallGarden(page);
  await button(page, name).first().click();
  return { account, gateway, device: device(name) };
}

/** Closes the notice that says how long the device may take, and waits for it. */
async function untilHeard(page: Page, account: Account, notice: string) {
  await expect(popUp(page)).toContainText(notice);
  await button(page, 'OK').click();
  await account.advance(page, SLEEP);
}

test('two taps make water run until its time is over', async ({ page }) => {
  const { account } = await openGarden(page, 'Hedge');
  await button(card(page), 'ON').click();
  await account.holdTime();
  await button(popUp(page), 'Activate').click();
  await expect(card(page)).toContainText('Instant watering ON activated');
  await expect(card(page)).not.toContainText('Watering in progress');

  await untilHeard(page, account, 'Watering will start in 15 seconds.');
  await account.advance(page, 2 * MINUTE);
  await expect(card(page)).toContainText(/Watering in progress\s*2 min\s*\d+ s\s*\/ 5 min/);
  await account.advance(page, 3 * MINUTE);
  await expect(card(page)).toContainText('Instant watering OFF activated');
  await expect(card(page)).not.toContainText('Watering in progress');
});

test('names of any length leave the way free to ON and OFF on a small phone', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  const { account, gateway, device } = await openGarden(page, 'Hedge');
  const named = { result: 'Succeed', gMacaddr: gateway.macaddr, name: 'Meadow'.repeat(250) };
  const address = { gIndex: '0', device: 'pendravel', tMacaddr: device.macaddr } as const;
  await account.push('editNexoraName-res', named);
  await account.push('editPendravelName-res', { ...named, ...address });
  await expect(card(page)).toContainText(named.name);

  await button(card(page), 'ON').click();
  await button(popUp(page), 'Activate').click();
  await button(popUp(page), 'OK').click();
  await button(card(page), 'OFF').click();
  await expect.poll(() => account.arrivalOf('activateManualMode')).toMatchObject({ action: false });
});

test('a duration of one’s own can be typed at once, and Enter starts it', async ({ page }) => {
  await openGarden(page, 'Hedge');
  await button(card(page), 'ON').click();
  await popUp(page).getByLabel('Duration').selectOption('Self-defined');
  await expect(popUp(page).getByLabel('Duration, min')).toBeFocused();
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  await expect(card(page)).toContainText(/Instant watering ON activated\s*7 min/);
});

test('a double tap opens one dialog, and a dialog that slides out is deaf and keeps its words', async ({ page }) => {
  const { account, gateway, device } = await openGarden(page, 'Hedge');
  await button(card(page), 'ON').dblclick();
  await button(popUp(page), 'Activate').focus();
  await expect(page.locator('.bv-layer')).toHaveCount(1);
  const dialog = page.locator('.bv-layer').first();
  await whileClockStands(page, async () => {
    await page.keyboard.press('Enter');
    // After a few quiet seconds the link first asks the server, and then needs a timer to send the order.
    await page.clock.runFor(1);
    await expect(card(page)).toContainText('Instant watering ON activated');

    await dialog.locator('button.confirm').focus();
    await page.keyboard.press('Enter');
    const renamed = { gMacaddr: gateway.macaddr, tMacaddr: device.macaddr, name: 'Roses' } as const;
    await account.push('editPendravelName-res', { result: 'Succeed', gIndex: '0', device: 'pendravel', ...renamed });
    await expect(card(page)).toContainText('Roses');
    await expect(dialog).toContainText('Hedge');
  });
  await button(page, 'OK').click();
  await expectNoPopUp(page);
  const { commands } = await account.received();
  expect(commands.filter(({ command }) => command === 'activateManualMode')).toHaveLength(1);
});

test('water runs by volume while a plan is active, and the device returns to its plan', async ({ page }) => {
  const { account } = await openGarden(page, 'Lawn');
  await expect(card(page)).toContainText('7-day mode activated');
  await button(card(page), 'OFF').click();
  await expect(popUp(page)).toContainText('To stop a watering plan, use the "Pause" button.');
  await button(page, 'Close').click();

  await button(card(page), 'ON').click();
  await page.getByLabel('By Volume').check();
  const volume = page.getByLabel('Volume, L');
  await volume.fill('1,000');
  await expect(volume).toHaveValue('1000');
  await volume.fill('6.4');
  await button(popUp(page), 'Activate').click();
  await expect(popUp(page)).toContainText('Failsafe value cannot be empty.');
  await button(page, 'Close').click();
  await page.getByLabel('Failsafe, min').fill('10');
  await account.holdTime();
  await button(popUp(page), 'Activate').click();
  await untilHeard(page, account, 'Watering will start in 15 seconds.');
  await account.advance(page, MINUTE);
  await expect(card(page)).toContainText(/Watering in progress.*3\.\d\d L\s*\/ 6\.4 L/);
  await expect(card(page)).toContainText(/Instant watering ON activated.*Water 6\.4 L/);
  await account.advance(page, MINUTE);
  await expect(card(page)).toContainText('7-day mode activated');
});

test('water runs several times with pauses', async ({ page }) => {
  const { account } = await openGarden(page, 'Hedge');
  await button(card(page), 'ON').click();
  await button(popUp(page), 'Multiple').click();
  await page.getByLabel('Name 1').fill('Beans');
  await page.getByLabel('Duration 1').fill('1');
  await page.getByLabel('Duration 2').fill('2');
  await page.keyboard.press('Enter');
  const refusal = page.getByText('Off duration needs to be between 1 and 1439 minutes.');
  await expect(refusal).toBeVisible();
  await page.getByLabel('OFF 1').fill('1');
  await expect(refusal).toBeHidden();
  await button(popUp(page), 'Add a watering').click();
  await page.getByLabel('OFF 2').fill('30');
  await page.getByLabel('Duration 3').fill('60');
  await button(popUp(page), 'Remove the last watering').click();
  await expect(page.getByLabel('OFF 2')).toHaveValue('');
  await account.holdTime();
  await button(popUp(page), 'Activate').click();
  await untilHeard(page, account, 'Watering will start in 15 seconds.');
  await expect(card(page).locator('.waters')).toContainText(['Beans', '1', '1']);
  await account.advance(page, MINUTE);
  await expect(card(page)).not.toContainText('Watering in progress');
  await expect(card(page).locator('.waits')).toContainText(['2', '2', '--']);
  await account.advance(page, MINUTE);
  await expect(card(page)).toContainText(/Watering in progress.*\/ 2 min/);
  await account.advance(page, 2 * MINUTE);
  await expect(card(page)).toContainText('Instant watering OFF activated');
});

test('pulses save water, and one tap stops them', async ({ page }) => {
  const { account } = await openGarden(page, 'Hedge');
  await button(card(page), 'ON').click();
  await page.getByLabel('ECO Off').click();
  await expect(popUp(page)).toContainText('Saves water by repeatedly opening and closing the valve');
  await button(page, 'Close').click();
  await page.getByLabel('Valve Off, min').fill('0');
  await page.getByLabel('Valve Off, s').fill('30');
  await endAnimations(page);
  expect((await new AxeBuilder({ page }).analyze()).violations).toEqual([]);
  await account.holdTime();
  await button(popUp(page), 'Activate').click();
  await untilHeard(page, account, 'Watering will start in 15 seconds.');
  await account.advance(page, 2 * MINUTE);
  await expect(card(page)).toContainText(/Next watering cycle starts in\s*0 min\s*\d+ s/);
  await account.advance(page, MINUTE / 2);
  await expect(card(page)).toContainText('Watering in progress');

  await button(card(page), 'OFF').click();
  await page.getByLabel("Don't show again").check();
  await untilHeard(page, account, 'Watering Off instruction has been issued. Watering will stop in 15 seconds.');
  await expect(card(page)).not.toContainText('Watering in progress');
  await expect(card(page)).toContainText('Instant watering OFF activated');

  await expectNoPopUp(page);
  await button(card(page), 'ON').click();
  await expect(page.getByLabel('ECO On')).toBeChecked();
  await expect(page.getByLabel('Valve Off, s')).toHaveValue('30');
});

test('whatever keeps water from running has its message', async ({ page }) => {
  const { account, gateway, device } = await openGarden(page, 'Hedge');
  const activate = () => button(popUp(page), 'Activate').click();
  await button(card(page), 'ON').click();
  await account.refuse('activateManualMode', 'gNotMatch');
  await activate();
  await expect(popUp(page)).toContainText('Please log out and sign in to try again. (gNotMatch)');
  await button(page, 'Close').click();

  const report = { gId: gateway.macaddr, tId: device.macaddr, t: device.tType! };
  await account.push('battery', { ...report, battery: 1300 });
  await button(page, 'OK').click();
  await button(card(page), 'ON').click();
  await activate();
  await expect(popUp(page)).toContainText('The battery level in this device is too low to operate the valve.');
  await button(page, 'Close').click();

  await account.setOnline(gateway.macaddr, false);
  await expect(card(page)).toContainText('Not available');
  await activate();
  await expect(popUp(page)).toContainText('Your Gateway is offline. Message delivery failed.');
  const { commands } = await account.received();
  expect(commands.filter(({ command }) => command === 'activateManualMode')).toHaveLength(1);
});

test('after a lost reply, a start from another phone shows on the card only', async ({ page }) => {
  const { account, gateway, device } = await openGarden(page, 'Hedge');
  await button(card(page), 'ON').click();
  await account.loseReply('activateManualMode');
  await button(popUp(page), 'Activate').click();
  await account.arrivalOf('activateManualMode');
  await account.advance(page, 20_000);
  await expect(popUp(page)).toContainText('Message delivery failed due to network problem.');
  await button(page, 'Close').click();

  const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0 };
  const order = { action: true, duration: 12.3, ...eco, doBackSwitch: true, susFlag: false, wType: 'd' } as const;
  await account.send('activateManualMode', { gId: gateway._id, tId: device.macaddr, ...order });
  await expect(card(page)).toContainText(/Instant watering ON activated\s*12 min 30 s/);
  await account.advance(page, SLEEP + MINUTE);
  await expect(card(page)).toContainText(/Watering in progress\s*1 min\s*\d+ s\s*\/ 12 min 30 s/);
  await expectNoPopUp(page);
});
