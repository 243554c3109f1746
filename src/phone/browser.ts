import { openApp } from './launcher';
import { isNative } from './platform';

/** Opens a web page over the app. */
export async function openInApp(address: string): Promise<void> {
  const url = webAddress(address);
  if (!url) return;
  if (!isNative) return openTab(url);
  const { Browser } = await import('@capacitor/browser');
  await Browser.open({ url });
}

/** A link in a text opens over the app, so that the user comes back to where they were. */
export function openLinksInApp(): void {
  const openLink = (event: Event): void => {
    const link = event.target instanceof Element && event.target.closest('a[target="_blank"][href^="http" i]');
    if (!link) return;
    event.preventDefault();
    void openInApp(link.getAttribute('href')!);
  };
  document.addEventListener('click', openLink, true);
}

/** Opens a web page in the phone's own browser, and tells whether that worked. */
export async function openInBrowser(address: string): Promise<boolean> {
  const url = webAddress(address);
  if (!url) return false;
  if (isNative) return openApp(url).catch(() => false);
  // With `noopener` a browser doesn't tell whether the tab was opened, so it counts as opened.
  openTab(url);
  return true;
}

/**
 * Addresses also come from the server and from other users: one that isn't a web page could run code or open a file.
 */
export function webAddress(address: string): string | undefined {
  try {
    const { protocol, href } = new URL(address, location.href);
    if (protocol === 'https:' || protocol === 'http:') return href;
  } catch {
    // The text is no address.
  }
  console.warn('Refused to open an address that is no web page');
  return undefined;
}

function openTab(url: string): void {
  window.open(url, '_blank', 'noopener');
}
