/*
 * Checks how a gateway's wall clock is worked out from the app's second hand, the server's stamp
 * and the time zones, and how calendar slots run out by that clock. Tests set `now` by hand, while
 * fake timers hold `Date.now()` still. No gateway here is reached directly, so its time comes from
 * its record's zone, plus the two seconds allowed for a reply's way.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { GatewayRecord } from '@/protocol/records';
import { account, keepGatewayStamp, serverUTCOffset, treeStamps, user } from './account';
import { calendarDraft, markElapsedSlots, setElapsed } from './calendar-marks';
import { clockText, gatewayTime } from './gateway-clock';
import { now } from './heartbeat';
import { preferences } from './preferences';
import { partsOf, wallTime } from './wall-time';

/**
 * The offset is in seconds east of UTC; `null` is a zone that is not known yet.
 */
const gateway = (rawOffset: number | null, macaddr = 'AAAA000000000001'): GatewayRecord =>
  ({ macaddr, rawOffset, dstOffset: 0, pendravel: [] }) as unknown as GatewayRecord;

const at = (iso: string): void => void (now.value = Date.parse(iso));

// These values are module state and outlive a test. Without a stamp, the server's clock counts as
// level with the phone's.
beforeEach(() => {
  vi.useFakeTimers();
  treeStamps.gateway.clear();
  serverUTCOffset.value = 0;
  user.value = {};
  preferences.DatePattern = 'D';
});

describe("a gateway's clock", () => {
  it('is unknown until both its zone and the server have been told', () => {
    expect(clockText(gateway(null))).toBe('acquiring...');
    serverUTCOffset.value = undefined;
    expect(clockText(gateway(0))).toBe('acquiring...');
  });

  it.each([
    ['D', false, '19/12/2026, Sat, 09:05'],
    ['M', true, '12/19/2026, Sat, 9:05 AM'],
    ['Y', false, '2026/12/19, Sat, 09:05'],
  ])('is written as the user likes it (%s)', (pattern, tfm, text) => {
    preferences.DatePattern = pattern;
    user.value = { tfm };
    // Ten hours further east this is 09:05 on the 19th, so date and weekday have to roll over as
    // well.
    at('2026-12-18T23:05:00Z');
    expect(clockText(gateway(36_000))).toBe(text);
  });

  it("follows the server's clock, not the phone's, whatever zone the server stands in", () => {
    const record = gateway(3600);
    const phoneIsBehind = 90_000;
    serverUTCOffset.value = -600;
    // Taking the server's -600 minutes, the gateway's 3600 seconds and the time of arrival off
    // this stamp leaves the 90 seconds. With the 2 for the reply, 12:00:00 UTC shows as 13:01:32.
    keepGatewayStamp(record, Date.now() + phoneIsBehind + serverUTCOffset.value * 60_000 + 3_600_000);
    at('2026-06-01T12:00:00Z');
    expect(partsOf(gatewayTime(record)!)).toMatchObject({ H: 13, M: 1, S: 32 });
  });

  // The tests run in a zone that leaves summer time at 01:00 UTC on this night and enters it on the other.
  it.each(['2026-10-25T00:30:00Z', '2026-03-29T00:30:00Z'])(
    'runs on evenly while the phone changes its own (%s)',
    (night) => {
      at(night);
      const start = gatewayTime(gateway(36_000))!;
      // Two hours from 00:30 UTC cross the change at 01:00, where a sum in the phone's local hours
      // would jump.
      for (let minutes = 1; minutes <= 120; minutes++) {
        now.value += 60_000;
        expect(gatewayTime(gateway(36_000))! - start).toBe(minutes * 60_000);
      }
      expect(partsOf(start)).toMatchObject({ H: 10, M: 30 });
    },
  );
});

describe('calendar slots', () => {
  const slot = (H: number, M: number, more = {}) => ({ Y: 2026, X: 6, Z: 1, H, M, D: 30, e: false, ...more });
  const time = (H: number, M: number) => wallTime({ Y: 2026, X: 6, Z: 1, H, M });

  it('run out when their whole minutes have passed', () => {
    // These end at 8:30, 9:45 and 10:30, as `fsDur` goes before `D`.
    const slots = [slot(8, 0), slot(9, 0, { D: 0, fsDur: 45 }), slot(10, 0)];
    setElapsed(slots, time(10, 29));
    expect(slots.map(({ e }) => e)).toEqual([true, true, false]);
    // The very minute of the end already counts as passed.
    setElapsed(slots, time(10, 30));
    expect(slots[2].e).toBe(true);
  });

  it('of a draft run out by the clock of its own gateway only', () => {
    const [west, east] = [gateway(-18_000, 'W'), gateway(36_000, 'E')];
    // It is 09:00 in the west but past midnight in the east, so a slot that ends at 12:30 is over
    // only there. East comes first, so a lookup that ignored the address would mark it too early.
    account.value = { nexora: [east, west] } as never;
    at('2026-06-01T14:00:00Z');
    Object.assign(calendarDraft, { gateway: 'W', slots: [slot(12, 0)] });
    markElapsedSlots();
    expect(calendarDraft.slots[0].e).toBe(false);
    calendarDraft.gateway = 'E';
    markElapsedSlots();
    expect(calendarDraft.slots[0].e).toBe(true);
  });
});
