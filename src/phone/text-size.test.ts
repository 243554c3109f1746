import { beforeEach, expect, it, vi } from 'vitest';
import { followTextSize } from './text-size';

const { phone, TextZoom } = vi.hoisted(() => ({
  phone: { isAndroid: false },
  TextZoom: { getPreferred: vi.fn(), set: vi.fn() },
}));
vi.mock('./platform', () => phone);
vi.mock('@capacitor/text-zoom', () => ({ TextZoom }));

const root = document.documentElement.style;
beforeEach(() => void (root.fontSize = ''));

it('follows the text size of an iPhone from where its fields have 16 px, and keeps that at the standard one', () => {
  const style = { fontSize: '' };
  let change = (): void => {};
  vi.stubGlobal('CSS', { supports: () => true });
  vi.stubGlobal('getComputedStyle', () => style);
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = change;
      constructor(follow: () => void) {
        change = follow;
      }
    },
  );
  void followTextSize();
  const rootAt = (fontSize: string) => {
    style.fontSize = fontSize;
    change();
    return root.fontSize;
  };
  expect([rootAt('17px'), rootAt('25.5px'), rootAt('53px')]).toEqual(['16px', '24px', '32px']);
  const fieldText = 17 / 16;
  expect(parseFloat(rootAt('14px')) * fieldText).toBeCloseTo(16);
});

it('enlarges the page only once on Android, by itself or by the phone', async () => {
  phone.isAndroid = true;
  TextZoom.getPreferred.mockResolvedValue({ value: 1.3 });
  TextZoom.set.mockRejectedValueOnce(new Error('no web view'));
  await expect(followTextSize()).rejects.toThrow('no web view');
  expect(root.fontSize).toBe('');

  await followTextSize();
  expect(TextZoom.set).toHaveBeenLastCalledWith({ value: 1 });
  expect(root.fontSize).toBe('20.8px');
});

it('comes late to a page that has stopped waiting for it, so that nobody looks at a white one', async () => {
  phone.isAndroid = true;
  vi.useFakeTimers();
  let tell = (_size: { value: number }): void => {};
  TextZoom.getPreferred.mockReturnValue(new Promise((resolve) => (tell = resolve)));
  const waiting = followTextSize().catch(() => root.fontSize);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await waiting).toBe('');
  tell({ value: 1.3 });
  await vi.advanceTimersByTimeAsync(0);
  expect(root.fontSize).toBe('20.8px');
  vi.useRealTimers();
});
