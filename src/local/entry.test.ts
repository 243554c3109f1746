import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { device, GATEWAY, gateway, keepTree, LAWN } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { lastPayload } from '@fixtures/socket';
import { startAnew } from '@fixtures/start-anew';
import { setTime } from '@fixtures/time';
import { dismissAlarm } from '@/alarms/alerts/dismissal';
import { scanId } from '@/app/input/scan-id';
import { sendSocketCmd } from '@/app/link/commands';
import { dispatch } from '@/app/link/link';
import { shownPanel } from '@/app/screen/panels';
import { accountVolumeUnit } from '@/app/values/amounts';
import { chosenTimeZone, timeInChosenZone } from '@/devices/gateway/time-zone';
import { openAddDevice } from '@/devices/inventory/add-device';
import { removeDevice } from '@/devices/inventory/remove-device';
import { warnOfLowBatteries } from '@/devices/live/battery';
import { overdueDevices } from '@/devices/live/live-run';
import { localEvents } from '@/local-server-events';
import { mostPulses, takesSeconds } from '@/plans/checks/limits';
import { DeviceType } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import { forgetDeviceList, gateways, reachedGateway, user } from '@/services/account';
import { Lan } from '@/services/texts';
import { setUpLocalAccess } from './entry';
import { layLocalLimits } from './values';

vi.mock('@/phone/zeroconf', () => ({ browseServices: () => Promise.resolve() }));
vi.mock('@/phone/scanner', () => ({
  scanCode: () => Promise.reject(new Error('No access')),
  isCameraRefused: () => true,
}));

const hear = (event: string, message: object) => dispatch(localEvents, event as ServerEvent, message as never);

beforeAll(() => {
  setUpLocalAccess();
  layLocalLimits();
});

beforeEach(() => {
  setTime('2026-06-01T08:00Z');
  reachedGateway.value = { macaddr: GATEWAY, server_linked: true };
  keepTree(gateway([device()]));
});

it('removes a device by the ID of the outlet that was chosen, and with all its outlets', async () => {
  const outlets = [1, 2].map((n) => device({ macaddr: `D000000000000002_${n}`, tType: DeviceType.valveController2 }));
  keepTree(gateway([device(), ...outlets]));
  void removeDevice(gateways.value[0], outlets[1]);
  await answer(true);
  expect(lastPayload('removePendravel')).toMatchObject({ tMacaddr: 'D000000000000002_2', tIndex: 2 });
  hear('removePendravel-res', { result: 'Succeed', t: DeviceType.valveController2, gIndex: 0, tIndex: 2 });
  expect(gateways.value[0].pendravel).toHaveLength(1);
});

it.each([
  [DeviceType.flowTapTimer, false, 10],
  [DeviceType.valveController1, true, 70],
])('dismisses an alarm of type %i with adv %s, and waits %i s', async (tType, adv, seconds) => {
  keepTree(gateway([device({ tType, tVer: 'V001000' })], { gVer: 'G999999' }));
  void dismissAlarm(device(), 'noWater');
  await answer(true);
  expect(lastPayload('dischargeAlarm')).toMatchObject({ adv });
  vi.advanceTimersByTime(seconds * 1000 - 1);
  expect(told()).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(told()).toBe(Lan.timeout);
});

it('takes the volume unit and the user from a first list that comes over the link', () => {
  forgetDeviceList();
  user.value = {};
  const device = { nexora: [gateway([])], volU: 'G', username: 'ada' };
  hear('getAllDevices-res', { device, GTimeStamps: [], dT: 0 });
  expect([accountVolumeUnit(), user.value]).toMatchObject(['G', { username: 'ada' }]);
});

it('leaves the form for the list when a device is there already', () => {
  openAddDevice();
  sendSocketCmd('addPendravel', { gMacaddr: GATEWAY, tMacaddr: 'D0000000000000090000' } as never);
  hear('addPendravel-res', { result: 'Existing' });
  expect([shownPanel.value, told()]).toEqual(['deviceList', Lan.add_pn_abort]);
});

it.each([
  ['device', Lan.scanFailMsg6],
  ['gateway', Lan.scanFailMsg4],
] as const)('asks to type the ID of a %s when the camera is refused', async (kind, text) => {
  void scanId(kind);
  await answer();
  expect(told()).toBe(text);
});

it('takes whole minutes and counts each pulse, also for a device that can do more', () => {
  const newest = device({ tType: DeviceType.twinTapTimerN32 });
  expect([takesSeconds(newest), mostPulses(gateways.value[0], newest, 'T')]).toEqual([false, 99]);
});

it.each([
  [1351, undefined],
  [1350, 'is low'],
  [1310, 'is low'],
  [1309, 'is too low'],
])('judges a reading of %i alike for every battery', (battery, words) => {
  for (const tType of [DeviceType.tapTimer, DeviceType.valveController1]) {
    startAnew();
    warnOfLowBatteries([device({ battery, tType })]);
    expect(/is (too )?low/.exec(JSON.stringify(told() ?? ''))?.[0]).toBe(words);
  }
});

it('gives up a long run 68 s after its last report, and 64 s after the one in a list', () => {
  const overdueAround = (seconds: number) =>
    [-1, 0].map((more) => overdueDevices(Date.now() + (seconds + more) * 1000));
  hear('wateringOn', { gId: GATEWAY, tId: LAWN, onDuration: 20, total: 30 });
  expect(overdueAround(68)).toEqual([[], [LAWN]]);
  keepTree(gateway([device({ onDuration: 20, total: 30, onStamp: Date.now() - 20_000 })]));
  expect(overdueAround(44)).toEqual([[], [LAWN]]);
});

it("shows the time of a chosen zone, not that of the gateway's own clock", () => {
  chosenTimeZone.offset = 20_700;
  expect(timeInChosenZone(GATEWAY)).toMatch(/13:45$/);
});

it("keeps a reached gateway's devices connected while the server's list has lost it", () => {
  const nexora = [gateway([device()], { status: 'Not connected' })];
  hear('getAllDevices-res', { device: { nexora }, GTimeStamps: [], dT: Date.now() });
  expect(gateways.value[0].pendravel![0].status).toBe('Connected');
});
