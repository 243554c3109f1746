import { laidOut } from './laid-out';

/** For a screen or panel that has just opened: a screen reader says the title that has the focus. */
export function focusStart(page: Element): void {
  page.querySelector('h1')?.focus({ preventScroll: true });
  void focusAskingField(page);
}

/**
 * Gives the focus to the field that a page or pop-up marks with `autofocus`; browsers heed that mark only once for a
 * document. A screen reader says the title with it.
 */
export async function focusAskingField(page: Element): Promise<void> {
  const field = page.querySelector<HTMLElement>('[autofocus]');
  if (!field) return;
  field.setAttribute('aria-description', page.querySelector('h1')?.textContent ?? '');
  await laidOut(field);
  // The user may have been quicker.
  if (!page.querySelector(':is(button, input, select, textarea):focus')) field.focus({ preventScroll: true });
}
