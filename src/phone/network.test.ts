import { expect, it, vi } from 'vitest';

const phone = vi.hoisted(() => ({ type: 'wifi', refuses: false, tell: (_status: { connectionType: string }) => {} }));

vi.mock('./platform', () => ({ isNative: true }));
vi.mock('@capacitor/network', () => ({
  Network: {
    addListener: (_event: string, listener: typeof phone.tell) => void (phone.tell = listener),
    getStatus: () => (phone.refuses ? Promise.reject(new Error()) : Promise.resolve({ connectionType: phone.type })),
  },
}));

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
