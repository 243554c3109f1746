import type { KeyboardInfo } from '@capacitor/keyboard';
import { isAndroid, isIOS } from './platform';

/** Shows the bar above the iPhone's keyboard, with its arrows to the next field. */
export async function showAccessoryBar(): Promise<void> {
  if (!isIOS) return;
  const { Keyboard } = await import('@capacitor/keyboard');
  await Keyboard.setAccessoryBarVisible({ isVisible: true });
}

/** An iPhone's keyboard lies over the page: the app then ends above it. Android makes room by itself. */
export function stayAboveKeyboard(): void {
  if (isAndroid) return;
  addEventListener('keyboardDidShow', (event) => {
    const field = document.activeElement;
    // An iPhone also reports the keyboard of the app that was open before: without a field in focus it is ignored. The
    // field of a time picker is hidden inside `ion-datetime`.
    if (!field?.matches(':read-write, ion-datetime')) return;
    leaveFree((event as Event & KeyboardInfo).keyboardHeight);
    field.scrollIntoView({ block: 'center' });
  });
  for (const hiding of ['keyboardWillHide', 'keyboardDidHide']) addEventListener(hiding, () => leaveFree(0));
}

export function closeKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** Leaves so many pixels at the bottom of the screen to the keyboard, which covers the phone's own bar there too. */
function leaveFree(height: number): void {
  const { style } = document.querySelector('ion-app')!;
  style.bottom = height ? `${height}px` : '';
  style.setProperty('--ion-safe-area-bottom', height ? '0px' : '');
}
