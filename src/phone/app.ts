import { version as builtVersion } from '../../package.json';
import { inTime } from './in-time';
import { isAndroid, isNative } from './platform';

/** What covers a screen gets the back key before the screen does; Ionic's own step back (0) never gets it. */
const backPriority = { cover: 100, screen: 50, history: 1 };

/**
 * The app's version as people read it, and as the server compares it. If the phone doesn't tell it, the version of the
 * build counts.
 */
export async function readAppVersion(): Promise<{ name: string; code: number }> {
  if (!isNative) return { name: builtVersion, code: versionCode({ version: builtVersion }) };
  const { App } = await import('@capacitor/app');
  const info = await inTime(App.getInfo()).catch(() => ({ version: builtVersion, build: undefined }));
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

/**
 * Calls `handler` for Android's back key; of several handlers for the same place only the newest. Returns a function
 * that ends this.
 */
export function onBackButton(place: keyof typeof backPriority, handler: () => void): () => void {
  return listen('ionBackButton', (event) => {
    (event as BackButtonEvent).detail.register(backPriority[place], handler);
  });
}

/** On a keyboard Escape is the back key, unless it ends the composing of a word. */
export function takeEscapeAsBack(): void {
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.isComposing || event.repeat) return;
    event.preventDefault();
    document.dispatchEvent(new Event('backbutton'));
  });
}

/** Calls `handler` when the app comes back to the foreground. Returns a function that ends this. */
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
