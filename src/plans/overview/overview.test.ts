import { beforeEach, expect, it, test } from 'vitest';
import { gateway, GATEWAY, keepTree } from '@fixtures/garden';
import { setTime } from '@fixtures/time';
import { shown } from '@/app/garden/shown';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { DAY, plus, wallTime } from '@/services/wall-time';
import { device, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../../cloud/records.ts';
import {
  chooseOverviewDevice,
  dateLabel,
  openOneDayPlan,
  openOverview,
  overviewDays,
  plannedDevices,
} from './overview';
import { plannedPieces } from './overview-days';

/** Monday, 15 June 2026, and the 30 days after it. */
const days = Array.from({ length: 31 }, (_, index) => plus(wallTime({ Y: 2026, X: 6, Z: 15 }), index * DAY));
const six = [slot(6, 0, 10)];
const from = (X: number, Z: number, interval: number, act = true) =>
  intervalPlan({ Y: 2026, X, Z, interval, act, slot: six });
const dated = (X: number, Z: number, e = false) => ({ ...six[0], Y: 2026, X, Z, e });

test.each([
  ['started earlier', { currentMode: 'I', intervalMode: [from(6, 5, 3)] }, [2, 5, 8, 11, 14, 17, 20, 23, 26, 29]],
  ['starts later', { currentMode: 'I', intervalMode: [from(6, 20, 7), from(6, 15, 1, false)] }, [5, 12, 19, 26]],
  ['starts after the last day', { currentMode: 'I', intervalMode: [from(7, 16, 1)] }, []],
  ['never started', { currentMode: 'I', intervalMode: [intervalPlan({ slot: six }), from(6, 15, 30)] }, [0, 30]],
  ['Mondays', { currentMode: 'T', timerMode: [sevenDayPlan({ Mo: six })] }, [0, 7, 14, 21, 28]],
  ['July', { currentMode: 'Y', monthMode: [monthPlan({ Jul: six })] }, days.map((_, day) => day).slice(16)],
  ['dates', { currentMode: 'D', delayMode: [dated(6, 14), dated(6, 15, true), dated(7, 15), dated(7, 16)] }, [0, 30]],
  ['paused', { currentMode: 'N', pausedMode: 'T', timerMode: [sevenDayPlan({ Mo: six })] }, []],
] as [string, Partial<EndDeviceRecord>, number[]][])('a plan waters on its days only: %s', (_, fields, expected) => {
  const planned = plannedPieces(device(fields), days);
  expect(planned.flatMap((pieces, day) => (pieces.length ? day : []))).toEqual(expected);
});

it('takes odd and even days from each month: the 31st and the 1st are both odd', () => {
  const august = [30, 31, 32, 33].map((day) => plus(wallTime({ Y: 2026, X: 7, Z: 1 }), (day - 1) * DAY));
  const watersOn = (date: boolean) =>
    plannedPieces(device({ currentMode: 'O', oddEvenMode: [oddEvenPlan({ date, slot: six })] }), august);
  expect(watersOn(false).map(({ length }) => length)).toEqual([0, 1, 1, 0]);
  expect(watersOn(true).map(({ length }) => length)).toEqual([1, 0, 0, 1]);
});

const eco = { eco: true, ecoOn: 3, ecoOff: 2 };
const byVolume = [{ H: 6, M: 0, volExp: 20, fsDur: 30 }];
test.each([
  ['pulses', { ...eco, slot: six }, {}, [[360, 3], [365, 3], [370, 3], [375, 1]]], // prettier-ignore
  ['more on hot days', { slot: six }, { tcwpf: 1, tchp: 0.2 }, [[360, 12]]],
  ['less on cool days', { slot: six }, { tcwpf: 2, tclp: 0.5 }, [[360, 5]]],
  ['a pulse that became shorter', { ...eco, slot: six }, { tcwpf: 2, tclp: 0.8 }, [[360, 2]]],
  ['a volume with its longest time', { slot: byVolume, wType: 'v' }, { tcwpf: 1, tchp: 0.2 }, [[360, 30, 20]]],
] as [string, object, Partial<EndDeviceRecord>, number[][]][])('shows %s', (_, plan, fields, expected) => {
  const one = device({ currentMode: 'O', oddEvenMode: [oddEvenPlan({ date: false, ...plan })], ...fields });
  const [pieces] = plannedPieces(one, days);
  const found = pieces.map(({ start, length, volume }) => [start / 60, length / 60, ...(volume ? [volume] : [])]);
  expect(found).toEqual(expected);
});

it('shows no more pulses than fit into a day, though a plan has a million', () => {
  const plan = oddEvenPlan({ date: false, eco: true, ecoOn: 0.001, ecoOff: 0, slot: [slot(0, 0, 1000)] });
  const [pieces] = plannedPieces(device({ currentMode: 'O', oddEvenMode: [plan] }), days);
  expect(pieces).toHaveLength(5760);
});

beforeEach(() => showDeviceList());

function openGateways(rawOffset: number): void {
  const daily = (name: string, H: number) =>
    device({ name, currentMode: 'I', intervalMode: [{ ...from(6, 1, 1), slot: [slot(H, 0, 10)] }] });
  const here = gateway([daily('Lawn', 7), daily('Hedge', 6)], { rawOffset });
  keepTree(here, gateway([daily('Roses', 6), device({ name: 'Pots' })], { macaddr: 'AAAA000000000002' }));
  shown.gateway = GATEWAY;
}

it('begins with the gateway’s own day, not with the phone’s', () => {
  setTime('2026-06-01T20:00:00Z');
  openGateways(10 * 3600);
  openOverview('one');
  expect([dateLabel(overviewDays.value[0]), dateLabel(overviewDays.value[30])]).toEqual(['02-06', '02-07']);
  expect([shownPanel.value, plannedDevices.value.length]).toEqual(['overview', 2]);
});

it('lists the waterings of a day of all gateways, or those of one device', () => {
  setTime('2026-06-01T08:00:00Z');
  openGateways(0);
  openOverview('all');
  const listed = () => (popUps.at(-1)!.props.waterings as { device: { name: string } }[]).map((one) => one.device.name);
  openOneDayPlan(4);
  expect([popUps[0].props.title, listed()]).toEqual(['Watering Plan - 05-06 Friday', ['Hedge', 'Roses', 'Lawn']]);
  chooseOverviewDevice(plannedDevices.value[2].id);
  openOneDayPlan(4);
  expect(listed()).toEqual(['Roses']);
  chooseOverviewDevice(plannedDevices.value[3].id);
  openOneDayPlan(4);
  expect(popUps.at(-1)!.props.text).toBe('There is no watering plan on 05-06.');
});

it('says so while the gateway’s time is unknown', () => {
  setTime('2026-06-01T08:00:00Z');
  keepTree(gateway([], { rawOffset: undefined, dstOffset: undefined }));
  shown.gateway = GATEWAY;
  openOverview('one');
  expect([shownPanel.value, popUps.length]).toEqual(['deviceList', 1]);
});
