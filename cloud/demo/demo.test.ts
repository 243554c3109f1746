import { readFile } from 'node:fs/promises';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { PLACE_ON_MAP } from './demo.ts';

test('the map finds the place that the console names', async () => {
  const script = await readFile(new URL('../server/map-script.js', import.meta.url), 'utf8');
  const page: Pick<Window, 'google' | 'initGMap'> = { initGMap: () => undefined };
  runInNewContext(script, { window: page, setTimeout });
  const map = new page.google!.maps!.Geocoder();
  const found = await new Promise((resolve) => void map.geocode({ address: PLACE_ON_MAP }, resolve));
  expect(found).toMatchObject([{ formatted_address: PLACE_ON_MAP }]);
});
