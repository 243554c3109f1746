/*
 * Checks what a caller gets from a request: the parsed reply, or the text that would be shown for
 * its failure. One flag chooses between the browser's `fetch` and the phone's native request, both
 * faked, so the same cases run on either route. Fake timers let the time limit and the wait on a
 * page being left pass at once.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { httpGet, httpGetIgnoringBody, httpPost, httpSend, messageOf } from './http';
import { session } from './session';

/**
 * Vitest moves `vi.mock` above the imports, so what its factories use has to be hoisted too. Tests
 * change this one object in place.
 */
const platform = vi.hoisted(() => ({ isNative: false }));
const phoneRequest = vi.hoisted(() => vi.fn());
vi.mock('@/phone/platform', () => platform);
vi.mock('@capacitor/core', () => ({ CapacitorHttp: { request: phoneRequest } }));

/**
 * Turns a rejection into a value, so that one table can hold replies and failures; "not reached"
 * means that the server gave no usable text.
 */
const outcome = (request: Promise<unknown>) => request.catch((error: unknown) => messageOf(error, 'not reached'));

function answer(status: number, text: string, type = 'application/json'): void {
  const headers = { 'Content-Type': type };
  // A body can be read only once, so each call gets a new response.
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(text, { status, headers })));
  phoneRequest.mockResolvedValue({ status, headers, data: text });
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe.each([false, true])('on a phone: %s', (isNative) => {
  beforeEach(() => void (platform.isNative = isNative));

  // An empty success counts as an empty reply, but a page of HTML as a failure. A `message` that
  // is no text gives way to the fallback.
  it.each([
    [200, '{"res":"ok"}', { res: 'ok' }],
    [200, '', {}],
    [200, '<html>Welcome to our hotspot</html>', 'not reached'],
    [400, '{"message":"Unknown user"}', 'Unknown user'],
    [400, '{"message":{"code":7}}', 'not reached'],
    [302, '', 'not reached'],
  ])('status %i with "%s"', async (status, text, expected) => {
    answer(status, text);
    expect(await outcome(httpGet('/path'))).toEqual(expected);
  });

  // Both the type and the path must allow a bare word: the second row fails by its type, the third
  // by its path.
  it.each([
    ['/auth/change-client-status', 'text/plain; charset=utf-8', {}],
    ['/auth/change-client-status', 'text/html', 'not reached'],
    ['/auth/invite-user-again', 'text/plain', 'not reached'],
  ] as const)('%s succeeds by a bare word only as plain text, and where it has nothing to tell', async (...row) => {
    const [path, type, expected] = row;
    answer(200, 'OK', type);
    expect(await outcome(httpPost(path, {} as never))).toEqual(expected);
  });

  it('goes by the status alone where the body is not read', async () => {
    // This body is no JSON, so `httpGet` would reject it.
    answer(200, 'OK');
    expect(await outcome(httpGetIgnoringBody('/path'))).toBeUndefined();
    answer(500, '{"message":"Try later."}');
    expect(await outcome(httpGetIgnoringBody('/path'))).toBe('Try later.');
  });
});

it('a phone sends the token itself, follows no redirect, and gives up after a minute', async () => {
  platform.isNative = true;
  session.set('token', 'abc');
  phoneRequest.mockResolvedValue({ status: 200, headers: {}, data: { res: 'ok' } });
  expect(await httpSend('POST', '/path', { a: 1 })).toEqual({ res: 'ok' });
  expect(phoneRequest.mock.lastCall).toMatchObject([
    { method: 'POST', data: '{"a":1}', headers: { Authorization: 'Bearer abc' }, disableRedirects: true },
  ]);

  // A request that never settles leaves only the time limit to end it, which is reported with
  // status 0 and no body.
  phoneRequest.mockReturnValue(new Promise(() => {}));
  const silent = outcome(httpGet('/path'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await silent).toBe('not reached');
});

it('a failure waits while the page may be ending, and is told if the page stays', async () => {
  platform.isNative = false;
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()));
  const told = vi.fn();
  // From here a failure is held back for 5000 ms: still silent after 1000, told after 4000 more.
  dispatchEvent(new Event('beforeunload'));
  void outcome(httpGet('/path')).then(told);
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(4000);
  // The wait is over by now, so a second failure is told without moving the clock.
  expect([told.mock.calls, await outcome(httpGet('/path'))]).toEqual([[['not reached']], 'not reached']);
});
