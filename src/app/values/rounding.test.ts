import { expect, it } from 'vitest';
import { roundToOne, roundToTwo, shownVolume } from './rounding';

it('numbers are rounded as they are written, halves up', () => {
  expect([roundToOne(2.45), roundToTwo(1.005), roundToOne(-2.45), roundToTwo(1e-7)]).toEqual([2.5, 1.01, -2.4, 0]);
  expect([shownVolume(3), shownVolume(3.25)]).toEqual([3, 3.3]);
});
