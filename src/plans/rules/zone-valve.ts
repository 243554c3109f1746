import { MINDURSEC } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import type { Fault } from './fault';
import { firstFault, toCome } from './plan-check';
import type { PlanLists } from './slot-lists';

/** Seconds that a master valve opens and closes after its zone valve, or before it where they are negative. */
export type Gaps = Pick<EndDeviceRecord, 'opGap' | 'clGap'>;

/** The shortest watering of a zone valve during which its master valve can be open, in seconds. */
export function shortestZoneWatering({ opGap, clGap }: Gaps): number {
  const size = (gap = UNKNOWN_GAP) => Math.abs(gap);
  const closesAfter = (opGap ?? 0) > 0 && (clGap ?? 0) > 0;
  return size(opGap) + (closesAfter ? 0 : size(clGap)) + MINDURSEC + 1;
}

/** Checks whether each watering, and each pulse, of a zone valve is long enough for its master valve. */
export function zoneValveFault(plan: PlanLists, gaps: Gaps): Fault | undefined {
  const { opGap = 0, clGap = 0 } = gaps;
  if ((opGap < 0 && clGap > 0) || plan.wType !== 'd') return undefined;
  const shortest = shortestZoneWatering(gaps);
  const fault: Fault = ['tooShortForMaster', shortest];
  if (plan.pulses && plan.pulses.on < shortest) return fault;
  return firstFault(toCome(plan), ({ length }) => (length < shortest ? fault : undefined));
}

const UNKNOWN_GAP = 15;
