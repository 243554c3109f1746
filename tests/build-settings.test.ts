import { expect, it } from 'vitest';
import settings from '@/services/settings?raw';
import { warningsOf } from '../scripts/build-settings';

/** Without the first of these a build stops; the others have defaults that are right for phones. */
const needNoWarning = ['VITE_BASE_URL', 'VITE_COMPANY_NAME', 'VITE_WEATHER_TEST_POINTS'];

const namesIn = (text: string) => [...new Set(text.match(/VITE_\w+/g))].sort();

it('a phone build names each setting that is not set', () => {
  const names = namesIn(settings).filter((name) => !needNoWarning.includes(name));
  expect(namesIn(warningsOf({}).join())).toEqual(names);
  expect(namesIn(warningsOf({ VITE_MAP_API_KEY: 'key' }).join())).not.toContain('VITE_MAP_API_KEY');
  expect(warningsOf(Object.fromEntries(names.map((name) => [name, 'set'])))).toEqual([]);
});
