/*
 * Runs the app's start-up on a pretend phone and checks which kept sign-in it leaves in
 * `savedCredentials`. The mocked file and password stores both work on the shared `phone` object,
 * so a test prepares the phone by changing that object before it calls `runAppStartup`, and reads
 * the outcome from it afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { runAppStartup, savedCredentials } from './start-up';

/**
 * `vi.mock` calls are moved above the imports, so the object that their factories use has to be
 * hoisted as well.
 */
const phone = vi.hoisted(() => ({
  files: new Map<string, string>(),
  password: undefined as string | undefined,
  safe: true,
}));

vi.mock('@/phone/files', () => ({
  readSetting: (name: string) => Promise.resolve(phone.files.get(name)),
  writeSetting: (name: string, text: string) => Promise.resolve(void phone.files.set(name, text)),
}));
vi.mock('@/phone/credentials', () => ({
  readPassword: () => Promise.resolve(phone.password),
  // With `safe` false this resolves to false and stores nothing; otherwise the comma expression
  // stores the text and yields true.
  keepPassword: (text: string) => Promise.resolve(phone.safe && ((phone.password = text), true)),
}));

describe('a kept sign-in', () => {
  beforeEach(() => {
    phone.files.clear();
    Object.assign(phone, { password: undefined, safe: true });
    savedCredentials.value = undefined;
  });

  it('gets its password from the secure store, and none of it into session storage', async () => {
    phone.files.set('credentials', '{"username":"ann","invitee":true}');
    phone.password = 'secret';
    await runAppStartup();
    expect(savedCredentials.value).toEqual({ username: 'ann', invitee: true, password: 'secret' });
    expect(JSON.stringify({ ...sessionStorage })).not.toContain('secret');
  });

  it('of an earlier version moves its password out of the file, once the secure store has it', async () => {
    const old = '{"username":"ann","password":"secret","invitee":"false"}';
    phone.files.set('credentials', old);
    // While the secure store refuses, the file holds the only copy of the password, so it must
    // stay exactly as it was.
    phone.safe = false;
    await runAppStartup();
    expect(savedCredentials.value?.password).toBe('secret');
    expect(phone.files.get('credentials')).toBe(old);
    phone.safe = true;
    await runAppStartup();
    expect(phone.password).toBe('secret');
    expect(phone.files.get('credentials')).not.toContain('secret');
  });

  it.each(['', 'null', '[1]', '{"invitee":true}'])('that is damaged counts as none: %s', async (text) => {
    phone.files.set('credentials', text);
    await runAppStartup();
    expect(savedCredentials.value).toBeUndefined();
  });
});
