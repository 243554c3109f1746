import { SystemBars, SystemBarsStyle } from '@capacitor/core';
import { readonly, ref } from 'vue';
import { isNative } from './platform';

const darkSystem = window.matchMedia('(prefers-color-scheme: dark)');
const prefersDark = ref(darkSystem.matches);
darkSystem.addEventListener('change', readSystemLook);

/** Follows the phone's own light or dark look. */
export const systemIsDark = readonly(prefersDark);

/** While the app is in the background a change of the look may pass unnoticed. */
export function readSystemLook(): void {
  prefersDark.value = darkSystem.matches;
}

/** Light text on the phone's status bar for a dark look, dark text for a light one. */
export async function setStatusBar(dark: boolean): Promise<void> {
  if (isNative) await SystemBars.setStyle({ style: dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light });
}
