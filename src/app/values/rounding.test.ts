import { expect, it } from 'vitest';
import { formatVolExp, roundToOne, roundToTwo } from './rounding';

it('numbers are rounded as they are written, halves up', () => {
  expect([roundToOne(2.45), roundToTwo(1.005), roundToOne(-2.45), roundToTwo(1e-7)]).toEqual([2.5, 1.01, -2.4, 0]);
  expect([formatVolExp(3), formatVolExp(3.25)]).toEqual([3, 3.3]);
});
