import { expect, test, type Locator, type Page } from '@playwright/test';
import { MINUTE } from './fixtures/browser/cloud.ts';
import { addSlot } from './fixtures/browser/editor.ts';
import { enterAtHome, knownAtHome } from './fixtures/browser/home-network.ts';
import { button, card, cardNamed, expectNoPopUp, popUp, unfold } from './fixtures/browser/screen.ts';

/** The page of the first gateway, at 09:00 by its clock on an odd date; without its server if it is `cutOff`. */
async function openGarden(page: Page, { cutOff = false } = {}) {
  const account = await knownAtHome(page, 'garden', 1, { sleepTime: 0 });
  const [gateway] = (await account.tree()).nexora;
  if (cutOff) {
    await account.setOnline(gateway.macaddr, false);
    await page.route('**/get-gateways?*', (route) => route.abort());
    await page.routeWebSocket('**/socket.io/**', (socket) => void socket.close());
  }
  await enterAtHome(page);
  return { account, gateway };
}

async function openMode(page: Page, device: string, id: string): Promise<Locator> {
  await button(cardNamed(page, device), 'Work Mode').click();
  const section = page.locator(`#${id}`);
  await unfold(section.getByRole('button').first());
  return section;
}

async function expectTold(page: Page, text: string): Promise<void> {
  await expect(popUp(page)).toContainText(text);
  await button(page, 'Close').click();
  await expectNoPopUp(page);
}

const plans: [id: string, success: string, choose?: (page: Page) => Promise<unknown>][] = [
  ['delayMode', 'Calendar Mode has been activated.'],
  ['timerMode', 'Plan 1 has been activated.', (page) => page.getByLabel('Start Day').selectOption('Monday')],
  [
    'oddEvenMode',
    'The plan for odd days has been activated.',
    (page) => page.getByLabel('Odd Dates', { exact: true }).check(),
  ],
  ['intervalMode', 'Watering every 2 days, starting on'],
  ['monthMode', 'only the present month', (page) => page.getByLabel('Month', { exact: true }).selectOption('June')],
];

for (const [index, [id, success, choose]] of plans.entries()) {
  const cutOff = index % 2 === 1;

  test(`a plan of ${id} reaches its device ${cutOff ? 'without' : 'beside'} the server`, async ({ page }) => {
    const { account } = await openGarden(page, { cutOff });
    await button(await openMode(page, 'Strawberries', id), 'Create Watering Plan').click();
    await choose?.(page);
    await addSlot(page, '09:20', '5');
    await button(page.getByRole('contentinfo'), 'Activate').click();
    if (id === 'intervalMode') await button(popUp(page), 'Activate').click();
    await expectTold(page, success);
    await expect(cardNamed(page, 'Strawberries')).toContainText('09:20');

    await account.advance([], 18 * MINUTE);
    expect(await account.openValves()).not.toContain('Strawberries');
    await account.advance([], 3 * MINUTE);
    expect(await account.openValves()).toContain('Strawberries');
  });
}

