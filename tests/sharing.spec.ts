/*
 * Follows the sharing of gateways from both sides, the owner's and the invitee's. Actions go
 * through the pages, while the account object answers invitations in place of the invitee and
 * shows what the server holds. Changes of status are confirmed in a pop-up and answered by
 * another, which must be closed before the next step. The invitee's page is reloaded to see what
 * the owner has changed.
 */
import { expect, test } from '@playwright/test';
import { newAccount } from './fixtures/browser/cloud.ts';
import { signInAnew } from './fixtures/browser/gardens.ts';
import { signIn } from './fixtures/browser/phone.ts';
import { button, expectAccessible, expectNoPopUp, popUp } from './fixtures/browser/screen.ts';

test('an owner shares a gateway, the invitee accepts, and the owner withdraws it', async ({ page, browser }) => {
  const account = await newAccount('garden');
  // A random part makes the address new on each run, so that no earlier invitee can be mistaken
  // for this one.
  const email = `kim-${crypto.randomUUID().slice(0, 8)}@example.com`;
  const invitee = { name: email, password: 'watering', invitee: true };
  const [home, orchard] = (await account.tree()).nexora;
  await signIn(page, account.signIn);
  await button(page, 'Settings').click();
  await button(page, 'Share My Brimvel Devices').click();
  await button(page, 'Invite').click();
  // Typed in capitals on purpose. The exact search for the Edit button further down finds the
  // address only in small letters.
  await page.getByLabel(/^Enter invitee's email address/).fill(email.toUpperCase());
  await page.getByLabel(/^Your name shown to invitee/).fill('Willow');
  // Starts from no gateway at all: this brings up the message about an empty choice, and lets the
  // next step share Orchard alone.
  for (const box of await page.getByRole('checkbox').all()) await box.uncheck();
  await button(page, 'Submit').click();
  await expect(page.getByText('You need to select at least one Gateway.')).toBeVisible();
  await expectAccessible(page);
  await page.getByLabel(orchard.name).check();
  await button(page, 'Submit').click();
  await expect(page.getByText('An invitation email has been sent to the invitee.')).toBeVisible();
  await button(page, 'Close').click();
  // The locator is looked up afresh at each use, so this one row serves for Invited, Accepted and
  // Disabled alike.
  const row = page.locator('[data-option=share] .row', { hasText: email });
  await expect(row).toContainText('Invited');

  // The invitation is answered behind the owner's back. The owner's page is not reloaded; once its
  // link has been cut, the row must show the new status.
  await account.answerInvitation(email, 'Accepted');
  await account.cutLink();
  await expect(row).toContainText('Accepted');

  // A separate context has its own storage, so the invitee's sign-in does not disturb the owner's
  // in the same browser.
  const theirs = await (await browser.newContext()).newPage();
  await signIn(theirs, invitee);
  await expect(theirs.getByRole('heading', { name: orchard.name, exact: true })).toBeVisible();
  await expect(theirs.getByText(home.name)).toBeHidden();

  await button(page, `Edit ${email}`).click();
  await button(page, 'Select Gateway').click();
  await page.getByLabel(home.name).check();
  await button(page, 'Submit').click();
  await expect(page.getByText('The Gateway list has been updated.')).toBeVisible();
  // More than one Close button can be on the page here, and the last one is meant.
  await button(page, 'Close').last().click();
  await theirs.reload();
  await expect(theirs.getByRole('heading', { name: home.name, exact: true })).toBeVisible();

  await button(page, 'Disable Invitee').click();
  await button(page, 'Yes').click();
  await expect(page.getByText("The invitee's status has been updated.")).toBeVisible();
  await button(page, 'Close').click();
  await expect(row).toContainText('Disabled');
  await theirs.reload();
  // The first start after the withdrawal shows something to close. The message about the disabled
  // status is expected after one more reload.
  await button(theirs, 'Close').click();
  await theirs.reload();
  await expect(theirs.getByText(/Your current status is Disabled/)).toBeVisible();
});

test('an owner cancels an invitation, and lets a disabled invitee in again', async ({ page }) => {
  const account = await newAccount();
  const [sam, alex] = (await account.tree()).invitee!;
  // Sam is disabled before the owner signs in, so that the page offers Enable Invitee for him from
  // the start.
  await account.answerInvitation(sam.email, 'Disabled');
  await signIn(page, account.signIn);
  await button(page, 'Settings').click();
  await button(page, 'Share My Brimvel Devices').click();
  for (const [{ email }, action, status] of [
    [alex, 'Cancel Invitation', 'Cancelled'],
    [sam, 'Enable Invitee', 'Accepted'],
  ] as const) {
    await button(page, `Edit ${email}`).click();
    await button(page, action).click();
    await button(page, 'Yes').click();
    await expect(page.getByText("The invitee's status has been updated.")).toBeVisible();
    await button(page, 'Close').click();
    await expect(page.locator('[data-option=share] .row', { hasText: email })).toContainText(status);
    // A pop-up left open would cover the Edit button that the next round clicks.
    await expectNoPopUp(page);
  }
  // The server keeps its own order, Sam before Alex, although the loop treats Alex first. A
  // cancelled invitation stays in the list with its new status.
  expect((await account.tree()).invitee).toMatchObject([{ status: 'Accepted' }, { status: 'Cancelled' }]);
});

test('a contractor stops following a client, follows it again, and lets it go', async ({ page }) => {
  await signInAnew(page, 'contractor');
  await button(page, 'Birch Lane').click();
  await button(page, 'Settings').click();
  await button(page, 'Manage Clients').click();
  await page.getByLabel('Notes').fill('Gate code 12 ');
  await button(page, 'Save').click();
  await expect(page.getByText('Notes for inviter has been updated.')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Unfollow').click();
  await button(page, 'Yes').click();
  // This message goes on after its first sentence, while the one after following again ends there.
  // The exact match below therefore cannot be met by this one.
  await expect(page.getByText(/^Operation succeeded\. You can follow/)).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Follow').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('Operation succeeded.', { exact: true })).toBeVisible();
  await button(popUp(page), 'Close').click();
  await expect(button(page, 'Unfollow')).toBeVisible();

  await button(page, 'Delete').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('The client has been deleted.')).toBeVisible();
  await button(page, 'Close').click();
  // With Birch Lane gone, the contractor lands where another client can be chosen.
  await expect(button(page, 'Old Mill')).toBeVisible();
  await expect(page.getByText('Birch Lane')).toBeHidden();
});
