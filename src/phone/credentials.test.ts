import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { expect, it, vi } from 'vitest';
import { keepPassword } from './credentials';

const { phone } = vi.hoisted(() => ({ phone: { access: 'whenUnlocked', kept: {} } }));
vi.mock('./platform', () => ({ isNative: true }));
vi.mock('@aparajita/capacitor-secure-storage', () => ({
  KeychainAccess: { afterFirstUnlock: 'afterFirstUnlock' },
  SecureStorage: {
    setDefaultKeychainAccess: (access: string) => Promise.resolve(void (phone.access = access)),
    setItem: vi.fn((_: string, text: string) => Promise.resolve(void (phone.kept = { text, access: phone.access }))),
  },
}));

it('an iPhone can read the kept password while it is locked', async () => {
  await keepPassword('secret');
  expect(phone.kept).toEqual({ text: 'secret', access: 'afterFirstUnlock' });
});

it('a phone that never says whether it has kept the password counts as one that has not', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.mocked(SecureStorage.setItem).mockReturnValue(new Promise(() => {}));
  const keeping = keepPassword('secret');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await keeping).toBe(false);
  vi.useRealTimers();
});
