/*
 * Changes gateways and devices through their panels: names, order, visibility, parameters, the
 * network drawing, place and channel. After a change, the tests compare the screen with the tree
 * that the server holds, or with a second phone. Refusals are planted through the account object
 * before the step they are to hit, and hit one request, so the same step succeeds when repeated.
 * Where the app waits for a gateway, the test holds the time and moves it on itself.
 */
import { expect, test, type Page } from '@playwright/test';
import { newAccount } from './fixtures/browser/cloud.ts';
import { openSmallGarden, signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import {
  button,
  cardNamed,
  expectAccessible,
  expectNoPopUp,
  popUp,
  shownPanel,
  title,
} from './fixtures/browser/screen.ts';

/**
 * Takes the first match, since other buttons can begin with the same word, as Gateway and Gateway
 * details do.
 */
const section = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) }).first();

test('a new name shows everywhere, on all phones of the account', async ({ page, browser }) => {
  const account = await newAccount();
  // A context of its own stands for a second phone signed in to the same account.
  const other = await (await browser.newContext()).newPage();
  await signIn(other, account.signIn);
  await expect(button(other, 'Rose bed').first()).toBeVisible();
  await signIn(page, account.signIn);
  await button(page, 'Front lawn').last().click();
  await button(page, 'Edit: Name').click();
  const field = page.getByLabel('Name *');
  // One character too many: of 21 the field keeps 20 and says that the limit was exceeded.
  await field.fill('芝'.repeat(21));
  await expect(field).toHaveValue('芝'.repeat(20));
  await expect(page.getByText('exceeded the maximum limit')).toBeVisible();
  await expectAccessible(page);
  await field.fill(' Back lawn ');
  await field.press('Enter');
  await expect(title(page, 'Back lawn')).toBeVisible();
  await button(page, 'Back').click();
  await expect(button(page, 'Back lawn').first()).toBeVisible();
  // The other phone has not been reloaded, so the new name must have been sent to it.
  await expect(button(other, 'Back lawn').first()).toBeVisible();
});

test('a name that the server refuses is not lost', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Gateway details').click();
  await button(page, 'Edit: Name').click();
  const field = page.getByLabel('Name *');
  // Only the first save is refused. The second one, with the same text, goes through at the end of
  // the test.
  await account.refuse('editNexoraName', 'gUpdateError');
  await field.fill('Rose Cottage');
  await field.press('Enter');
  await expect(page.getByText(/Error code: gUpdateError$/)).toBeVisible();
  await button(page, 'Close').click();
  // The title goes back to the old name, which the server still holds, while the refused text
  // waits in the field for the next try.
  await expect(title(page, 'Willow Cottage Details')).toBeVisible();
  await expectNoPopUp(page);
  await button(page, 'Edit: Name').click();
  await expect(field).toHaveValue('Rose Cottage');
  await button(page, 'Save').click();
  await expect(title(page, 'Rose Cottage Details')).toBeVisible();
});

test('gateways are put in order by buttons', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Settings').click();
  await section(page, 'Gateway').click();
  await button(page, 'Rearrange Gateways').click();
  await button(page, 'Move Allotment up').click();
  await expectAccessible(page);
  await button(page, 'Submit').click();
  await expect(page.getByText('Gateways have been rearranged successfully.')).toBeVisible();
  // Allotment was third, so one step up puts it before Orchard, and Willow Cottage stays first.
  expect((await account.tree()).nexora.map(({ name }) => name)).toEqual(['Willow Cottage', 'Allotment', 'Orchard']);
});

test('devices are put in order by dragging', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Settings').click();
  await section(page, 'Watering Device').click();
  await button(page, 'Rearrange Devices').first().click();
  const handles = page.locator('ion-reorder');
  // Hovering scrolls the list into view. The boxes must be measured after that, because the mouse
  // below works with bare screen positions.
  await handles.first().hover();
  const [from, to] = [await handles.nth(0).boundingBox(), await handles.nth(2).boundingBox()];
  await page.mouse.move(from!.x + 20, from!.y + 20);
  await page.mouse.down();
  // The drag goes in small steps, as the list has to see the pointer pass over the rows between.
  // It ends 30 pixels below the top of the third handle, beyond the point reached by the first
  // move.
  await page.mouse.move(to!.x + 20, to!.y + 10, { steps: 8 });
  await page.mouse.move(to!.x + 20, to!.y + 30, { steps: 4 });
  await page.mouse.up();
  // Makes sure that the row has settled in third place before the order is submitted.
  await expect(page.locator('ion-reorder-group .name').nth(2)).toHaveText('Front lawn');
  await button(page, 'Submit').click();
  await expect(page.getByText('Devices have been rearranged successfully.')).toBeVisible();
  const [{ pendravel = [] }] = (await account.tree()).nexora;
  // Only the first three are compared: Front lawn has gone from first to third, and the two it
  // passed have each moved up by one.
  expect(pendravel.slice(0, 3).map(({ name }) => name)).toEqual(['Rose bed', 'Greenhouse', 'Front lawn']);
});

