import { beforeEach, expect, it, test, vi } from 'vitest';
import { device, gateway, keepTree, LAWN } from '@fixtures/garden';
import { texts, titles } from '@fixtures/pop-ups';
import { hearOfLawn } from '@fixtures/server';
import { files } from '@fixtures/settings-files';
import { sent } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import {
  editRainThresholds,
  rainFault,
  rainSettings,
  saveRainSettings,
  toggleRainSkip,
  type RainSettings,
} from './rain-skip';

vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

const rain = { rainP: 5, rainF: 10, wc: false };
const place = { geoLoc: 'Rome', coord: [12.5, 41.9] as [number, number] };
const windows = { _id: 'home', ...place, rPhour: 1, rFhour: 2 };

const keep = (fields: Partial<EndDeviceRecord> = {}, home: Partial<GatewayRecord> = {}) =>
  keepTree(gateway([device({ ...rain, ...fields })], { ...windows, ...home }));
const at = () => ({ gateway: gateways.value[0], device: gateways.value[0].pendravel![0] });
const save = (change: Partial<RainSettings>) => saveRainSettings(LAWN, { ...rainSettings(at()), ...change });

beforeEach(() => void files.set('wc', 'true'));

test.each([
  [[0, 150], 'mm', undefined],
  [[150.5, 1], 'mm', 'rs2'],
  [[6, 1.25], 'inch', undefined],
  [[1, 6.1], 'inch', 'rs3'],
  [[null, 1], 'mm', 'rs1'],
  [[1.255, 1], 'mm', 'rs1'],
  [[-1, 1], 'mm', 'rs1'],
] as const)('thresholds of %o %s give %s', (amounts, unit, fault) => {
  expect(rainFault([...amounts], unit)).toBe(fault);
});

test('each gateway has its own unit, and defaults in it', () => {
  keep({ rainP: undefined }, { rUnit: 'inch', rFhour: 0 });
  expect(rainSettings(at())).toMatchObject({ rainP: 0.12, rainF: 10, rPhour: 2, rFhour: 2 });
  expect(save({ rainP: 7 })).toBe(false);
  expect(texts()).toEqual([Lan.rs3]);
});

test.each<[Partial<RainSettings>, string | undefined, object]>([
  [{}, undefined, {}],
  [{ wc: true }, 'editPendravelWc', { wc: true }],
  [{ rainP: 6 }, 'editRainfallTH', { rainP: 6, rainF: 10, rFhour: 2, rPhour: 1 }],
  [{ rFhour: 0.25 }, 'editRainfallTH', { rainP: 5, rainF: 10, rFhour: 0.25, rPhour: 1 }],
  [{ rainF: 0, wc: true }, 'editRsSetting', { rainP: 5, rainF: 0, rFhour: 2, rPhour: 1, wc: true }],
])('a change of %o sends %s', (change, command, payload) => {
  keep();
  expect(save(change)).toBe(!command);
  expect(sent).toEqual(command ? [{ command, payload: { gId: 'home', tMacaddr: LAWN, ...payload } }] : []);
});

test.each([
  ['editRainfallTH-res', 'editPendravelWc-res'],
  ['editPendravelWc-res', 'editRainfallTH-res'],
] as const)('switch and thresholds change together when %s comes before %s', (first, second) => {
  keep();
  save({ rainP: 6, wc: true });
  const thresholds = { rainP: 6, rainF: 10, rPhour: 1, rFhour: 2 };
  hearOfLawn(first, thresholds);
  hearOfLawn(second, thresholds);
  expect(at().device).toMatchObject({ wc: true, rainP: 6 });
  expect(texts()).toEqual([Lan.rsen]);
});

it('takes over what another phone has changed without a word', () => {
  keep({ wc: true });
  hearOfLawn('editPendravelWc-res');
  hearOfLawn('editRainfallTH-res', { rainP: 1, rainF: 2, rPhour: 3, rFhour: 0.5 });
  expect(at().device).toMatchObject({ wc: false, rainP: 1, rainF: 2 });
  expect(at().gateway).toMatchObject({ rPhour: 3, rFhour: 0.5 });
  hearOfLawn('editPendravelWc-res', { result: 'gOffline' });
  expect(texts()).toEqual([]);
});

it('leaves the form open with all that was typed until the server has taken it', async () => {
  keep();
  await editRainThresholds(at().device, true);
  save({ rainP: 6, wc: true });
  hearOfLawn('editRsSetting-res', { result: 'gOffline', gMacaddr: undefined, tMacaddr: undefined });
  expect(at()).toMatchObject({ gateway: { status: 'Not connected' }, device: rain });
  expect(popUps.map(({ page }) => page)).toEqual(['rain-thresholds', 'notice']);
  save({ rainP: 6 });
  hearOfLawn('editRainfallTH-res', { rainP: 6, rainF: 10, rPhour: 1, rFhour: 2 });
  expect(texts()).toEqual([Lan.gOfflineMsg, Lan.rsThres]);
});

it('refuses the switch of a gateway that is offline or too old', () => {
  for (const [home, text] of [
    [{ status: 'Not connected' }, Lan.gOfflineMsg],
    [{ gVer: 'S030101' }, Lan.gverRainErr],
  ] as const) {
    keep({}, home);
    toggleRainSkip(at().gateway, at().device);
    expect(texts().at(-1)).toBe(text);
  }
  expect(sent).toEqual([]);
});

it('explains rain skip on its first use, before the form', async () => {
  files.clear();
  keep();
  const opened = editRainThresholds(at().device);
  await settled();
  expect(titles()).toEqual([Lan.rsTitle]);
  popUps[0].close();
  await opened;
  await editRainThresholds(at().device);
  expect(popUps.map(({ page }) => page)).toEqual(['rain-thresholds', 'rain-thresholds']);
});
