import { expect, it } from 'vitest';
import { replaced } from '../scripts/replaced';

it('a phone project without the text to replace stops the build, instead of keeping its old version', () => {
  const gradle = 'versionCode 1\nversionName "1.0"\n';
  expect(replaced(gradle, /versionCode \d+/, 'versionCode 10203')).toBe('versionCode 10203\nversionName "1.0"\n');
  for (const text of ['versionKey = ', /versionKey = \d+/])
    expect(() => replaced(gradle, text, '')).toThrow('versionKey');
});
