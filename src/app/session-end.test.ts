import { beforeEach, expect, it, vi } from 'vitest';
import { fillStorage } from '@fixtures/full-storage';
import { linked } from '@fixtures/socket';
import { sendSocketCmd } from '@/app/link/commands';
import { onceListed } from '@/app/link/once-known';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { HttpError, httpGetIgnoringBody } from '@/services/http';
import { Lan } from '@/services/texts';
import * as ends from './session-end';

vi.mock('@/services/http', async (original) => ({ ...(await original<object>()), httpGetIgnoringBody: vi.fn() }));

beforeEach(() => {
  vi.spyOn(location, 'reload').mockReturnValue();
  localStorage.setItem('owners', '[{"note":"gate code"}]');
  sessionStorage.setItem('token', 'secret');
  sessionStorage.setItem('phone', '+44 1');
  history.replaceState(null, '', '#/list-inviters');
});

it.each([
  ['a refused token', ends.endRefusedSession, 'accepts', false],
  ['a revoked token', ends.endRevokedSession, 'accepts', false],
  ['a revoked token', ends.endRevokedSession, 'refuses', true],
  ['a sign-in elsewhere', ends.endSessionTakenOver, 'accepts', true],
  ['a sign-out in the background', ends.signOutInBackground, 'refuses', true],
])('nothing of the user stays after %s (%#)', async (_, end, server, waitsForUser) => {
  if (server === 'accepts') vi.mocked(httpGetIgnoringBody).mockResolvedValue();
  else vi.mocked(httpGetIgnoringBody).mockRejectedValue(new HttpError(500, { message: 'Try later.' }));
  void end();
  do {
    popUps[0]?.close();
    await vi.runAllTimersAsync();
  } while (popUps.length);

  expect([{ ...sessionStorage }, localStorage.getItem('owners')]).toEqual([{ isLogged: 'false' }, null]);
  expect([location.hash, ends.takeSignedOutMark(), ends.takeSignedOutMark()]).toEqual(['#/', waitsForUser, false]);
});

it.each([
  ['is still awaited', () => sendSocketCmd('activateManualMode', {} as never, { about: 'A1' })],
  ['waits for the device list', () => ((linked.value = false), onceListed(() => {}))],
])('an order that %s as the session ends has failed, and the user is told once', async (_, giveOrder) => {
  void giveOrder();
  void ends.endRefusedSession();
  const texts = () => popUps.map(({ props }) => props.text);
  expect(texts()).toEqual([Lan.signAgain, Lan.timeout]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect([texts().length, overlayText.value]).toEqual([2, undefined]);
  linked.value = true;
});

it('a session that was taken over goes on if the sign-out fails, but never signs in again by itself', async () => {
  vi.mocked(httpGetIgnoringBody).mockRejectedValueOnce(new HttpError(500, undefined));
  ends.endSessionTakenOver();
  await vi.advanceTimersByTimeAsync(4000);
  expect(ends.takeSignedOutMark()).toBe(false);

  vi.mocked(httpGetIgnoringBody).mockResolvedValue();
  void ends.endRevokedSession();
  popUps.at(-1)!.close();
  await vi.runAllTimersAsync();
  expect(ends.takeSignedOutMark(), 'the home screen waits for the user').toBe(true);
});

it.each(['endRefusedSession', 'endRevokedSession'] as const)('after %s nobody waits for the link', async (end) => {
  vi.resetModules();
  const anew = await import('./session-end');
  expect(anew.isSessionOver()).toBe(false);
  void anew[end]();
  expect(anew.isSessionOver()).toBe(true);
});

it('a session that the server no longer knows has ended', async () => {
  vi.mocked(httpGetIgnoringBody).mockRejectedValue(new HttpError(401, { message: 'No session.' }));
  await expect(ends.signOut()).resolves.toBeUndefined();
});

it('the home screen waits for the user also on a phone whose storage is full', () => {
  fillStorage();
  ends.endSession('closeApp');
  expect([ends.takeSignedOutMark(), ends.takeSignedOutMark()]).toEqual([true, false]);
});

it('the list of clients outlives a reload, but not the closing of the app', () => {
  ends.forgetClosedSession();
  expect(localStorage.getItem('owners')).not.toBeNull();
  sessionStorage.clear();
  ends.forgetClosedSession();
  expect(localStorage.getItem('owners')).toBeNull();
});
