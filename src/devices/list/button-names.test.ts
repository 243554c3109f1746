import { expect, it } from 'vitest';
import { buttonNames } from './button-names';

it('a long name among many is cut, but not in the middle of an emoji', () => {
  const names = ['Vegetable patch', 'Tomatoes 🍅🍅🍅', 'Lawn', 'Hedge', 'Roses'];
  expect(buttonNames(names.map((name) => ({ name })))).toEqual([
    'Vegetable ..',
    'Tomatoes ..',
    'Lawn',
    'Hedge',
    'Roses',
  ]);
});
