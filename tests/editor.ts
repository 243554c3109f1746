import { expect, type Page } from '@playwright/test';

/** The wheels report each time that they pass: the test takes the one that it wants at once. */
export async function pickTime(page: Page, time: string): Promise<void> {
  const start = page.getByRole('button', { name: /^Start Time/ }).last();
  await start.click();
  await page
    .locator('ion-modal')
    .last()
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
  await page.getByRole('button', { name: 'Add a watering' }).click();
}
