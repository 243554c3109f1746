import { isNative } from './platform';

const ENTRY = 'password';

/** The password of the kept sign-in, out of the phone's keystore or keychain. */
export async function readPassword(): Promise<string | undefined> {
  const { SecureStorage } = await vault();
  return (await SecureStorage.getItem(ENTRY)) ?? undefined;
}

/** Keeps the password for the next start, and tells whether that worked: where nothing is safe, nothing is kept. */
export async function keepPassword(password: string): Promise<boolean> {
  try {
    const { SecureStorage } = await vault();
    await SecureStorage.setItem(ENTRY, password);
    return true;
  } catch {
    console.warn('The password was not kept');
    return false;
  }
}

export async function forgetPassword(): Promise<void> {
  const { SecureStorage } = await vault();
  await SecureStorage.removeItem(ENTRY);
}

/** The plugin's own browser build writes plain text into local storage. */
const vault = () => (isNative ? import('@aparajita/capacitor-secure-storage') : import('./browser-vault'));
