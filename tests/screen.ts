import AxeBuilder from '@axe-core/playwright';
import { expect, type Locator, type Page } from '@playwright/test';

export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true });

/** The heading of the page on screen. */
export const title = (page: Page, name?: string) => page.getByRole('heading', { level: 1, name, exact: true });

/** The device card, where only one is shown. */
export const card = (page: Page) => page.locator('article');

export const cardNamed = (page: Page, name: string) => page.getByRole('article').filter({ has: button(page, name) });

/** The card with the plans of a device. */
export const plansCard = (page: Page) => card(page).filter({ has: page.getByText('Watering Plans') });

/** The pop-up in front. */
export const popUp = (page: Page) => page.locator('ion-modal').last();

/** The panel on screen. Those that it covers have no roles, but a search by text or label still finds them. */
export const shownPanel = (page: Page) => page.locator('.kept:not(.covered)');

export async function expectAccessible(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page }).analyze();
  expect(violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')).toEqual([]);
}
