/*
 * Takes `askToSignOut` through its dialog and checks what happens in which order. The fakes for
 * storage, socket and session end write into one shared `log`, so a test can compare the whole
 * sequence across them. The fields of `phone` make single steps fail, and the tests move the clock
 * themselves to check the waiting times.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { linked } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { popUps } from '@/app/screen/pop-ups';
import { online } from '@/phone/network';
import { HttpError } from '@/services/http';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { askToSignOut, type SignOutChoice } from './sign-out';

const log = vi.hoisted(() => [] as string[]);
const phone = vi.hoisted(() => ({
  letsGo: true,
  password: '',
  refusal: undefined as Error | undefined,
  isSessionOver: false,
}));
/**
 * Names the same user as the session does, so the kept password is the one that the sign-out has
 * to forget.
 */
const file = '{"username":"ann","invitee":false}';

vi.mock('@/phone/files', () => ({
  readSetting: () => Promise.resolve(file),
  writeSetting: (_: string, text: string) => Promise.resolve(void log.push(text)),
}));
vi.mock('@/phone/credentials', () => ({
  readPassword: () => Promise.resolve(phone.password),
  keepPassword: (password: string) => Promise.resolve(!!(phone.password = password)),
  // The attempt is logged before it can fail, so a refusal by the phone still shows in the order
  // of steps.
  forgetPassword: () => {
    log.push('forget password');
    if (!phone.letsGo) return Promise.reject(new Error());
    return Promise.resolve(void (phone.password = ''));
  },
}));
vi.mock('@/services/socket', async () => ({
  linked: (await import('@fixtures/socket')).linked,
  // Does nothing, so the link comes up only when a test sets `linked`.
  connectLink: () => {},
  emit: (command: string) => log.push(command),
  withdraw: (command: string) => log.push(`take back ${command}`),
}));
vi.mock('@/app/session-end', () => ({
  isSessionOver: () => phone.isSessionOver,
  signOut: () => {
    log.push('sign out');
    return phone.refusal ? Promise.reject(phone.refusal) : Promise.resolve();
  },
  endSession: (afterwards: string) => log.push(afterwards),
}));

beforeEach(() => {
  Object.assign(phone, { letsGo: true, password: 'secret', refusal: undefined, isSessionOver: false });
  // Emptied in place, because the fakes hold this very array.
  log.splice(0);
  linked.value = true;
  session.set('userName', 'ann');
});

async function signOutWith(choice: SignOutChoice): Promise<void> {
  // Not awaited: the promise ends only after the dialog is closed, and in some tests only after
  // the clock has moved on.
  void askToSignOut(choice);
  popUps[0].close(true);
  await settled();
}

it('ends the session, and keeps the password', async () => {
  await signOutWith({ keep: true });
  expect(log).toEqual(['sign out', 'closeApp']);
});

it('forgets the password before the server answers, and says so if the phone does not let go of it', async () => {
  await signOutWith({ keep: false });
  expect(log).toEqual(['forget password', file, 'sign out', 'closeApp']);

  log.splice(0);
  phone.letsGo = false;
  await signOutWith({ keep: false });
  // No 'closeApp' yet: the app closes only once the user has closed the pop-up, or the message
  // would vanish unread.
  expect(log).toEqual(['forget password', 'sign out']);
  expect(popUps[0].props.text).toBe(words.passwordStays);
  popUps[0].close();
  await settled();
  expect(log.at(-1)).toBe('closeApp');
});

it.each([
  ['the server refuses', { message: 'Try later.' }, 'Try later.'],
  ['no answer comes', undefined, Lan.failConServer],
])('leaves the user signed in, with the password, and says why, when %s', async (_, refusal, text) => {
  phone.refusal = new HttpError(500, refusal);
  // With `keep: false` the password is already deleted when the refusal comes, so finding 'secret'
  // afterwards proves that it was put back.
  await signOutWith({ keep: false });
  expect([log.at(-1), popUps[0].props.text, session.get('userName')]).toEqual(['sign out', text, 'ann']);
  expect(phone.password).toBe('secret');
});

it('makes the server forget the phone a second earlier', async () => {
  await signOutWith({ keep: true, stopNoti: true });
  // One millisecond short of `FORGET_PHONE_MS`: the order is out, but the sign-out must still
  // wait.
  await vi.advanceTimersByTimeAsync(999);
  expect(log).toEqual(['deletePlayerId']);
  await vi.advanceTimersByTimeAsync(1);
  expect(log).toEqual(['deletePlayerId', 'sign out', 'closeApp']);
});

// With the link up after 8 seconds, the sign-out follows a full second later, at 9 seconds and not
// at 8.999. A link that comes after 11 seconds is too late: the order has been taken back, and no
// sign-out follows.
it.each([
  ['comes up in time', 8, ['deletePlayerId', 'sign out', 'closeApp'], undefined],
  ['stays down', 11, ['deletePlayerId', 'take back deletePlayerId'], Lan.failConServer],
])('waits for a link that %s', async (_, seconds, done, text) => {
  linked.value = false;
  await signOutWith({ keep: true, stopNoti: true });
  setTimeout(() => void (linked.value = true), seconds * 1000);
  await vi.advanceTimersByTimeAsync(seconds * 1000 + 999);
  expect(log).not.toContain('sign out');
  await vi.advanceTimersByTimeAsync(1);
  expect([log, popUps[0]?.props.text]).toEqual([done, text]);
});

it('goes on without a link once the server has ended the session', async () => {
  linked.value = false;
  await signOutWith({ keep: false, stopNoti: true });
  // Set while the sign-out is already waiting for the link. Without it the missing link would
  // count as a failure, and the password would be kept.
  phone.isSessionOver = true;
  await vi.advanceTimersByTimeAsync(11_000);
  expect([phone.password, log.at(-1), popUps]).toEqual(['', 'closeApp', []]);
});

it('takes that back, if it still can, when the sign-out fails', async () => {
  phone.refusal = new HttpError(0, undefined);
  await signOutWith({ keep: true, stopNoti: true });
  await vi.advanceTimersByTimeAsync(1000);
  // The order went out before the sign-out failed, so withdrawing it is the last step, and
  // 'closeApp' must not appear.
  expect(log).toEqual(['deletePlayerId', 'sign out', 'take back deletePlayerId']);
});

it('sends nothing without a network', async () => {
  online.value = false;
  await signOutWith({ keep: true, stopNoti: true });
  // Back online, a second passes without any step: the sign-out was refused, not put off until the
  // network returns.
  online.value = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect([log, popUps[0].props.title]).toEqual([[], 'App Offline']);
});
