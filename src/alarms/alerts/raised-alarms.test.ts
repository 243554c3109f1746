import { beforeEach, describe, expect, it } from 'vitest';
import type { EndDeviceRecord } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { onAccAlarmStatus, onPnCondition, raisedAlarms } from './raised-alarms';

const outlet = (macaddr: string, fields: Partial<EndDeviceRecord> = {}) => ({ macaddr, fallAF: true, ...fields });
const devices = () => gateways.value[0].pendravel!;
const raised = () => devices().map((device) => raisedAlarms(device).map(({ alarm }) => alarm));
const from = { gId: 'A1', tId: 'D000000000000001' };

beforeEach(() => {
  const pendravel = [outlet(`${from.tId}_1`), outlet(`${from.tId}_2`, { noWaterAF: true }), outlet('D2')];
  account.value = { nexora: [{ macaddr: 'A1', pendravel }] } as never;
});

it('a device that falls tells it for all of its outlets, and takes it back', () => {
  onAccAlarmStatus({ ...from, t: 27, status: true });
  expect(raised()).toEqual([['fallFlag'], ['fallFlag'], []]);
  onAccAlarmStatus({ ...from, t: 27, status: false });
  expect(raised().flat()).toEqual([]);
});

describe('a fault of flow or valve counts', () => {
  it.each([
    [2, 'noWater', ['noWater']],
    [undefined, 'noWater', ['noWater']],
    [1, 'valveBroken', []],
    [5, 'sdf', ['sdf']],
    [11, 'sdf', []],
    [5, 'name', []],
  ])('if its alarm is on, or has no switch: type %s, %s', (type, status, alarms) => {
    onPnCondition({ gId: 'A1', tId: `${from.tId}_2`, type, status } as never);
    expect(raised()).toEqual([[], alarms, []]);
  });

  it.each([
    [{ cvf: true, pbc: true }, /high flow.* turned off the water for you\.$/],
    [{ cvf: true, pbc: true, total: -1 }, /high flow.*immediately!$/],
    [{ cvf: true, total: -1 }, /high flow.*immediately!$/],
    [{ cvf: true }, /turned off the water for you\. New waterings are not monitored/],
  ])('and tells whether the water is off, and the next watering watched: %o', (fields, told) => {
    const [{ text }] = raisedAlarms({ pbFlag: true, ...fields } as EndDeviceRecord);
    expect(text).toMatch(told);
  });
});

it.each([
  ['fallFlag', /fallen off/],
  ['valveBroken', /did not shut off the water/],
  ['noWater', /did not turn on the water/],
  ['pbFlag', /high flow/],
  ['pcFlag', /low flow/],
  ['sdf', /duration of an individual .* exceeded/],
  ['adf', /accumulated watering duration has exceeded/],
  ['adf2', /accumulated watering duration is below/],
  ['svf', /usage of an individual .* exceeded/],
  ['avf', /accumulated water usage has exceeded/],
  ['avf2', /accumulated water usage is below/],
] as const)('the banner of %s names its own fault', (alarm, fault) => {
  devices()[0][alarm] = true;
  expect(raisedAlarms(devices()[0])[0].text).toMatch(fault);
});
