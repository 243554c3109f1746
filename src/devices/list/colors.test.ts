import { expect, it } from 'vitest';
import { deviceColors, deviceStyle } from './colors';

it('repeats its colours after thirty devices, with the same name colour', () => {
  expect(deviceColors).toHaveLength(64);
  expect(deviceColors[2]).toBe('rgba(233, 30, 125, 0.85)');
  expect(deviceStyle(34)).toEqual(deviceStyle(4));
  expect(deviceStyle(64)).toEqual(deviceStyle(0));
});

it('keeps every device name readable on its colour', () => {
  const contrasts = deviceColors.map((_, entry) => {
    const { background, color } = deviceStyle(entry);
    const [red, green, blue, opacity] = background.match(/[\d.]+/g)!.map(Number) as [number, number, number, number];
    const fill = luminance([red, green, blue].map((part) => part * opacity + 255 * (1 - opacity)));
    return color === '#fff' ? 1.05 / (fill + 0.05) : (fill + 0.05) / 0.05;
  });
  expect(Math.min(...contrasts)).toBeGreaterThan(4.5);
});

/** Relative luminance as WCAG defines it. */
function luminance(rgb: number[]): number {
  const [red, green, blue] = rgb.map((part) => {
    const share = part / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
