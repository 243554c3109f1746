import { isNative } from './platform';

/** Covers the screen while the page loads anew; the picture leaves by itself if nobody hides it. */
export async function showSplash(): Promise<void> {
  if (!isNative) return;
  const { SplashScreen } = await import('@capacitor/splash-screen');
  await SplashScreen.show({ autoHide: true });
}

export async function hideSplash(): Promise<void> {
  if (!isNative) return;
  const { SplashScreen } = await import('@capacitor/splash-screen');
  await SplashScreen.hide();
}
