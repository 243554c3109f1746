import * as ionicons from 'ionicons/icons';
import { expect, it } from 'vitest';
import { drawingOf } from './icon-drawing';
import * as ownIcons from './icons';

it('finds the shapes of every icon', () => {
  const icons = Object.entries({ ...ionicons, ...ownIcons }).filter(([, icon]) => typeof icon === 'string');
  const blank = icons.filter(([, icon]) => {
    const [svg, ...shapes] = drawingOf(icon as string);
    return (
      !svg?.attributes.viewBox || !shapes.some(({ attributes }) => attributes.d || attributes.r || attributes.width)
    );
  });
  expect(icons.length).toBeGreaterThan(1000);
  expect(blank.map(([name]) => name)).toEqual([]);
});
