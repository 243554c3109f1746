import { expect, it, vi } from 'vitest';
import { version } from '../../package.json';
import { readAppVersion } from './app';
import { describePhone } from './device';

const refuse = () => Promise.reject(new Error('Not now'));
vi.mock('./platform', () => ({ isNative: true, isAndroid: true }));
vi.mock('@capacitor/app', () => ({ App: { getInfo: refuse } }));
vi.mock('@capacitor/device', () => ({ Device: { getInfo: refuse, getId: refuse } }));

it('a phone that tells nothing of itself still has what a sign-in sends', async () => {
  expect(await readAppVersion()).toEqual({ name: version, code: 909090 });
  expect(await describePhone()).toEqual({ manufacturer: '', model: '', platform: '', version: '', uuid: '' });
});
