import { beforeEach, expect, it, vi } from 'vitest';

const phone = vi.hoisted(() => ({
  isNative: true,
  type: 'wifi',
  refuses: false,
  tell: (_status: { connectionType: string }) => {},
}));

vi.mock('./platform', () => phone);
vi.mock('@capacitor/network', () => ({
  Network: {
    addListener: (_event: string, listener: typeof phone.tell) => void (phone.tell = listener),
    getStatus: () => (phone.refuses ? Promise.reject(new Error()) : Promise.resolve({ connectionType: phone.type })),
  },
}));

beforeEach(() => vi.resetModules());

it('a phone has no network only once it says so again a second later, and is asked until it has one', async () => {
  vi.useFakeTimers();
  const { isOffline, onOtherNetwork } = await import('./network');
  const otherNetwork = vi.fn();
  onOtherNetwork(otherNetwork);
  await vi.advanceTimersByTimeAsync(0);
  const after = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return [isOffline(), otherNetwork.mock.calls.length];
  };

  phone.tell({ connectionType: 'none' });
  expect([await after(900), await after(200)]).toEqual([
    [false, 0],
    [false, 1],
  ]);

  phone.type = 'none';
  phone.tell({ connectionType: 'none' });
  expect([await after(900), await after(200), await after(60_000)]).toEqual([
    [false, 1],
    [true, 1],
    [true, 1],
  ]);
  phone.refuses = true;
  expect(await after(1000)).toEqual([true, 1]);
  Object.assign(phone, { type: 'cellular', refuses: false });
  expect(await after(1000)).toEqual([false, 2]);
  expect(otherNetwork.mock.calls, 'whether the old network is back').toEqual([[true], [false]]);
  vi.useRealTimers();
});

it('a browser without a network is online as long as the server of its page answers', async () => {
  phone.isNative = false;
  vi.stubGlobal('navigator', { onLine: false });
  const { online } = await import('./network');
  expect(online.value, 'the page has just come').toBe(true);

  const server = vi.fn<typeof fetch>().mockRejectedValue(new TypeError('No network'));
  vi.stubGlobal('fetch', server);
  window.dispatchEvent(new Event('offline'));
  await vi.waitFor(() => expect(server).toHaveBeenCalledOnce());
  expect(online.value).toBe(false);

  server.mockResolvedValue(new Response());
  window.dispatchEvent(new Event('offline'));
  await vi.waitFor(() => expect(online.value).toBe(true));
  vi.unstubAllGlobals();
});
