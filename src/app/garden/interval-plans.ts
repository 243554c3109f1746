import type { EndDeviceRecord, IntervalPlanRecord } from '@/protocol/records';

// Which of its interval plans a device has in force. A plan is *marked* by its activation. It is *followed* when it is
// marked or the device's only one: older gateways know one plan, and don't mark it.

export const isMarked = ({ intervalMode }: EndDeviceRecord, position: number): boolean => !!intervalMode[position]?.act;

/** The marked plans, without the one at a position. */
export const markedPlans = ({ intervalMode }: EndDeviceRecord, except?: number): IntervalPlanRecord[] =>
  intervalMode.filter(({ act }, position) => act && position !== except);

/** To be called when a device has changed to another mode. */
export function unmarkIntervalPlans({ intervalMode = [] }: EndDeviceRecord): void {
  for (const plan of intervalMode) plan.act = false;
}

export const isFollowed = (device: EndDeviceRecord, position: number): boolean =>
  isMarked(device, position) || device.intervalMode.length === 1;

export const followedPositions = (device: EndDeviceRecord): number[] =>
  (device.intervalMode ?? []).flatMap((_, position) => (isFollowed(device, position) ? position : []));
