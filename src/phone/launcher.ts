import { isAndroid, isNative } from './platform';

/** Whether another app is on the phone: Android knows it by its package, iOS by its scheme. Never in a browser. */
export async function isAppInstalled(app: { package: string; scheme: string }): Promise<boolean> {
  if (!isNative) return false;
  const { AppLauncher } = await import('@capacitor/app-launcher');
  return (await AppLauncher.canOpenUrl({ url: isAndroid ? app.package : app.scheme })).value;
}

/** Opens another app by an address of its own scheme, and tells whether that worked. */
export async function openApp(address: string): Promise<boolean> {
  const { AppLauncher } = await import('@capacitor/app-launcher');
  return (await AppLauncher.openUrl({ url: address })).completed;
}
