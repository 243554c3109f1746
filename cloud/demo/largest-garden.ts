import { DeviceType } from '../../src/protocol/device-types.ts';
import { months, weekdays } from '../../src/protocol/plans.ts';
import type { DurationSlot, EndDeviceRecord } from '../../src/protocol/records.ts';
import { addOwner } from '../accounts.ts';
import { gateway, intervalPlan, monthPlan, oddEvenPlan, outlets, sevenDayPlan, slot } from '../records.ts';
import type { User, World } from '../world.ts';

/** As much as an account can hold: six gateways, and on the first fifteen devices of four outlets with full plans. */
export function largestGarden(world: World, tag: string): User {
  const beds = range(15).flatMap((index) => fourZones(`Bed ${index + 1}`));
  const full = beds.map((bed) => ({ ...bed, ...fullPlans() }));
  const fields = range(5).map((index) => gateway({ name: `Field ${index + 1}`, pendravel: fourZones('Row') }));
  return addOwner(world, {
    username: `nursery${tag}`,
    nexora: [gateway({ name: 'Nursery', pendravel: full }), ...fields],
  });
}

const fourZones = (name: string): EndDeviceRecord[] =>
  outlets(
    [...'ABCD'].map((zone) => `${name} ${zone}`),
    { tType: DeviceType.valveController4N32, fms: 'on' },
  );

/** The gateway takes 1500 active slots, so that the active plan of each outlet stays small. */
function fullPlans(): Partial<EndDeviceRecord> {
  const week = (perDay: number) => Object.fromEntries(weekdays.map((day) => [day, slots(perDay)]));
  const year = Object.fromEntries(months.map((month) => [month, slots(100)]));
  const fullWeeks = range(11).map((index) => sevenDayPlan({ name: `Plan ${index + 2}`, ...week(14) }));
  return {
    currentMode: 'T',
    timerMode: [sevenDayPlan({ name: 'Plan 1', ...week(3) }), ...fullWeeks],
    oddEvenMode: [oddEvenPlan({ slot: slots(100) })],
    intervalMode: range(8).map((index) => intervalPlan({ name: `Interval ${index + 1}`, slot: slots(100) })),
    monthMode: [monthPlan(year)],
  };
}

/** So many short waterings, spread over a day. */
const slots = (count: number): DurationSlot[] =>
  range(count).map((index) => {
    const start = Math.floor((index * 1440) / count);
    return slot(Math.floor(start / 60), start % 60, 2);
  });

const range = (length: number): number[] => Array.from({ length }, (_, index) => index);