test('a hidden device leaves the list, and comes back', async ({ page }) => {
  await signInAnew(page);
  // Looked up anew at each use, so the same locator proves the device present, then gone, then
  // back.
  const greenhouse = button(page, 'Greenhouse');
  await expect(greenhouse.first()).toBeVisible();
  await button(page, 'Settings').click();
  await section(page, 'Watering Device').click();
  // This device cannot be hidden as it is: the answer asks to deactivate or delete something
  // first. Greenhouse, tried next, is hidden without objection.
  await button(page, 'Hide Device: Vegetable patch').click();
  await button(page, 'Submit').click();
  await expect(page.getByText(/^Please deactivate or delete/)).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Hide Device: Greenhouse').click();
  await button(page, 'Submit').click();
  await expect(button(page, 'Show Greenhouse again')).toBeVisible();
  await button(page, 'Back').click();
  await expect(title(page, 'Willow Cottage')).toBeVisible();
  // Counts to zero and does not just ask for hidden, so no button of that name may remain even out
  // of sight.
  await expect(greenhouse).toHaveCount(0);
  await button(page, 'Settings').click();
  await section(page, 'Watering Device').click();
  await button(page, 'Show Greenhouse again').click();
  await expect(button(page, 'Hide Device: Greenhouse')).toBeVisible();
  await button(page, 'Back').click();
  await expect(greenhouse.first()).toBeVisible();
});

test('a hidden device that waters is found, and stopped', async ({ page }) => {
  const { account, gateway, device } = await openSmallGarden(page);
  const { macaddr: tMacaddr } = device('Hedge');
  const who = { userId: (await account.tree())._id, userList: '' };
  const place = { gMacaddr: gateway.macaddr, tMacaddr, gIndex: 0, tIndex: 1 };
  // Hides the device by a message straight to the server, without a visit to the settings. The
  // list on the open page has to follow.
  await account.send('hideDevice', { ...place, field: 'hide', value: true, ...who });
  await expect(button(page, 'Hedge')).toHaveCount(0);

  const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0 };
  const order = { gId: gateway._id, tId: tMacaddr, action: true, duration: 10, wType: 'd', ...eco } as const;
  await account.send('activateManualMode', { ...order, doBackSwitch: true, susFlag: false });
  await button(page, 'Devices Currently Watering').click();
  // The device is not in the list any more, so the pop-up of those now watering is the way to its
  // card. The name is not matched exactly here, so the button may hold more text.
  await popUp(page).getByRole('button', { name: 'Hedge' }).click();
  await button(cardNamed(page, 'Hedge'), 'OFF').click();
  await button(page, 'OK').click();
  // Gives the order to stop 20 seconds of the app's time to take effect before the valves are
  // counted.
  await account.advance(page, 20_000);
  expect(await account.openValves()).toEqual([]);
  await expect(cardNamed(page, 'Hedge')).toBeVisible();
});

test('a refused parameter of a device returns to what was, and the button takes a sound time', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Vegetable patch').first().click();
  // Two buttons bear the device's name by now. The first has been clicked already, and the last
  // one leads on to its parameters.
  await button(page, 'Vegetable patch').last().click();
  const stop = page.getByRole('switch', { name: /^Stop executing watering schedule/ });
  await account.refuse('editPnp', 'tUpdateError');
  // A plain click, because check() would fail as soon as the refusal turns the switch back.
  await stop.click();
  await expect(page.getByText(/Error code: tUpdateError$/)).toBeVisible();
  await button(page, 'Close').click();
  await expect(stop).not.toBeChecked();
  await stop.click();
  await expect(stop).toBeChecked();

  await page.getByRole('radio', { name: 'Work Mode' }).click();
  await button(page, /^Manual On\/Off/).click();
  // The button shows the present value, 60, and opens the field to change it.
  await button(page, '60').click();
  // One above the limit: 1440 is turned down with a message, and 45 is then accepted and shown on
  // the button.
  await page.getByLabel('Duration *').fill('1440');
  await button(page, 'Save').click();
  await expect(page.getByText('The maximum value is 1439.')).toBeVisible();
  await page.getByLabel('Duration *').fill('45');
  await button(page, 'Save').click();
  await expect(button(page, '45')).toBeVisible();
  await button(page, 'Disabled').click();
  await expectAccessible(page);
  await page.getByRole('radio', { name: /^Partially enable/ }).click();
  await expect(button(page, 'Partially enabled')).toBeVisible();
});

