import { expect, it, vi } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { lastPayload } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import type { HistoryEntry } from './days';
import { fetchFlowRates, flowPoints, highestIn } from './flow-rates';

const lawn = device();
const watering = (fields: Partial<HistoryEntry>) =>
  ({ Y: 20221020, H: 6, M: 0, ss: 0, D: 30, S: 0, ...fields }) as HistoryEntry;
const asked = () => lastPayload('getFlowRateData');
const answer = ({ utcOffset }: ReturnType<typeof asked>, record: object[]) =>
  hear('getFlowRateData-res', { result: 'Succeed', utcOffset, record });

it.each<[string, number | null, Partial<HistoryEntry>, (string | number | null)[]]>([
  ['a day in China', 28_800, {}, [8, '2022-10-19T16:00:00.000Z', '2022-10-20T16:00:00.000Z']],
  ['a night in China', 28_800, { H: 0, M: 30, D: 45 }, [8, '2022-10-18T16:00:00.000Z', '2022-10-20T16:00:00.000Z']],
  ['less than a minute in India', 19_800, { D: 0 }, [5.5, '2022-10-19T18:30:00.000Z', '2022-10-20T18:30:00.000Z']],
  ['nobody knows where', null, {}, [null, '2022-10-19T22:00:00.000Z', '2022-10-20T22:00:00.000Z']],
])('flow rates are of the whole day at the gateway: %s', (_name, rawOffset, fields, expected) => {
  setTime('2022-10-21');
  keepTree(gateway([lawn], { rawOffset }));
  fetchFlowRates(lawn.macaddr, watering(fields));
  const { utcOffset, startPoint, endPoint } = asked();
  expect([utcOffset, startPoint, endPoint]).toEqual(expected);
  answer(asked(), [{ ct: startPoint, vel: 0 }]);
  expect(new Date(flowPoints.value![0][0]).toISOString()).toMatch(/T00:00:00.000Z$/);
});

it('only the day on screen takes its flow rates; a gap is no 0', () => {
  keepTree(gateway([lawn]));
  fetchFlowRates(lawn.macaddr, watering({}));
  const before = asked();
  vi.advanceTimersByTime(20_000);
  fetchFlowRates(lawn.macaddr, watering({ Y: 20221021 }));
  answer(before, [{ ct: '2022-10-20T01:00:00Z', vel: 5 }]);
  expect(flowPoints.value).toBeUndefined();
  answer(asked(), [
    { ct: '2022-10-21T01:00:00Z', vel: -1 },
    { ct: '', vel: 3 },
    { ct: '2022-10-21T02:00:00Z', vel: 12_345 },
  ]);
  expect(flowPoints.value!.map(([, flow]) => flow)).toEqual([null, 12_345]);
});

it('the highest rate is that of the part in view', () => {
  const points: [number, number | null][] = [
    [1, 9],
    [2, 3],
    [3, null],
    [4, 5],
    [5, 7],
  ];
  expect([highestIn(points, 2, 4), highestIn(points, 3, 3)]).toEqual([5, 0]);
});
