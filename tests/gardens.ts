import type { Page } from '@playwright/test';
import type { WorldOptions } from '../cloud/demo.ts';
import type { TemplateName } from '../cloud/templates.ts';
import { accountOf, newAccount } from './cloud.ts';
import { signIn } from './phone.ts';

/** Signs in with an account that nobody else knows. */
export async function signInAnew(page: Page, template?: TemplateName, options?: WorldOptions) {
  const account = await newAccount(template, options);
  await signIn(page, account.signIn);
  return account;
}

/** A new account with a small garden: a lawn with a flow meter and a plan, and a hedge without either. */
export async function smallGarden(options?: WorldOptions) {
  const { others } = await newAccount('invitee', options);
  const owner = others.find(({ name }) => name.startsWith('meadow'))!;
  const account = accountOf(owner.name);
  const [gateway] = (await account.tree()).nexora;
  const device = (name: string) => gateway.pendravel!.find((one) => one.name === name)!;
  return { owner, account, gateway, device };
}

/** Signs in as its owner, on a phone whose clock the test can move. */
export async function openSmallGarden(page: Page, now?: number) {
  const garden = await smallGarden({ now });
  await page.clock.install({ time: now });
  await signIn(page, garden.owner);
  return garden;
}

/** A Monday morning. */
export const MONDAY = Date.UTC(2026, 5, 1, 8, 0);
