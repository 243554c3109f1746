import { expect, it } from 'vitest';
import type { VolumeUnit } from '@/protocol/users';
import { costText, roundedVolume, type WaterPrice } from './water-price';

it.each<[string, number, VolumeUnit, WaterPrice, string]>([
  ['cubic metre', 1_000_000, 'L', { wf: 2.5 }, '2.50'],
  ['cubic metre, whatever gallons cost by', 1_000_000, 'L', { wf: 2.5, cu: 'G' }, '2.50'],
  ['1000 gallons', 3_785_410, 'G', { wf: 3, cu: 'G' }, '3.00'],
  ['100 cubic feet', 2_831_683.52, 'G', { wf: 4 }, '4.00'],
  ['1, where no rate is set', 1_000_000, 'L', {}, '1.00'],
  ['whole yen', 800, 'L', { wf: 150, country: 'JP' }, '0'],
  ['parts of other money', 800, 'L', { wf: 150 }, '0.12'],
])('water costs by the %s', (_name, ml, unit, price, expected) => {
  expect(costText(ml, unit, price)).toBe(expected);
});

it('volumes have as many decimals as their meter', () => {
  expect([roundedVolume(500, 'L', 1), roundedVolume(1005, 'L', 2), roundedVolume(3785.41, 'G', 1)]).toEqual([
    '0.5',
    '1.01',
    '1.0',
  ]);
});
