import { expect, test } from 'vitest';
import { gateway } from '@fixtures/garden';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { device } from '../../../cloud/records.ts';
import { openingFault, refusesToOpen } from './valve-opening';

function zoneValve(
  fields: Partial<EndDeviceRecord>,
  master: Partial<EndDeviceRecord> = {},
  home: Partial<GatewayRecord> = {},
) {
  const lawn = device({ macaddr: 'lawn', name: 'Lawn', ...fields });
  const main = device({ macaddr: 'main', name: 'Main', currentMode: 'Z', slaveV: ['lawn'], opGap: 15, ...master });
  return { device: lawn, gateway: gateway([lawn, main], home) };
}

test.each([
  ['all is well', zoneValve({}), undefined],
  ['the gateway is offline', zoneValve({}, {}, { status: 'Not connected' }), Lan.gOfflineMsg],
  ['the device is out of reach', zoneValve({ status: 'Not connected' }), Lan.pnOffline],
  ['its battery is too low', zoneValve({ battery: 1 }), Lan.replaceBtty],
  ['its master valve is out of reach', zoneValve({}, { status: 'Not connected' }), `Main: ${Lan.testErr8}`],
  ['its master valve has a low battery', zoneValve({}, { battery: 1 }), `Main: ${Lan.replaceBtty}`],
  ['another master valve is', zoneValve({}, { status: 'Not connected', slaveV: ['hedge'] }), undefined],
])('whether a valve can open when %s', (_, at, text) => {
  expect(refusesToOpen(at)).toBe(text !== undefined);
  expect(popUps.map(({ props }) => JSON.stringify(props)).join()).toContain(text ?? '');
});

test.each([
  [zoneValve({ status: 'Not connected' }), `Lawn: ${Lan.testErr8}`],
  [zoneValve({ battery: 1 }), `Lawn: ${Lan.replaceBtty}`],
  [zoneValve({}, { status: 'Not connected' }), `Lawn: Master valve Main: ${Lan.testErr8}`],
])('an order for several devices names the one that can’t open', (at, text) => {
  expect(refusesToOpen(at, { isOneOfMany: true })).toBe(true);
  expect(JSON.stringify(popUps[0].props)).toContain(text);
});

test('an opening must outlast the gap until the master valve opens', () => {
  expect(openingFault(zoneValve({}), 20)?.[0]).toBe('tooShortForMaster');
  expect(openingFault(zoneValve({}), 60)).toBeUndefined();
  expect(openingFault(zoneValve({}), 600, { on: 20, off: 60 })?.[0]).toBe('tooShortForMaster');
});
