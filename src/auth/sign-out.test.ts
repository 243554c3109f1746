import { beforeEach, expect, it, vi } from 'vitest';
import { popUps } from '@/app/pop-ups';
import { Lan, words } from '@/services/authentication';
import { HttpError } from '@/services/http';
import { triggerLogout } from './sign-out';

const phone = vi.hoisted(() => ({ signOut: vi.fn(), closeApp: vi.fn(), forget: vi.fn() }));

vi.mock('@/app/session-end', () => ({ signOut: phone.signOut, closeApp: phone.closeApp }));
vi.mock('./kept-sign-in', () => ({ forgetKeptPassword: phone.forget }));

beforeEach(() => {
  popUps.splice(0);
  sessionStorage.setItem('isLogged', 'true');
  sessionStorage.setItem('token', 'token');
  sessionStorage.setItem('userName', 'ann@example.com');
  sessionStorage.setItem('inviteeLogin', 'true');
  phone.signOut.mockReset().mockResolvedValue({});
  phone.forget.mockReset().mockResolvedValue(undefined);
  phone.closeApp.mockReset();
});

async function confirm(keep = true): Promise<void> {
  const done = triggerLogout({ keep });
  popUps[0].close(true);
  await Promise.race([done, vi.waitFor(() => expect(popUps).not.toEqual([]))]);
}

it.each([
  ['with its message', new HttpError(500, { message: 'Try later.' }), 'Try later.'],
  ['without one', new HttpError(0, undefined), Lan.failConServer],
])('a refused sign-out is told %s, and the user stays signed in', async (_, error, text) => {
  phone.signOut.mockRejectedValue(error);
  await confirm(false);
  expect(popUps[0].props.text).toBe(text);
  expect([sessionStorage.getItem('token'), phone.forget.mock.calls.length]).toEqual(['token', 0]);
  expect(phone.closeApp).not.toHaveBeenCalled();
});

it.each([
  [true, []],
  [false, [[{ username: 'ann@example.com', invitee: true }]]],
])('a user who wants to be signed in automatically (%s) keeps the password', async (keep, forgotten) => {
  await confirm(keep);
  expect(phone.forget.mock.calls).toEqual(forgotten);
  expect(phone.closeApp).toHaveBeenCalledOnce();
});

it('tells that the password stays on the phone before the app closes', async () => {
  phone.forget.mockRejectedValue(new Error());
  await confirm(false);
  expect(popUps[0].props.text).toBe(words.passwordStays);
  expect(phone.closeApp).not.toHaveBeenCalled();
  popUps[0].close();
  await vi.waitFor(() => expect(phone.closeApp).toHaveBeenCalledOnce());
});
