import { afterEach, beforeEach, expect, it, vi } from 'vitest';

vi.mock('./platform', () => ({ isNative: true }));

/** What the phone's push service does. */
const service = {
  initialize: vi.fn(),
  tell: (_event: { current: { id?: string } }) => {},
  name: null as string | null,
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  service.initialize.mockClear();
  const pushSubscription = {
    addEventListener: (_: string, listener: typeof service.tell) => (service.tell = listener),
    getIdAsync: () => Promise.resolve(service.name),
  };
  const Notifications = { requestPermission: vi.fn(), clearAll: vi.fn() };
  vi.stubGlobal('plugins', {
    OneSignal: { initialize: service.initialize, User: { pushSubscription }, Notifications },
  });
});
afterEach(() => vi.useRealTimers());

/** Starts the app. `waiting` tells after how many ms a user who signs in at once can go on. */
async function start() {
  vi.resetModules();
  const { playerId, registerPush, untilNamed } = await import('./push');
  void registerPush('id');
  document.dispatchEvent(new Event('deviceready'));
  await vi.advanceTimersByTimeAsync(0);
  const begun = Date.now();
  const waiting = untilNamed().then(() => Date.now() - begun);
  return { playerId, waiting };
}

it('a new phone is signed up at once, and its name awaited, for ten seconds at most', async () => {
  const { playerId, waiting } = await start();
  expect(service.initialize).toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(6000);
  service.tell({ current: { id: 'phone' } });
  expect([await waiting, playerId.value]).toEqual([6000, 'phone']);

  localStorage.clear();
  const unnamed = await start();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await unnamed.waiting).toBeLessThanOrEqual(10_000);
});

it('a name is awaited also while the phone still loads the service', async () => {
  vi.resetModules();
  const { playerId, registerPush, untilNamed } = await import('./push');
  void registerPush('id');
  const named = untilNamed().then(() => playerId.value);
  document.dispatchEvent(new Event('deviceready'));
  await vi.advanceTimersByTimeAsync(0);
  service.tell({ current: { id: 'phone' } });
  expect(await named).toBe('phone');
});

it('a phone begins with the name that it has kept, and leaves the others five seconds before the service starts', async () => {
  await start();
  service.tell({ current: { id: 'phone' } });
  service.initialize.mockClear();
  const { playerId, waiting } = await start();
  expect([await waiting, playerId.value]).toEqual([0, 'phone']);
  await vi.advanceTimersByTimeAsync(4900);
  expect(service.initialize).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  document.dispatchEvent(new Event('deviceready'));
  await vi.advanceTimersByTimeAsync(0);
  expect([service.initialize.mock.calls.length, playerId.value]).toEqual([1, 'phone']);
});
