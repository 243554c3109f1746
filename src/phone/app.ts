import { version as builtVersion } from '../../package.json';
import { isAndroid, isNative } from './platform';

/** Below Ionic's own pop-ups (100), above its page history (0). */
const BACK_PRIORITY = 50;

const OPEN_POP_UP = ':is(ion-alert, ion-loading, ion-modal, ion-popover, ion-action-sheet):not(.overlay-hidden)';

/** The app's version as people read it, and as the server compares it. */
export async function readAppVersion(): Promise<{ name: string; code: number }> {
  if (!isNative) return { name: builtVersion, code: versionCode({ version: builtVersion }) };
  const { App } = await import('@capacitor/app');
  const info = await App.getInfo();
  return { name: info.version, code: versionCode(info, isAndroid) };
}

/** Android has a code of its own; elsewhere 3.2.1 counts as 30201. */
export function versionCode({ version, build = '' }: { version: string; build?: string }, hasBuild = false): number {
  if (hasBuild) return parseInt(build) || 909090;
  const [a, b, c] = version.split('.');
  return parseInt([a, b, c].join('0')) || 90909;
}

/** Ends the app; only Android lets one. */
export async function exitApp(): Promise<void> {
  if (!isAndroid) return;
  const { App } = await import('@capacitor/app');
  await App.exitApp();
}

/** Takes Android's back key, except while a pop-up is open. Returns what gives the key back. */
export function onBackButton(handler: () => void): () => void {
  const unlessCovered = () => {
    if (!document.querySelector(OPEN_POP_UP)) handler();
  };
  return listen('ionBackButton', (event) => {
    (event as BackButtonEvent).detail.register(BACK_PRIORITY, unlessCovered);
  });
}

/** Calls when the app comes back to the foreground. Returns what ends that. */
export function onResume(handler: () => void): () => void {
  return listen('visibilitychange', () => {
    if (!document.hidden) handler();
  });
}

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

function listen(event: string, listener: (event: Event) => void): () => void {
  document.addEventListener(event, listener);
  return () => document.removeEventListener(event, listener);
}
