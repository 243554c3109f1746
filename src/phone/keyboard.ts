import { isIOS } from './platform';

/** Shows the bar above the iPhone's keyboard, with its arrows to the next field. */
export async function showAccessoryBar(): Promise<void> {
  if (!isIOS) return;
  const { Keyboard } = await import('@capacitor/keyboard');
  await Keyboard.setAccessoryBarVisible({ isVisible: true });
}

export function closeKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
