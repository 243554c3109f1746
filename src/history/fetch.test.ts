/*
 * Plays a user who asks for watering histories and a server that answers in pages, and checks
 * which requests go out and what ends up on screen. Commands are mocked, so a request exists only
 * as a recorded call, and `answer` hands the payload of the latest one back together with the
 * reply. The clock is faked, which fixes the dates and lets the time limit be measured.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sendSocketCmd, type Sent } from '@/app/commands';
import { resetMainState } from '@/app/main-state';
import { actionList, showDevice, showDeviceList } from '@/app/panels';
import { popUps, type NoticeProps } from '@/app/pop-ups';
import { device, gateway, keepTree, setTime } from '@/devices/test-garden';
import type { HistoryRecord } from '@/protocol/history';
import { Lan } from '@/services/authentication';
import { changeWateringRange, getWateringHistoryAll, getWateringHistoryOne, onWateringHistoryChunkRes } from './fetch';
import { shownHistory } from './shown-history';

vi.mock('@/app/commands');

const lawn = device({ macaddr: 'D000000000000001', name: 'Lawn' });
const roses = device({ macaddr: 'D000000000000002', name: 'Roses', tType: 0 });
const pots = device({ macaddr: 'D000000000000003', name: 'Pots', tType: 9 });

const requests = () => vi.mocked(sendSocketCmd).mock.calls.map(([, payload]) => payload);
const notice = () => popUps.at(-1)?.props as unknown as NoticeProps;

/** The server's answer to the latest request. */
function answer(records: Partial<HistoryRecord>[], more: object = {}, late = false): void {
  // Read at the moment of the call: a test must have caused a request first, and in a chain of
  // pages each answer belongs to the newest one.
  const payload = requests().at(-1) as never;
  const reply = { records, isLast: true, flag: false, tId: [], startPoint: 0, ...more };
  onWateringHistoryChunkRes(reply as never, { payload, late } as unknown as Sent<'wateringHistoryChunk'>);
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(sendSocketCmd).mockClear();
  resetMainState();
  showDeviceList();
  popUps.length = 0;
  // With this key in place the explanation of the bars stays away, so tests that count pop-ups see
  // only their own.
  localStorage.setItem('wateringDetails', 'true');
  setTime('2026-06-30T20:00:00Z');
  // Its first of July has begun; the phone's is still to come.
  keepTree(gateway([lawn, roses], { rawOffset: 9 * 3600 }), gateway([pots], { macaddr: 'AAAA000000000002' }));
});
afterEach(() => vi.useRealTimers());

it('a history ends with the day that it is at the gateway', () => {
  getWateringHistoryOne(lawn);
  // Thirty days that end on 1 July begin on 2 June: 29 of them in June and one in July.
  expect(requests()).toEqual([{ allFlag: false, tId: [lawn.macaddr], startPoint: 20260602 }]);
  answer([{ mac: lawn.macaddr, Y: 20260701, H: 4, M: 0, D: 5 }]);
  expect([shownHistory.value!.days.length, shownHistory.value!.days.at(-1)!.seconds.watering]).toEqual([30, 300]);
});

it('all pages make one history, each asked for with what the last one said', () => {
  getWateringHistoryAll('one');
  // What the server says here must come back unchanged in the next request, while its `flag`
  // returns as `allFlag`.
  const next = { tId: ['x'], startPoint: 7, nextId: { page: 2 } };
  answer([{ Y: 20260620, D: 5 }], { isLast: false, flag: true, ...next });
  expect(requests().at(-1)).toEqual({ allFlag: true, ...next });
  // These 5 s are charged to the whole chain and not to one page: 20 - 5 leaves 15 s, which is 1.5
  // units of 10 s.
  vi.advanceTimersByTime(5000);
  answer([], { isLast: false, flag: true, ...next });
  // What is left of 20 s for all of them.
  expect(vi.mocked(sendSocketCmd).mock.calls.at(-1)![2]).toEqual({ units: 1.5 });
  answer([{ Y: 20260621, D: 7 }]);
  const minutes = shownHistory.value!.days.map(({ seconds }) => seconds.watering / 60).filter(Boolean);
  expect([minutes, showDevice.value]).toEqual([[5, 7], 'wateringHistory']);
});

