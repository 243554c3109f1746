/*
 * Tries the rules for typed durations, volumes and pulse times, then how stored plans of every
 * mode turn into lists of slots, and how many slots a device takes up at its gateway. The first
 * part feeds in single values around their limits. The second part shares one set of stored plans,
 * from which the current mode picks what counts, so a change to that set shifts several expected
 * numbers at once.
 */
import { expect, test } from 'vitest';
import type { EndDeviceRecord } from '@/protocol/records';
import { device, gateway, intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../../cloud/records';
import { durationFault } from './durations';
import type { Fault } from './fault';
import { slotsAtGateway, totalFault } from './gateway-slots';
import { pulseFault, pulseTimesFault, spanOf } from './pulses';
import { chosenPlanLists } from './slot-lists';
import { failSafeFault, volumeFault } from './volumes';

/**
 * Gives the name and the value only; the place of a fault is not compared, and a value of 0 would
 * be left out.
 */
const told = (fault?: Fault): string => {
  const [name = '', value = 0] = fault ?? [];
  return value ? `${name},${value}` : name;
};

// Without a `seconds` field the time is in whole minutes and the least is 60 s; with one it is 3
// s. `null` stands for a field left empty.
test.each([
  [{ minutes: null }, 'durationMissing,60'],
  [{ minutes: 0 }, 'durationTooShort,60'],
  [{ minutes: 1439 }, ''],
  [{ minutes: 1440 }, 'durationOverDay'],
  [{ minutes: null, seconds: 0 }, 'durationMissing,3'],
  [{ minutes: 5, seconds: null }, 'secondsMissing'],
  [{ minutes: 5, seconds: 60 }, 'secondsMissing'],
  [{ minutes: 0, seconds: 2 }, 'durationTooShort,3'],
  [{ minutes: 0, seconds: 3 }, ''],
  [{ minutes: 1439, seconds: 59 }, ''],
])('the duration %o gives "%s"', (time, fault) => {
  expect(told(durationFault(time))).toBe(fault);
});

// The limits themselves are allowed: 1 and 60,000 in `L` pass, 0.5 and 60,001 don't.
test('a volume has limits in the unit of the account, and a fail-safe time within a day', () => {
  expect([null, 0.5, 1, 60_000, 60_001].map((volume) => volumeFault(volume, 'L'))).toEqual([
    ['volumeMissing'],
    ['volumeTooSmall', 1],
    undefined,
    undefined,
    ['volumeTooLarge', 60_000],
  ]);
  expect([0.2, 0.3, 16_001].map((volume) => volumeFault(volume, 'G'))).toEqual([
    ['volumeTooSmall', 0.3],
    undefined,
    ['volumeTooLarge', 16_000],
  ]);
  expect([null, 0, 1, 1439, 1440].map((minutes) => failSafeFault(minutes)?.[0])).toEqual([
    'failSafeMissing',
    'failSafeTooShort',
    undefined,
    undefined,
    'failSafeTooLong',
  ]);
});

const seconds = (minutes: number | null, rest: number | null = 0) => ({ minutes, seconds: rest });

// Only the first fault is told, and the pulse is checked before the pause: a pulse of 2 s is
// reported although its pause of 10 s is below 15 too. Together they need 15 s, so 9 + 5 fails and
// 10 + 5 passes.
test.each([
  [seconds(null), seconds(null), 15, 'ecoTimeMissing,3'],
  [{ minutes: 0 }, { minutes: 1 }, 15, 'ecoTimeMissing,60'],
  [{ minutes: 1 }, { minutes: 1 }, 15, ''],
  [seconds(1, null), seconds(1), 15, 'ecoSecondsMissing'],
  [seconds(0, 2), seconds(0, 10), 15, 'pulseTooShort,3'],
  [seconds(0, 10), seconds(0, 10), 15, 'pauseTooShort,15'],
  [seconds(0, 9), seconds(0, 5), 5, 'pulsesTooFrequent'],
  [seconds(0, 10), seconds(0, 5), 5, ''],
  [seconds(1), seconds(0, 59), 60, 'pauseTooShort,60'],
  [seconds(1), seconds(1), 60, ''],
])('pulses of %o and pauses of %o, at least %i s, give "%s"', (on, off, shortestPause, fault) => {
  expect(told(pulseTimesFault({ on, off }, shortestPause))).toBe(fault);
});

// 62 s leave 2 s for the second pulse, 63 s leave the 3 s it needs. 600 s in pulses of 3 s are 200
// pulses, too many for 100. In the last case 1000 pulses and 999 pauses take 119,940 s, longer
// than a day from whatever start.
test.each([
  [62, 60, 60, 100, 'lastPulseTooShort,2'],
  [63, 60, 60, 100, ''],
  [59, 60, 60, 100, 'pulseOverDuration'],
  [600, 3, 15, 100, 'tooManyPulses,100'],
  [600, 3, 15, 1000, ''],
  [300, 3, 15, 100, ''],
  [1000 * 60, 60, 60, 1000, 'pulsesOverDay'],
])('%i s in pulses of %i s with pauses of %i s, %i at most, give "%s"', (length, on, off, most, fault) => {
  expect(told(pulseFault(length, { on, off }, most))).toBe(fault);
});

test('pauses lie only between pulses', () => {
  expect(spanOf(600, { on: 180, off: 120 })).toBe(960);
});

const eco = { eco: true, ecoOn: 1, ecoOff: 1 };
const date = { Y: 2026, X: 6, e: true };
/**
 * The set holds decoys: `timerIndex` picks the second weekly plan, and of the interval plans only
 * the one with `act` is followed.
 */
const plans: Partial<EndDeviceRecord> = {
  timerMode: [sevenDayPlan(), sevenDayPlan({ Mo: [slot(5, 0, 2, 30)], Su: [slot(6, 0, 1)], ...eco })],
  timerIndex: 1,
  delayMode: [1, 1, 2].map((Z, hour) => ({ ...date, Z, ...slot(hour, 0, 10) })),
  oddEvenMode: [oddEvenPlan({ slot: [{ H: 5, M: 0, volExp: 20, fsDur: 30 }], wType: 'v', ...eco })],
  intervalMode: [intervalPlan({ slot: [slot(5, 0, 3)], ...eco }), intervalPlan({ slot: [slot(7, 0, 3)], act: true })],
  monthMode: [monthPlan({ Jun: [slot(5, 0, 1), slot(6, 0, 1)], Jul: [slot(5, 0, 1)] })],
};

test('plans of every mode are lists of slots in seconds', () => {
  const lists = (mode: 'T' | 'D' | 'O' | 'I' | 'Y') =>
    chosenPlanLists(device(plans), mode).flatMap((plan) =>
      plan.lists.filter(({ slots }) => slots.length).map(({ key, slots }) => [key, slots[0].start, slots[0].length]),
    );
  expect(lists('T')).toEqual([
    ['Mo', 5 * 3600, 150],
    ['Su', 6 * 3600, 60],
  ]);
  // Two of the three calendar slots share 2026-6-1, so they form one list, of which only the first
  // slot is shown.
  expect(lists('D')).toEqual([
    ['2026-6-1', 0, 600],
    ['2026-6-2', 2 * 3600, 600],
  ]);
  // A watering by volume has its fail-safe time of 30 minutes as its length.
  expect(lists('O')).toEqual([['', 5 * 3600, 1800]]);
  expect(lists('I')).toEqual([['', 7 * 3600, 180]]);
  expect(lists('Y').map(([key]) => key)).toEqual(['Jun', 'Jul']);
});

// An old tap timer makes no pulses itself, a new one does.
test.each([
  [{ currentMode: 'T' }, 4, 2],
  [{ currentMode: 'D' }, 3, 3],
  [{ currentMode: 'O' }, 1, 1],
  [{ currentMode: 'I' }, 1, 1],
  [{ currentMode: 'I', intervalMode: [intervalPlan({ slot: [slot(5, 0, 3)], ...eco })] }, 3, 1],
  [{ currentMode: 'Y' }, 2, 2],
  [{ currentMode: 'M', manualMode: [{ action: true, duration: 5.3, ...eco }] }, 6, 0],
  [{ currentMode: 'M', manualMode: [{ action: false, duration: 5.3, ...eco }] }, 0, 0],
  [{ currentMode: 'N', pausedMode: 'T' }, 0, 0],
] as [Partial<EndDeviceRecord>, number, number][])(
  'a device with %o takes up %i slots, or %i',
  (fields, old, recent) => {
    const own = device();
    const total = (tType: 0 | 28) =>
      slotsAtGateway(gateway({ pendravel: [own, device({ ...plans, ...fields, tType })] }), own.macaddr, 'Jun');
    // The weekly plan counts 3 + 1 pulses on the old timer, but two slots on the new one. The
    // month plan counts 2, as only its slots in June matter here.
    expect([total(0), total(28)]).toEqual([old, recent]);
  },
);

test('a gateway is full when its limit is reached', () => {
  // Reaching the limit is already a fault here, whereas `limitFault` lets a count equal to its
  // limit pass.
  expect([totalFault(499, 500), totalFault(500, 500)]).toEqual([undefined, ['gatewayFull', 500]]);
});
