/*
 * Checks rounding by decimal digits, including negative and very small numbers.
 */
import { expect, it } from 'vitest';
import { roundToHundredths, roundToTenths, roundVolume } from './rounding';

it('numbers are rounded as they are written, halves up', () => {
  // 1e-7 already has an exponent, so appending another gives NaN, and `toFixed` takes over.
  expect([roundToTenths(2.45), roundToHundredths(1.005), roundToTenths(-2.45), roundToHundredths(1e-7)]).toEqual([
    2.5, 1.01, -2.4, 0,
  ]);
  expect([roundVolume(3), roundVolume(3.25)]).toEqual([3, 3.3]);
});
