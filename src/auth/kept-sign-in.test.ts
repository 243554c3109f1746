/*
 * Runs the real `kept-sign-in` module against a phone made of plain variables, and checks which
 * name and password the next start would find. Both mocked modules work on the one `phone` object,
 * so a test can prepare files, make the store refuse, or stop the app after a number of writes.
 * Reads stay possible after such a stop, which is how a test sees what was left behind.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { settled } from '@fixtures/time';

/** Each test is a new start of the app. */
let app: typeof import('./kept-sign-in');

/**
 * `vi.mock` factories are lifted above the imports, so the object they share has to be hoisted as
 * well.
 */
const phone = vi.hoisted(() => ({
  /** An error stands for a file that can't be read. */
  files: new Map<string, string | Error>(),
  password: undefined as string | undefined,
  safe: true,
  writable: true,
  /** After so many writes the app is closed. */
  writes: Infinity,
  // A write beyond the limit gives a promise that never settles, so the code waiting for it goes
  // no further, as in a closed app. With `writes: 1` the first write is done and the second hangs.
  write: (work: () => unknown) => (phone.writes-- > 0 ? Promise.resolve(work()) : new Promise(() => {})),
}));

vi.mock('@/phone/files', () => ({
  async readSetting(name: string) {
    const file = await Promise.resolve(phone.files.get(name));
    if (file instanceof Error) throw file;
    return file;
  },
  writeSetting: (name: string, text: string) => phone.write(() => phone.writable && phone.files.set(name, text)),
}));
vi.mock('@/phone/credentials', () => ({
  readPassword: () => Promise.resolve(phone.password),
  // Answers false without storing anything if `safe` is off, which makes `keep` delete the
  // password.
  keepPassword: (text: string) => phone.write(() => phone.safe && ((phone.password = text), true)),
  forgetPassword: () => phone.write(() => (phone.password = undefined)),
}));

const ann = { username: 'ann', invitee: true, password: 'secret' };
const bob = { username: 'bob', invitee: false, password: 'other' };

describe('a kept sign-in', () => {
  beforeEach(async () => {
    // A fresh module has a fresh queue. Without it, a write left hanging by one test would block
    // the changes of the next.
    vi.resetModules();
    app = await import('./kept-sign-in');
    phone.files.clear();
    Object.assign(phone, { password: undefined, safe: true, writable: true, writes: Infinity });
  });

  it('has its password in the secure store alone', async () => {
    await app.keepSignIn(ann);
    expect(await app.readKeptSignIn()).toEqual(ann);
    expect(JSON.stringify([...phone.files, { ...sessionStorage }, { ...localStorage }])).not.toContain('secret');
  });

  it('takes the place of one whose file can not be read', async () => {
    phone.files.set('credentials', new Error());
    phone.password = 'other';
    await app.keepSignIn(ann);
    expect(await app.readKeptSignIn()).toEqual(ann);
  });

  it('is none once its password is forgotten', async () => {
    await app.keepSignIn(ann);
    await app.forgetKeptPassword(ann);
    expect(await app.readKeptSignIn()).toBeUndefined();
  });

  it('is none once its password is forgotten, however closely that follows a new name', async () => {
    // Each round lets the renaming get one microtask further before the password is forgotten,
    // from 0 to 11. The renaming stores the password again, so it must not finish after the
    // deletion.
    for (let steps = 0; steps < 12; steps++) {
      await app.keepSignIn(ann);
      void app.renameKeptSignIn('ann', 'anna');
      for (let step = 0; step < steps; step++) await Promise.resolve();
      await app.forgetKeptPassword(ann);
      await settled();
      expect(phone.password).toBeUndefined();
    }
  });

  // Keeping bob takes three writes: delete ann's password, write bob's name, store bob's password.
  // Stopped before the first, ann is still whole; stopped after one or two, there is a name
  // without a password, which counts as none.
  it.each([
    ['the phone keeps no password', { safe: false }, undefined],
    ['the phone has no room for the name', { writable: false }, undefined],
    ['the app is closed before it begins', { writes: 0 }, ann],
    ['the app is closed after one write', { writes: 1 }, undefined],
    ['the app is closed after two writes', { writes: 2 }, undefined],
    ['all goes well', {}, bob],
  ])('never joins the name of one user with the password of another: %s', async (_, trouble, kept) => {
    await app.keepSignIn(ann);
    Object.assign(phone, trouble);
    // Not awaited, since in the closed-app cases this promise never settles.
    void app.keepSignIn(bob);
    await settled();
    expect(await app.readKeptSignIn()).toEqual(kept);
  });

  it('follows a new password, and a new name if it was kept under the old one', async () => {
    await app.replaceKeptPassword('new one');
    expect(await app.readKeptSignIn()).toBeUndefined();
    await app.keepSignIn(ann);
    await app.replaceKeptPassword('new one');
    // "Ann" matches the kept "ann", as case is ignored. The next renaming starts from a name that
    // isn't kept, and changes nothing.
    await app.renameKeptSignIn('Ann', 'anna');
    await app.renameKeptSignIn('ann@example.com', 'anna@example.com');
    expect(await app.readKeptSignIn()).toEqual({ ...ann, username: 'anna', password: 'new one' });
  });

  it('of an earlier version moves its password out of the file, once the secure store has it', async () => {
    const old = '{"username":"ann","password":"secret","invitee":"true"}';
    phone.files.set('credentials', old);
    // While the store refuses, the old file is the only place that has the password, so it must
    // stay as it is.
    phone.safe = false;
    expect(await app.readKeptSignIn()).toEqual(ann);
    expect(phone.files.get('credentials')).toBe(old);
    phone.safe = true;
    await app.readKeptSignIn();
    expect(phone.password).toBe('secret');
    expect(phone.files.get('credentials')).not.toContain('secret');
  });

  it('of an earlier version is not taken for forgotten while its file can not be rewritten', async () => {
    phone.writable = false;
    phone.files.set('credentials', '{"username":"ann"}');
    // Succeeds although the name can't be written, because the file read back contains no
    // password.
    await app.forgetKeptPassword(ann);
    phone.files.set('credentials', '{"username":"ann","password":"secret"}');
    await expect(app.forgetKeptPassword(ann)).rejects.toThrow();
  });

  it.each(['', 'null', '[1]', '{"invitee":true}'])('that is damaged counts as none: %s', async (text) => {
    phone.files.set('credentials', text);
    // A password alone is not enough: the file must also yield a user name, which `null`, `[1]`
    // and an object without `username` don't.
    phone.password = 'secret';
    expect(await app.readKeptSignIn()).toBeUndefined();
  });
});