it('another range is of the same devices, whatever has happened to the list', () => {
  getWateringHistoryOne(roses);
  answer([{ Y: 20260620, D: 5 }]);
  // Roses moves to the other gateway and lawn takes its old place, so a request built from
  // positions would ask for the wrong device. Both gateways now have offset 0, so the period ends
  // on 30 June, and 90 days reach back to 2 April.
  keepTree(gateway([pots, lawn]), gateway([roses], { macaddr: 'AAAA000000000002' }));
  changeWateringRange(90);
  expect(requests().at(-1)).toMatchObject({ tId: [roses.macaddr], startPoint: 20260402 });
  answer([{ Y: 20260620, D: 5 }]);
  expect([shownHistory.value!.range, actionList.value.length]).toEqual([90, 1]);

  getWateringHistoryAll('all');
  expect(requests().at(-1)).toMatchObject({ allFlag: true, tId: [pots, lawn, roses].map(({ macaddr }) => macaddr) });
  // Roses is no longer in the tree, so asking for its history adds nothing to the three requests
  // made so far.
  keepTree(gateway([lawn]));
  getWateringHistoryOne(roses);
  expect(requests()).toHaveLength(3);
});

it('a look back that finds nothing may go on further, up to a year', async () => {
  getWateringHistoryOne(lawn);
  for (const [days, longer] of [
    [30, 90],
    [90, 180],
    [180, 365],
  ]) {
    // A record from 2020 lies outside even a look back of a year, so it counts as nothing found.
    answer([{ Y: 20200101, D: 5 }]);
    expect([notice().text, notice().buttons[1].text]).toEqual([expect.stringContaining(`${days}`), longer + Lan.day_]);
    popUps.at(-1)!.close(true);
    // Lets the code that waits for the pop-up go on and send the longer request, which the next
    // `answer` needs.
    await vi.advanceTimersByTimeAsync(0);
  }
  // This answers the fourth request, for 365 days. Nothing longer is offered, so the notice has a
  // single button and the list stays on screen.
  answer([]);
  expect([notice().buttons.length, requests().length, showDevice.value]).toEqual([1, 4, 'all']);
});

it('an answer after the word about its failure opens nothing, and the next look back is as long as before', () => {
  getWateringHistoryOne(lawn);
  answer([{ Y: 20260620, D: 5 }]);
  changeWateringRange(365);
  // Neither a late answer nor, below, one without a request may replace the history of 30 days.
  // The 365 days are forgotten too: the next request starts on 2 June again.
  answer([{ Y: 20260620, D: 6 }], {}, true);
  onWateringHistoryChunkRes({ records: [], isLast: true, flag: false, tId: [], startPoint: 0 });
  expect([shownHistory.value!.range, popUps.length]).toEqual([30, 0]);
  getWateringHistoryOne(lawn);
  expect(requests().at(-1)).toMatchObject({ startPoint: 20260602 });
});

it('volumes and seconds are told if any device knows them, in whatever order they are listed', () => {
  const traits = () => {
    answer([{ Y: 20260620, D: 5 }]);
    const { showSeconds, hasVolumes, volDecimal } = shownHistory.value!;
    return [showSeconds, hasVolumes, volDecimal];
  };
  getWateringHistoryOne(pots);
  expect(traits()).toEqual([true, false, 1]);
  // Pots alone had no volumes a moment ago, so here they come from the second device in the list,
  // and with them the second decimal.
  keepTree(gateway([pots, device({ macaddr: 'D4', tType: 5, fmt: 1 })]));
  getWateringHistoryAll('one');
  expect(traits()).toEqual([true, true, 2]);
  keepTree(gateway([roses, device({ macaddr: 'D5', tType: 8, fms: 'off' })]));
  getWateringHistoryAll('one');
  expect(traits()).toEqual([true, false, 1]);
});

it('the bars are explained once', () => {
  // Undoes what `beforeEach` has set, so the first history explains the bars and the second must
  // not do so again.
  localStorage.removeItem('wateringDetails');
  for (let times = 0; times < 2; times++) {
    getWateringHistoryOne(lawn);
    answer([{ Y: 20260620, D: 5 }]);
  }
  expect(popUps.map(({ props }) => props.text)).toEqual([Lan.viewBar]);
});