test('without the server a device waters at once in pulses, and stops after the gateway has hung up', async ({
  page,
}) => {
  const { account, gateway } = await openGarden(page, { cutOff: true });
  const isOpen = async () => (await account.openValves()).includes('Vegetable patch');
  const section = await openMode(page, 'Vegetable patch', 'manualMode');
  await section.getByText('OFF', { exact: true }).click();
  await section.getByLabel('Duration').selectOption('10 min');
  await section.getByText('ECO Off').click();
  await expectTold(page, 'Saves water by repeatedly');
  await section.getByLabel('Valve On, min').fill('12');
  await section.getByLabel('Valve On, min').blur();
  await expectTold(page, 'should not be longer than the watering duration');
  // The refused field has the cursor again, but the user may want to correct the duration instead.
  await section.getByLabel('Duration').focus();
  await section.getByLabel('Valve On, min').fill('1');
  await button(section, 'Activate').click();
  await expectTold(page, 'Watering will start in 15 seconds.');
  expect((await account.homeNetwork.heard(gateway.macaddr)).at(-1)).toMatch(/"slots":\["9,\d,2,1,10,2,2",/);
  await expect.poll(isOpen).toBe(true);
  await account.advance([], 2 * MINUTE);
  expect(await isOpen()).toBe(false);
  await account.advance([], 2 * MINUTE);
  expect(await isOpen()).toBe(true);

  await account.homeNetwork.hangUp(gateway.macaddr);
  await openMode(page, 'Vegetable patch', 'manualMode');
  await section.getByText('ON', { exact: true }).click();
  await button(section, 'Activate').click();
  await expectTold(page, 'Watering will stop in 15 seconds.');
  await expect.poll(isOpen).toBe(false);

  await button(page, 'Pause All Devices').click();
  await button(page, 'Yes').click();
  await expectTold(page, 'Your Gateway is offline');
});

test('all devices pause and resume, also one watered by hand, but for one whose plan the server has not heard of', async ({
  page,
}) => {
  const { account, gateway } = await openGarden(page);
  await account.homeNetwork.behave(gateway.macaddr, { secretive: true });
  await button(await openMode(page, 'Strawberries', 'timerMode'), 'Create Watering Plan').click();
  await addSlot(page, '18:00', '5');
  await button(page.getByRole('contentinfo'), 'Activate').click();
  await expectTold(page, 'has been activated');

  await button(page, 'Pause All Devices').click();
  await button(page, 'Yes').click();
  await expectTold(page, 'cannot be paused from here: Strawberries. All others have been paused.');
  await expect(cardNamed(page, 'Vegetable patch')).toContainText('Paused');
  await expect.poll(() => account.openValves()).not.toContain('Front lawn');

  await account.advance(page, 2 * MINUTE);
  const section = await openMode(page, 'Vegetable patch', 'manualMode');
  await expect(page.locator('#timerMode').getByRole('img', { name: 'Paused' })).toBeVisible();
  await section.getByText('OFF', { exact: true }).click();
  await button(section, 'Activate').click();
  await expectTold(page, 'Watering will start in 15 seconds.');
  await expect.poll(() => account.openValves()).toContain('Vegetable patch');
  await account.advance(page, 6 * MINUTE);
  expect(await account.openValves()).not.toContain('Vegetable patch');

  await page.goto('/');
  await expect(card(page)).toContainText('Paused');

  await enterAtHome(page);
  await expect(cardNamed(page, 'Hedge')).toContainText('Paused indefinitely since');
  await button(page, 'Resume All Devices').click();
  await button(page, 'Yes').click();
  // The app's own page has paused this one.
  await expectTold(page, 'cannot be ended from here: Hedge. All others have been resumed.');
  await expect(cardNamed(page, 'Vegetable patch')).toContainText('Summer beds');
  await expect(cardNamed(page, 'Strawberries')).toContainText('18:00');
  await expect.poll(() => account.openValves()).toContain('Front lawn');
});

test('a plan finds its own gateway after two have swapped addresses, and a refusal changes nothing', async ({
  page,
}) => {
  const account = await knownAtHome(page, 'garden', 2);
  const [cottage, orchard] = (await account.tree()).nexora.map(({ macaddr }) => macaddr);
  await enterAtHome(page);
  await account.homeNetwork.swapAddresses(cottage, orchard);
  await account.homeNetwork.behave(cottage, { refusing: true });
  await button(await openMode(page, 'Vegetable patch', 'manualMode'), 'Activate').click();
  await expectTold(page, 'try again');
  await expect(page.locator('#timerMode').getByRole('img', { name: 'Active' })).toBeVisible();
  // The page may have read its gateway once more in between.
  expect((await account.homeNetwork.heard(cottage)).join()).toContain('setPnWkMode');
  expect(new Set(await account.homeNetwork.heard(orchard))).toEqual(new Set(['{"head":"getGwInfo"}']));
});

test('a stop that the gateway does not answer is told as failed, and the next one gets through', async ({ page }) => {
  const { account, gateway } = await openGarden(page, { cutOff: true });
  const section = await openMode(page, 'Front lawn', 'manualMode');
  await section.getByText('ON', { exact: true }).click();
  await account.homeNetwork.behave(gateway.macaddr, { silent: true });
  await button(section, 'Activate').click();
  await expect.poll(async () => (await account.homeNetwork.heard(gateway.macaddr)).at(-1)).toContain('getGwInfo');
  await page.clock.runFor(10_000);
  await expectTold(page, 'The Gateway does not answer');
  expect(await account.openValves()).toContain('Front lawn');

  await account.homeNetwork.behave(gateway.macaddr, { silent: false });
  await button(section, 'Activate').click();
  await expectTold(page, 'Watering will stop in 15 seconds.');
  await expect.poll(() => account.openValves()).not.toContain('Front lawn');
});
