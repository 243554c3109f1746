import { beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { device, GATEWAY, gateway, keepTree, LAWN, lawn } from '@fixtures/garden';
import { jump, setTime } from '@fixtures/time';
import { sendSocketCmd } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import { goToGateway } from '@/devices/list/shown-gateway';
import { online } from '@/phone/network';
import type { WateringReport } from '@/protocol/reports';
import { deviceOf, gateways } from '@/services/account';
import { ecoPause, endEcoPause } from './eco-pause';
import { liveRun } from './live-run';
import {
  onEcoWaitTimeStamp,
  onFlowMeterValue,
  onFlowRateAverage,
  onWateringOff,
  onWateringOn,
  replacedRuns,
  watchMissingReports,
} from './watering-reports';

vi.mock('@/app/link/commands');

const report = (fields: Partial<WateringReport> = {}): WateringReport => ({ gId: GATEWAY, tId: LAWN, ...fields });

const left = (onDuration: number, onDurSec = 0, total = 2, totalSec = 30) =>
  onWateringOn(report({ onDuration, onDurSec, total, totalSec, vel: 6000, vol: 500 }));

beforeEach(() => {
  setTime('2026-06-01T12:00:00Z');
  keepTree(gateway([device()]));
});

describe('a watering by time', () => {
  it('counts the seconds between two reports, and in its last minute no further than it lasts', () => {
    left(2, 30);
    expect(liveRun(lawn())).toMatchObject({ kind: 'timed', minutes: 0, seconds: 0, progress: 0 });
    jump(45);
    expect(liveRun(lawn())).toMatchObject({ minutes: 0, seconds: 45, progress: 0.3 });
    jump(60);
    expect(liveRun(lawn())).toMatchObject({ minutes: 0, seconds: 59 });
    left(0, 30);
    jump(40);
    expect(liveRun(lawn())).toMatchObject({ minutes: 2, seconds: 30 });
  });

  it('is over when the device says so, whatever times that report tells', () => {
    left(2, 30);
    onWateringOff(report({ onDuration: 1, total: 2 }));
    expect(liveRun(lawn())).toBeUndefined();
  });

  it('is over when a report of its last minutes stays away, wherever the device stands in the list by then', async () => {
    keepTree(gateway([device(), device({ macaddr: 'D000000000000002' })]));
    watchMissingReports();
    left(1);
    onWateringOn(report({ tId: 'D000000000000002', onDuration: 9, total: 10 }));
    gateways.value[0].pendravel!.reverse();
    jump(75);
    await nextTick();
    expect([liveRun(lawn()), lawn().vel]).toEqual([undefined, 0]);
    expect(liveRun(deviceOf(GATEWAY, 'D000000000000002')!)).toBeDefined();
    expect(popUps).toHaveLength(0);

    left(1);
    online.value = false;
    jump(75);
    await nextTick();
    online.value = true;
    expect(popUps).toHaveLength(1);
  });
});

it.each([
  ['a report', 600, () => onWateringOn(report({ onDuration: 10, total: 12 }))],
  ['a device list', 600, () => keepTree(gateway([device({ onDuration: 10, total: 12, onStamp: Date.now() })]))],
  [
    'a list with an old report',
    240,
    () => keepTree(gateway([device({ onDuration: 10, total: 12, onStamp: Date.now() - 360_000 })])),
  ],
])('a run whose end got lost after %s is over once its time has passed', async (_, left, tell) => {
  watchMissingReports();
  tell();
  jump(left);
  await nextTick();
  expect(liveRun(lawn())).toBeDefined();
  jump(70);
  await nextTick();
  expect(liveRun(lawn())).toBeUndefined();
});

describe('the volume', () => {
  const volume = () => liveRun(lawn())!.volume;

  it('is caught up with from the start of the run when the flow meter has first measured', () => {
    onWateringOn(report({ total: -1, onDuration: 0, onDurSec: 0 }));
    jump(30);
    onFlowMeterValue(report({ vel: 6000 }));
    expect(volume()).toBe(3000);
    jump(10);
    onFlowRateAverage(report({ vel: 1 }));
    expect(volume()).toBe(4000);
    expect(lawn().vel).toBe(1);
  });

  it('of one run is not added to the next', () => {
    left(2, 30);
    onWateringOff(report());
    jump(600);
    onWateringOn(report({ onDuration: 4, total: 5, vol: 0 }));
    onFlowMeterValue(report({ vel: 6000 }));
    expect(volume()).toBe(0);
    jump(10);
    expect(volume()).toBe(1000);
  });

  it('is 0 where nothing measures it', () => {
    onWateringOn(report({ onDuration: 4, total: 5 }));
    jump(30);
    expect(volume()).toBe(0);
  });

  it.each([
    [undefined, 12_000, 6000],
    [2, 10_000, 5000],
  ])('is corrected for devices that do not do it themselves (msgF %s)', (msgF, volExp, vol) => {
    lawn().fmc = 1.2;
    onWateringOn(report({ total: -1, onDuration: 1, wFlag: 1, volExp: 10_000, vol: 5000, msgF }));
    expect(liveRun(lawn())).toMatchObject({ kind: 'volume', volume: vol, progress: vol / volExp });
  });
});

it.each([
  [20, 20],
  [75, 0],
  [-5, 0],
  [undefined, 0],
])('a run that a device list brings, reported %s s ago, goes on at %s s', (age, seconds) => {
  const onStamp = age === undefined ? (undefined as never) : Date.now() - age * 1000;
  keepTree(gateway([device({ total: 10, onDuration: 7, vel: 6000, vol: 0, onStamp })]));
  expect(liveRun(lawn())).toMatchObject({ minutes: 3, seconds, volume: seconds * 100 });
  jump(5);
  expect(liveRun(lawn())).toMatchObject({ seconds: seconds + 5 });
});

describe('the pause of a pulse watering', () => {
  const pause = () => ecoPause(lawn());
  const startPause = () => onWateringOff(report({ ecoFlag: 1, ecoSuspend: 2, ecoSuspendS: 5 }));

  it('counts down, and ends with the next run', () => {
    startPause();
    expect(pause()).toBe(125);
    jump(65);
    expect(pause()).toBe(60);
    left(2);
    expect(pause()).toBeUndefined();
    onWateringOff(report({ ecoFlag: 2 }));
    expect(pause()).toBeUndefined();
  });

  it.each([{ status: 'Not synced' as const }, { rawOffset: undefined }])(
    'counts down at a gateway with %o',
    (fields) => {
      keepTree(gateway([device()], fields));
      startPause();
      onEcoWaitTimeStamp(report({ ecoW: Date.now() + 125_000 }));
      jump(5);
      expect(pause()).toBe(120);
    },
  );

  it('waits at 0 for the next pulse, but not after a switch to its gateway', () => {
    startPause();
    goToGateway(GATEWAY);
    jump(130);
    expect(pause()).toBe(0);
    goToGateway(GATEWAY);
    expect(pause()).toBeUndefined();
  });

  it("goes on behind a watering that the device's button has started", () => {
    startPause();
    onWateringOn(report({ total: -1, trig: 1 }));
    expect(pause()).toBeUndefined();
    jump(25);
    onWateringOff(report({ trig: 1 }));
    expect(pause()).toBe(100);
  });

  it.each([
    [125_500, 125],
    [1500, undefined],
  ])('comes with the device list or in a report, %s ms before its end', (ahead, seconds) => {
    keepTree(gateway([device({ ecoW: Date.now() + ahead })]));
    expect(pause()).toBe(seconds);
    endEcoPause(lawn());
    onEcoWaitTimeStamp(report({ ecoW: Date.now() + ahead }));
    expect(pause()).toBe(seconds);
  });
});

it('an instant watering stays on in its pauses, and a new one survives the end of the old', () => {
  Object.assign(lawn(), { currentMode: 'M', manualMode: [{ action: true, duration: 5.3 }] });
  onWateringOff(report({ isFakeOff: 1 }));
  expect(lawn().manualMode[0].action).toBe(true);
  onWateringOff(report({ isFakeOff: 0 }));
  expect(lawn().manualMode[0].action).toBe(false);
  expect(sendSocketCmd).not.toHaveBeenCalled();

  replacedRuns.add(LAWN);
  onWateringOff(report({ isFakeOff: 0 }));
  expect(sendSocketCmd).toHaveBeenCalledExactlyOnceWith('resetManualMode', {
    gMacaddr: GATEWAY,
    tMacaddr: LAWN,
    duration: 5.3,
  });
});

it.each([
  ['time', { wType: 'd', duration: 5 }],
  ['volume', { wType: 'v', duration: 0, volExp: 20 }],
] as const)(
  'an order by %s outlives the run that it replaces, also after a pause has brought the plan back',
  (_, order) => {
    onWateringOn(report({ onDuration: 0, total: -1, trig: 1 }));
    jump(600);
    const manualMode = [{ action: true, ...order, Y: 2026, X: 6, Z: 1, H: 12, M: 10 }];
    Object.assign(lawn(), { currentMode: 'T', doBack: true, manualMode });
    onWateringOff(report({ isFakeOff: 0, trig: 1 }));
    expect(lawn().manualMode[0].action).toBe(true);
  },
);
