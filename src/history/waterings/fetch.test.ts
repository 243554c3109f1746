import { beforeEach, expect, it, vi } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sentPayloads } from '@fixtures/socket';
import { setTime, settled } from '@fixtures/time';
import { panelSteps, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps, type NoticeProps } from '@/app/screen/pop-ups';
import type { HistoryRecord } from '@/protocol/history';
import { Lan } from '@/services/texts';
import { changeHistoryRange, openDeviceHistory, openGardenHistory } from './fetch';
import { shownHistory } from './shown-history';

const lawn = device({ macaddr: 'D000000000000001', name: 'Lawn' });
const roses = device({ macaddr: 'D000000000000002', name: 'Roses', tType: 0 });
const pots = device({ macaddr: 'D000000000000003', name: 'Pots', tType: 9 });

const notice = () => popUps.at(-1)?.props as unknown as NoticeProps;

/** The server's answer to the latest request. */
const answer = (records: Partial<HistoryRecord>[], more: object = {}): void =>
  hear('wateringHistoryChunk-res', { records, isLast: true, ...more });

const minutes = () => shownHistory.value?.days.map(({ seconds }) => seconds.watering / 60).filter(Boolean);

beforeEach(() => {
  showDeviceList();
  localStorage.setItem('wateringDetails', 'true');
  setTime('2026-06-30T20:00:00Z');
  // At the first gateway the 1st of July has begun; where the phone is, it is still June.
  keepTree(gateway([lawn, roses], { rawOffset: 9 * 3600 }), gateway([pots], { macaddr: 'AAAA000000000002' }));
});

it('a history ends with the day that it is at the gateway', () => {
  openDeviceHistory(lawn);
  expect(sentPayloads()).toEqual([{ allFlag: false, tId: [lawn.macaddr], startPoint: 20260602 }]);
  answer([{ mac: lawn.macaddr, Y: 20260701, H: 4, M: 0, D: 5 }]);
  expect([shownHistory.value!.days.length, shownHistory.value!.days.at(-1)!.seconds.watering]).toEqual([30, 300]);
});

it('all pages make one history, each asked for with what the last one said, and with a time of its own', () => {
  openGardenHistory('one');
  const next = { tId: [roses.macaddr], startPoint: 7, nextId: { page: 2 } };
  for (const records of [[{ Y: 20260620, D: 5 }], []]) {
    answer(records, { isLast: false, flag: true, ...next });
    expect(sentPayloads().at(-1)).toEqual({ allFlag: true, ...next });
    vi.advanceTimersByTime(19_000);
    expect(popUps).toEqual([]);
  }
  answer([{ Y: 20260621, D: 7 }]);
  expect([minutes(), shownPanel.value]).toEqual([[5, 7], 'wateringHistory']);
});

it('another range is of the same devices, whatever has happened to the list', () => {
  openDeviceHistory(roses);
  answer([{ Y: 20260620, D: 5 }]);
  keepTree(gateway([pots, lawn]), gateway([roses], { macaddr: 'AAAA000000000002' }));
  changeHistoryRange(90);
  expect(sentPayloads().at(-1)).toMatchObject({ tId: [roses.macaddr], startPoint: 20260402 });
  answer([{ Y: 20260620, D: 5 }]);
  expect([shownHistory.value!.range, panelSteps.value.length]).toEqual([90, 1]);

  openGardenHistory('all');
  expect(sentPayloads().at(-1)).toMatchObject({
    allFlag: true,
    tId: [pots, lawn, roses].map(({ macaddr }) => macaddr),
  });
  keepTree(gateway([lawn]));
  openDeviceHistory(roses);
  expect(sentPayloads()).toHaveLength(3);
});

it('a look back that finds nothing may go on further, up to a year', async () => {
  openDeviceHistory(lawn);
  for (const [days, longer] of [
    [30, 90],
    [90, 180],
    [180, 365],
  ]) {
    answer([{ Y: 20200101, D: 5 }]);
    expect([notice().text, notice().buttons[1].text]).toEqual([expect.stringContaining(`${days}`), longer + Lan.day_]);
    popUps.at(-1)!.close(true);
    await settled();
  }
  answer([]);
  expect([notice().buttons.length, sentPayloads().length, shownPanel.value]).toEqual([1, 4, 'deviceList']);
});

it('a page that comes after the user was told of its time-out still goes on with the history', () => {
  openDeviceHistory(lawn);
  vi.advanceTimersByTime(20_000);
  answer([{ Y: 20260620, D: 5 }], { isLast: false });
  answer([{ Y: 20260621, D: 7 }]);
  expect([minutes(), popUps.length]).toEqual([[5, 7], 0]);
});

it('a late page opens nothing for a user who has gone on, and the next look back is as long as before', () => {
  openDeviceHistory(lawn);
  answer([{ Y: 20260620, D: 5 }]);
  changeHistoryRange(365);
  vi.advanceTimersByTime(20_000);
  showDeviceList();
  answer([{ Y: 20260620, D: 6 }]);
  expect([shownHistory.value!.range, shownPanel.value]).toEqual([30, 'deviceList']);
  openDeviceHistory(lawn);
  expect(sentPayloads().at(-1)).toMatchObject({ startPoint: 20260602 });
});

it.each([
  ['device', () => openDeviceHistory(roses), { tId: [roses.macaddr] }],
  ['range', () => changeHistoryRange(90), { startPoint: 20260403 }],
])('a late page of another %s is no part of the next history', (_, ask, told) => {
  openDeviceHistory(lawn);
  answer([{ Y: 20260620, D: 5 }]);
  ask();
  vi.advanceTimersByTime(20_000);
  openDeviceHistory(lawn);
  answer([{ Y: 20260620, D: 6 }], told);
  answer([{ Y: 20260620, D: 7 }]);
  expect(minutes()).toEqual([7]);
});

it('volumes and seconds are told if any device knows them, in whatever order they are listed', () => {
  const traits = () => {
    answer([{ Y: 20260620, D: 5 }]);
    const { showSeconds, hasVolumes, volDecimal } = shownHistory.value!;
    return [showSeconds, hasVolumes, volDecimal];
  };
  openDeviceHistory(pots);
  expect(traits()).toEqual([true, false, 1]);
  keepTree(gateway([pots, device({ macaddr: 'D4', tType: 5, fmt: 1 })]));
  openGardenHistory('one');
  expect(traits()).toEqual([true, true, 2]);
  keepTree(gateway([roses, device({ macaddr: 'D5', tType: 8, fms: 'off' })]));
  openGardenHistory('one');
  expect(traits()).toEqual([true, false, 1]);
});

it('the bars are explained once', () => {
  localStorage.removeItem('wateringDetails');
  for (let times = 0; times < 2; times++) {
    openDeviceHistory(lawn);
    answer([{ Y: 20260620, D: 5 }]);
  }
  expect(texts()).toEqual([Lan.viewBar]);
});
