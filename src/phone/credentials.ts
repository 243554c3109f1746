import { inTime } from './in-time';
import { isNative } from './platform';

const ENTRY = 'password';

/** The password of the kept sign-in, out of the phone's keystore or keychain. */
export async function readPassword(): Promise<string | undefined> {
  const { SecureStorage } = await vault();
  return (await inTime(SecureStorage.getItem(ENTRY))) ?? undefined;
}

/** Keeps the password for the next start, and tells whether that worked: where nothing is safe, nothing is kept. */
export async function keepPassword(password: string): Promise<boolean> {
  try {
    const { SecureStorage } = await vault();
    await inTime(SecureStorage.setItem(ENTRY, password));
    return true;
  } catch {
    console.warn('The password was not kept');
    return false;
  }
}

export async function forgetPassword(): Promise<void> {
  const { SecureStorage } = await vault();
  await inTime(SecureStorage.removeItem(ENTRY));
}

async function vault() {
  // The plugin's own browser build writes plain text into local storage.
  if (!isNative) return import('./browser-vault');
  const { KeychainAccess, SecureStorage } = await import('@aparajita/capacitor-secure-storage');
  // An iPhone may load the page while it is locked: the password must be readable then, too.
  await SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlock);
  return { SecureStorage };
}
