import { beforeEach, describe, expect, it } from 'vitest';
import { device, GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { sentCommands } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { popUps, type NoticeProps } from '@/app/screen/pop-ups';
import { gateways } from '@/services/account';
import { batteryPercent } from './battery';
import { signalLevel, signalPercent } from './link-status';
import { onBattery, onFlowMeterStatus, onPendravelOffline, onSignalRSSI } from './status-reports';

const VALVES = 'C000000000000001';
const valves = ['_1', '_2', '_3', '_4'].map((outlet) => VALVES + outlet);
const texts = () => popUps.map(({ props }) => ((props as unknown as NoticeProps).text as { markup: string }).markup);
const from = (tId: string, t: number) => ({ gId: GATEWAY, tId, t });

beforeEach(() => {
  const controllers = valves.map((macaddr) => device({ macaddr, tType: 6, onDuration: 1, total: 5 }));
  const dataBox = { macaddr: 'B000000000000001', tType: 20, status: 'Not connected', battery: 2000 } as never;
  keepTree(gateway([...controllers, device({ tType: 10 })], { dWexlet: [dataBox] }));
});

describe('a battery report', () => {
  it.each([
    [1550, ''],
    [1520, 'is low'],
    [1490, 'is too low'],
  ])('of a four-zone controller, %s, reaches all outlets and warns once at most', (battery, text) => {
    onBattery({ ...from(VALVES, 6), battery });
    expect(gateways.value[0].pendravel!.slice(0, 4).map((outlet) => outlet.battery)).toEqual(Array(4).fill(battery));
    expect(popUps).toHaveLength(text ? 1 : 0);
    if (text) expect(texts()[0]).toContain(text);
  });

  it('brings further devices along, the data box too', () => {
    const more = [{ tId: 'B000000000000001', t: 20, b: 1300 }];
    onBattery({ ...from('D000000000000001', 10), battery: 1309, more });
    expect(gateways.value[0].dWexlet![0]).toMatchObject({ battery: 1300, status: 'Connected' });
    expect(texts()).toEqual([expect.stringContaining('is too low')]);
  });

  it('warns of one device after the other, in its own order, and once until the user has read it', async () => {
    const report = { ...from(VALVES, 6), battery: 1520, more: [{ tId: 'D000000000000001', t: 10, b: 1309 }] };
    onBattery(report);
    onBattery(report);
    expect(texts()).toEqual([expect.stringContaining('is too low')]);
    popUps[0].close();
    await settled();
    expect(texts()).toEqual([expect.stringContaining('is low')]);
    popUps[0].close();
    await settled();
    expect(texts()).toEqual([]);
    onBattery(report);
    expect(texts()).toHaveLength(1);
  });

  it('warns again if the battery became too low for the valve before the user has read that it is low', async () => {
    const report = from(VALVES, 6);
    for (const battery of [1520, 1490]) onBattery({ ...report, battery });
    for (const text of ['is low', 'is too low']) {
      expect(texts()).toEqual([expect.stringContaining(text)]);
      popUps[0].close();
      await settled();
    }
    expect(texts()).toEqual([]);
  });
});

it('a lost device stops watering with all of its outlets, and is back with its next report', () => {
  onPendravelOffline(from(VALVES, 6));
  const outlets = gateways.value[0].pendravel!.slice(0, 4);
  expect(outlets.every(({ status, total }) => status === 'Not connected' && total === 0)).toBe(true);
  onSignalRSSI({ ...from(VALVES, 6), signal: 72 });
  expect(outlets[3]).toMatchObject({ status: 'Connected', signal: 72 });
});

it.each([
  [true, ['getAllDevices']],
  [false, []],
])('devices that are back may have ended their instant waterings meanwhile, as one list tells: %s', (action, asked) => {
  const manualMode = [{ action, duration: 5 }];
  const ids = ['D000000000000001', 'D000000000000002'];
  const lost = (macaddr: string) => device({ macaddr, status: 'Not connected', currentMode: 'M', manualMode } as never);
  keepTree(gateway(ids.map(lost)));
  for (const id of [...ids, ...ids]) onSignalRSSI({ ...from(id, 28), signal: 60 });
  expect(sentCommands()).toEqual(asked);
});

it('a new firmware is that of all outlets of its device, and of no other', () => {
  hear('pendravelVer', { ...from(VALVES, 6), tVer: 'V410900' });
  expect(gateways.value[0].pendravel!.map(({ tVer }) => tVer)).toEqual([...valves.map(() => 'V410900'), undefined]);
});

it('the first flow meter that is plugged into a timer brings the note on its plug, no other one', () => {
  onFlowMeterStatus({ ...from(valves[1], 6), fms: 'on' });
  expect(popUps).toHaveLength(0);
  onFlowMeterStatus({ ...from('D000000000000001', 10), fms: 'on' });
  onFlowMeterStatus({ ...from('D000000000000001', 10), fms: 'on' });
  expect(popUps).toHaveLength(1);
  onFlowMeterStatus({ ...from(valves[1], 6), fms: 'off' });
  expect(gateways.value[0].pendravel!.map(({ fms }) => fms)).toEqual(['on', 'off', 'on', 'on', 'on']);
});

it.each([
  [{ tType: 28, battery: 1100 }, 1],
  [{ tType: 28, battery: 1648 }, 50],
  [{ tType: 28, battery: 2100 }, 107],
  [{ tType: 6, battery: 2010, batt: 3 as const }, 100],
  [{ tType: 6, battery: 1450 }, 1],
  [{ tType: 6, battery: 2047, batt: 9 as never }, 100],
])('a battery that reads %o has %s %%', (reading, percent) => {
  expect(batteryPercent(device(reading as never))).toBe(percent);
});

it('signal bands of the card, and percentages of the pages', () => {
  const levels = [0, 50, 51, 75, 85, 90].map((signal) => signalLevel(device({ signal }), undefined));
  expect(levels).toEqual([20, 100, 80, 60, 40, 20]);
  expect([0, 39, 40, 70, 71, 81, 90, 91].map(signalPercent)).toEqual([0, 100, 100, 70, 67, 36, 0, 0]);
});