test('the network of a gateway is drawn, live, and its nodes stay where they are put', async ({ page }) => {
  const account = await signInAnew(page);
  await button(page, 'Settings').click();
  await section(page, 'Watering Device').click();
  await button(page, 'Device Topology Graph: Orchard').click();
  const drawing = page.getByRole('img', { name: /^Device Topology Graph/ });
  // The drawing writes name and signal as one text, so a label can be found only while its signal
  // stays the same.
  const label = (text: string) => drawing.getByText(text);
  const pots = label('Terrace pots (-62 dBm)');
  await expect(pots).toBeVisible();
  await expectAccessible(page);

  const before = (await pots.boundingBox())!;
  // The mouse takes hold 22 pixels to the left of the label, at half its height, where the node
  // itself is drawn.
  await page.mouse.move(before.x - 22, before.y + before.height / 2);
  await page.mouse.down();
  await page.mouse.move(before.x + 20, before.y + 20, { steps: 5 });
  await page.mouse.up();
  const [, orchard] = (await account.tree()).nexora;
  const terrace = orchard.pendravel!.find(({ name }) => name === 'Terrace pots')!;
  // The report names the device by the first 16 characters of its address, not by the whole.
  const report = { gId: orchard.macaddr, tId: terrace.macaddr.slice(0, 16), t: terrace.tType! };
  await account.push('signalRSSI', { ...report, signal: 77 });
  // A new locator is needed, since the text now ends in another number: a reported 77 is written
  // as -77 dBm.
  const moved = label('Terrace pots (-77 dBm)');
  await expect(moved).toBeVisible();
  // The node was pulled 42 pixels to the right, from 22 before the label to 20 after its start.
  // More than 30 must remain after the redraw, which leaves some slack but would reveal a node put
  // back in its old place.
  expect((await moved.boundingBox())!.x).toBeGreaterThan(before.x + 30);

  await button(page, 'Refresh').click();
  await expect(button(page, 'Refresh')).toBeVisible();
  await account.setOnline(orchard.macaddr, false);
  await expect(page.getByText(/^The gateway is currently offline/)).toBeVisible();
});

test('a setting of a gateway restarts it; another place gives it another clock', async ({ page, context }) => {
  // Permission and position are set before the app opens, so that the browser can answer without
  // asking.
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ latitude: 47.1, longitude: 15.4 });
  const account = await newAccount();
  await signIn(page, account.signIn);
  await button(page, 'Gateway details').click();
  const lights = page.getByRole('switch', { name: /^After the gateway operates normally/ });
  // From here on time moves only by advance(), so the short spell without connection cannot slip
  // by unseen.
  await account.holdTime();
  await lights.click();
  await expect(page.getByText('The gateway is restarting. Please wait for a moment.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(lights).toBeChecked();
  await account.advance(page, 6000);
  // Looks in the panel on screen alone, as a search by text would also find the same words in a
  // panel that is covered.
  await expect(shownPanel(page).getByText('Not connected', { exact: true })).toBeVisible();
  await account.advance(page, 10_000);
  // 16 seconds after the restart the gateway is back. The match is exact, or Not connected would
  // satisfy it too.
  await expect(page.getByText('Connected', { exact: true })).toBeVisible();

  await button(page, 'Edit: Geolocation').click();
  await expect(page.getByText('Graz, Styria, Austria')).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Save').click();
  await expectNoPopUp(page);
  await expect(page.getByText('Graz, Styria, Austria')).toBeVisible();
  // The offset is in seconds: 3600 is one hour ahead of UTC, the standard time of the new place,
  // with nothing added for summer time.
  expect((await account.tree()).nexora[0]).toMatchObject({ rawOffset: 3600, dstOffset: 0 });
});

test('a scan rates the channels of a gateway, and a better one can be set', async ({ page }) => {
  const account = await newAccount();
  await signIn(page, account.signIn);
  await button(page, 'Gateway details').click();
  await account.holdTime();
  await button(page, 'Scan Channel').click();
  await expect(page.getByText(/^Scanning in progress/)).toBeVisible();
  // The server must have the order before time moves on, or the 3 seconds could pass with no scan
  // under way.
  await account.arrivalOf('scanChannel');
  await account.advance(page, 3000);
  await expect(title(page, 'Channel Scan Result')).toBeVisible();
  await expectAccessible(page);
  await expect(button(page, 'Set: Channel 15')).toBeDisabled();
  await button(page, 'Set: Channel 20').click();
  await button(page, 'Yes').click();
  await expect(page.getByText(/^New channel number has been set/)).toBeVisible();
  await button(page, 'Close').last().click();
  // The mark of the current channel has moved to 20, which shows that the new number was taken
  // over and not just confirmed by a message.
  await expect(page.getByText('Channel 20 (Current channel)')).toBeVisible();
});
