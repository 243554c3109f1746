import { beforeEach, expect, it, vi } from 'vitest';
import { detectPosition } from './location';

const { getCurrentPosition } = vi.hoisted(() => ({ getCurrentPosition: vi.fn() }));
vi.mock('@capacitor/geolocation', () => ({ Geolocation: { getCurrentPosition } }));
beforeEach(() => vi.stubGlobal('navigator', { geolocation: {} }));

it('tells the area, and not the house', async () => {
  getCurrentPosition.mockResolvedValue({ coords: { latitude: 47.07139, longitude: -15.43884 } });
  expect(await detectPosition()).toEqual({ latitude: 47.07, longitude: -15.44 });
});

it('gives a silent phone up after a minute', async () => {
  vi.useFakeTimers();
  getCurrentPosition.mockReturnValue(new Promise(() => {}));
  const failure = expect(detectPosition()).rejects.toMatchObject({ reason: 'failed' });
  await vi.advanceTimersByTimeAsync(60_000);
  await failure;
  vi.useRealTimers();
});
