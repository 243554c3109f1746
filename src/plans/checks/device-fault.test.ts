import { expect, test } from 'vitest';
import { gateway } from '@fixtures/garden';
import { planLists } from '@/plans/rules/slot-lists';
import { DeviceType } from '@/protocol/device-types';
import type { EndDeviceRecord, GatewayRecord, OddEvenPlanRecord } from '@/protocol/records';
import { device, oddEvenPlan, slot } from '../../../cloud/records.ts';
import { deviceFault, resumingFault } from './device-fault';

const [minutesOnly, twin] = [{ tType: DeviceType.tapTimer }, { tType: DeviceType.twinTapTimer }];
const byVolume: Partial<OddEvenPlanRecord> = { wType: 'v', slot: [{ H: 5, M: 0, volExp: 100, fsDur: 120 }] };
const pulses = (ecoOnS: number, ecoOffS: number) => ({ eco: true, ecoOn: 0, ecoOnS, ecoOff: 0, ecoOffS });
const slots = (count: number) => ({ slot: Array(count).fill(slot(5, 0, 1)) });
const long = { slot: [slot(5, 0, 60)], ...pulses(30, 60) };

function at(fields: Partial<EndDeviceRecord>, home: Partial<GatewayRecord> = {}, ...others: EndDeviceRecord[]) {
  const one = device({ macaddr: 'lawn', ...fields });
  return { device: one, gateway: gateway([one, ...others], home) };
}

test.each<[string, Partial<EndDeviceRecord>, Partial<OddEvenPlanRecord>, string?]>([
  ['seconds', {}, { slot: [slot(5, 0, 0, 30)] }],
  ['seconds on a device that knows only minutes', minutesOnly, { slot: [slot(5, 0, 0, 30)] }, 'durationTooShort,60'],
  ['whole minutes there', minutesOnly, slots(1)],
  ['pulses with seconds there', minutesOnly, long, 'ecoTimeMissing,60'],
  ['pauses that its gateway has allowed before it saved power', {}, { ...long, ...pulses(30, 5) }],
  ['pauses that are too short for the device', twin, { ...long, ...pulses(30, 30) }, 'pauseTooShort,60'],
  ['more slots than the device holds', twin, slots(51), 'tooManySlots,50'],
  ['pulses that the device makes itself', {}, long],
  ['a volume', {}, byVolume],
  ['a volume without a flow meter', { fms: 'off' }, byVolume, 'flowMeterMissing'],
  ['a volume on a device that measures none', { tType: DeviceType.tapTimer2, fms: 'on' }, byVolume, 'volumesUnknown'],
])('a stored plan with %s', (_, fields, plan, fault) => {
  const [name, value] = deviceFault(at(fields), planLists('O', oddEvenPlan(plan))) ?? [];
  expect([name, value].filter(Boolean).join() || undefined).toBe(fault);
});

const paused: Partial<EndDeviceRecord> = { pausedMode: 'O', oddEvenMode: [oddEvenPlan({ slot: [slot(5, 0, 0, 50)] })] };
const master = device({ currentMode: 'Z', slaveV: ['lawn'], opGap: 15, clGap: -15 });
test.each([
  ['as it was', at(paused), undefined],
  ['with a master valve since', at(paused, {}, master), undefined],
  [
    'with a master valve since, on cold days',
    at({ ...paused, tcl: true, tclp: 0.8 }, {}, master),
    ['tooShortForMasterInCold', 170],
  ],
  ['without its flow meter', at({ ...paused, fms: 'off', oddEvenMode: [oddEvenPlan(byVolume)] }), ['flowMeterMissing']],
] as const)('a pause can end %s', (_, where, fault) => {
  expect(resumingFault(where)).toEqual(fault);
});
