/*
 * Fills `localStorage` with usable and unusable choices, and checks that `fillInDefaults` replaces
 * only the unusable ones and adds the missing.
 */
import { expect, it } from 'vitest';
import { fillInDefaults } from './plan-draft-defaults';

it('gives the plan editors their first values, and never takes a last choice away', () => {
  const kept = { wateringDurationT: '12', selfDuration: '', wateringDurationM: 'Self-defined', OEDate: 'odd' };
  const unusable = { wateringInterval: 'two', ecoOnDuration: 'undefined' };
  Object.entries({ ...kept, ...unusable }).forEach(([key, value]) => localStorage.setItem(key, value));
  fillInDefaults();
  expect({ ...localStorage }).toMatchObject({
    ...kept,
    wateringInterval: '2',
    ecoOnDuration: '1',
    ecoOffDuration: '1',
  });
  // The six keys set above are all among the 19 defaults, so none comes on top.
  expect(localStorage).toHaveLength(19);
});
