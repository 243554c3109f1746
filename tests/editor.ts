import { expect, type Page } from '@playwright/test';
import { button, popUp } from './screen.ts';

/** The wheels report each time that they pass: the test takes the one that it wants at once. */
export async function pickTime(page: Page, time: string): Promise<void> {
  const start = button(page, /^Start Time/).last();
  await start.click();
  await popUp(page)
    .locator('ion-datetime')
    .evaluate((wheels, value) => {
      wheels.dispatchEvent(new CustomEvent('ionChange', { detail: { value } }));
      wheels.closest('ion-modal')!.querySelector<HTMLElement>('button.confirm')!.click();
    }, `2000-02-01T${time}:00`);
  await expect(start).toHaveText(time);
}

export async function addSlot(page: Page, time: string, duration: string): Promise<void> {
  await pickTime(page, time);
  await page.getByLabel('Duration, min').fill(duration);
  await button(page, 'Add a watering').click();
}
