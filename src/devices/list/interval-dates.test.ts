import { beforeEach, describe, expect, it } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { device, gateway, keepTree, listOf } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { jump, setTime } from '@fixtures/time';
import { askForTree } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import type { IntervalPlanRecord } from '@/protocol/records';
import { gateways, serverUTCOffset } from '@/services/account';
import { wallTime } from '@/services/wall-time';
import { watchGatewayDay } from './gateway-day';
import { daysToNextWatering, nextWateringText } from './interval-dates';
import { goToGateway } from './shown-gateway';

const plan = (X: number, Z: number, interval = 3, more = {}): IntervalPlanRecord =>
  ({ act: true, Y: 2026, X, Z, interval, slot: [{ H: 7, M: 0, D: 5 }], ...more }) as IntervalPlanRecord;
const at = (X: number, Z: number, H = 12) => wallTime({ Y: 2026, X, Z, H });
const withPlans = (...intervalMode: IntervalPlanRecord[]) => device({ currentMode: 'I', intervalMode });

describe('the next watering day', () => {
  it.each([
    ['between two watering days', [plan(3, 1)], at(3, 5), 2],
    ['today, before the start', [plan(3, 1)], at(3, 4, 6), 0],
    ['today, in the minute of the start', [plan(3, 1)], at(3, 4, 7), 3],
    ['a plan that has not begun', [plan(3, 10)], at(3, 5), 5],
    ['a plan without starts', [plan(3, 1, 3, { slot: [] })], at(3, 4, 6), 3],
    ['the sooner of two plans', [plan(3, 9), plan(3, 6)], at(3, 5), 1],
    ['an inactive plan does not count', [plan(3, 6, 1, { act: false }), plan(3, 9)], at(3, 5), 4],
    ['the only plan counts without a mark', [plan(3, 6, 1, { act: false })], at(3, 5), 1],
    ['a plan that begins in half a year', [plan(9, 5)], at(3, 5), 184],
    ['a date that no calendar has', [plan(2, 30)], at(3, 5), Infinity],
  ])('%s', (_, plans, time, days) => {
    expect(daysToNextWatering(withPlans(...plans), time)).toBe(days);
  });

  it('is told with its date, except one that makes no sense', () => {
    expect(nextWateringText(withPlans(plan(3, 6)), at(3, 5))).toBe('Next watering will occur tomorrow (06/03)');
    expect(nextWateringText(withPlans(plan(9, 5)), at(3, 5))).toBe('Next watering will occur 184 days later (05/09)');
    expect(nextWateringText(withPlans(plan(2, 30)), at(3, 5))).toBe('Next watering will occur -- days later');
  });
});

describe("a date that can't be told is reported", () => {
  beforeEach(() => {
    // 23:58 where the gateway stands, ten hours east of the server.
    setTime('2026-03-05T13:58:00Z');
    keepTree(gateway([withPlans(plan(2, 30))], { rawOffset: 36_000 }));
  });

  it("once when the gateway's own day begins, and not before its clock is known", async () => {
    serverUTCOffset.value = undefined;
    const scope = effectScope();
    scope.run(watchGatewayDay);
    await nextTick();
    expect(popUps).toHaveLength(0);

    serverUTCOffset.value = 0;
    await nextTick();
    expect(popUps).toHaveLength(1);

    for (let second = 0; second < 240; second++) {
      jump(1);
      await nextTick();
    }
    expect(popUps).toHaveLength(2);
    scope.stop();
  });

  it.each(['rainSkip', 'lowTempSkip'] as const)('after the report %s, which opens no pop-up of its own', (report) => {
    hear(report, {});
    expect(popUps).toHaveLength(1);
    keepTree(gateway([withPlans(plan(3, 1))]));
    hear(report, {});
    expect([popUps.length, sent]).toEqual([1, []]);
  });

  it('of a device without a plan in force only once no device list is on its way, which may hold that plan', () => {
    const others = [1, 2].map((Z) => plan(3, Z, 3, { act: false }));
    keepTree(gateway([withPlans(...others)]));
    askForTree();
    hear('rainSkip', {});
    expect(popUps).toHaveLength(0);
    hear('getAllDevices-res', listOf(...gateways.value));
    hear('rainSkip', {});
    expect(popUps).toHaveLength(1);
  });

  it('once when the user changes to its gateway', async () => {
    keepTree(gateway([]), gateway([withPlans(plan(2, 30))], { macaddr: 'A2', rawOffset: -36_000 }));
    const scope = effectScope();
    scope.run(watchGatewayDay);
    goToGateway('A2');
    await nextTick();
    expect(popUps).toHaveLength(1);
    scope.stop();
  });
});
