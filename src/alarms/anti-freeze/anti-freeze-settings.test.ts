import { beforeEach, expect, it } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { sent, sentPayloads } from '@fixtures/socket';
import { forgetAwaited } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { preferences } from '@/services/preferences';
import { antiFreeze, type AntiFreeze } from './anti-freeze';
import { antiFreezeChoices, editAntiFreeze, saveAntiFreeze } from './anti-freeze-settings';
import { flushPreview } from './flush-preview';

const outlet = (number: number, fields: Partial<EndDeviceRecord> = {}) =>
  device({ macaddr: `D000000000000001_${number}`, name: `Zone ${number}`, tType: 27, ...fields });
const lawn = () => gateways.value[0].pendravel![0];
const settings = (at = lawn()) => antiFreeze(gateways.value[0], at);
const save = (changes: Partial<AntiFreeze>, at = lawn()) => saveAntiFreeze(at.macaddr, { ...settings(at), ...changes });

beforeEach(() => {
  preferences.tUnit = 'C';
});

it('what was chosen in Fahrenheit comes back as it was chosen', () => {
  keepTree(gateway([device()]));
  preferences.tUnit = 'F';
  for (const saft of antiFreezeChoices(settings()).saft) {
    for (const saff of antiFreezeChoices(settings()).saff) {
      sent.splice(0);
      forgetAwaited();
      if (save({ saft, saff })) continue;
      const [{ payload }] = sent;
      hear('editSafp-res', { result: 'Succeed', ...payload });
      expect(settings()).toMatchObject({ saft, saff });
    }
  }
  expect(lawn()).toMatchObject({ saft: -5, saff: 11.1 });
});

it('a value from the other scale is offered, and stays as it is stored while another one changes', () => {
  keepTree(gateway([device({ saft: 4.4, saff: 3, safg: 0.25, tf: 4000 })]));
  expect(antiFreezeChoices(settings()).saft.slice(0, 3)).toEqual([5, 4.4, 4]);
  expect(save({ safd: 1 })).toBe(false);
  preferences.tUnit = 'F';
  expect(settings()).toMatchObject({ saft: 40, saff: 5 });
  save({ isOn: false });
  const kept = { saft: 4.4, saff: 3, safg: 0.25, tf: 4000, mZone: false };
  expect(sentPayloads().map(({ value }) => value)).toMatchObject([
    { ...kept, safd: 1, safp: false },
    { ...kept, safd: 0.1, safp: true },
  ]);
});

it('nothing is sent without a change, or for an outlet that is a master valve', () => {
  keepTree(gateway([outlet(1), outlet(2, { currentMode: 'Z' })]));
  expect([save({}), save({ safz: '2' }), sent]).toEqual([true, false, []]);
});

it('the first outlet keeps the settings of all, wherever the lists have it', () => {
  keepTree(gateway([outlet(2), outlet(1)]));
  editAntiFreeze(lawn());
  save({ safz: '2', saft: 3 });
  const [{ payload }] = sent;
  expect(payload.value).toMatchObject({ mZone: true, safz: '2', mZoneIndex: 1, safzName: 'Zone 2' });
  gateways.value[0].pendravel!.unshift(device({ macaddr: 'D2' }));
  hear('editSafp-res', { result: 'Succeed', ...payload });
  expect(gateways.value[0].pendravel!.map(({ saft, safz }) => [saft, safz])).toEqual([
    [undefined, undefined],
    [undefined, undefined],
    [3, '2'],
  ]);
  expect(popUps).toEqual([]);
});

it('a refusal leaves the form open, and is told only on the phone that asked', () => {
  keepTree(gateway([device()]));
  const refusal = { result: 'gNotMatch', gMacaddr: gateways.value[0].macaddr, tMacaddr: lawn().macaddr };
  hear('editSafp-res', refusal);
  editAntiFreeze(lawn());
  save({ saft: 3 });
  hear('editSafp-res', refusal);
  expect(popUps.map(({ page }) => page)).toEqual(['anti-freeze', 'notice']);
  expect(settings().saft).toBe(0);
});

it.each([
  [0.1, 20, ['12 s', '14 s', '17 s', '21 s', '25 s']],
  [3, 10, ['3 min 18 s', '3 min 38 s', '4 min', '4 min 24 s', '4 min 50 s']],
  [0.05, 10, ['6 s', '6 s', '7 s', '7 s', '8 s']],
  [0.3, 100, ['1 min', '2 min', '4 min', '8 min', '16 min']],
  [0.03, 500, ['18 s', '1 min 48 s', '10 min 48 s', '64 min 48 s', '388 min 48 s']],
])('a first flush of %s grows by %s %%', (safd, safg, results) => {
  const rows = flushPreview({ saft: 0, saff: 2, safd, safg } as AntiFreeze);
  expect(rows.map(({ result }) => result)).toEqual(results);
  expect(rows[1].temperature).toBe('-4\u00a0°C');
});
