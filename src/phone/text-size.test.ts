import { expect, it, vi } from 'vitest';
import { followTextSize } from './text-size';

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
  followTextSize();
  const rootAt = (fontSize: string) => {
    style.fontSize = fontSize;
    change();
    return document.documentElement.style.fontSize;
  };
  expect([rootAt('17px'), rootAt('25.5px'), rootAt('53px')]).toEqual(['16px', '24px', '32px']);
  const fieldText = 17 / 16;
  expect(parseFloat(rootAt('14px')) * fieldText).toBeCloseTo(16);
});
