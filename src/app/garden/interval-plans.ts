import type { EndDeviceRecord } from '@/protocol/records';

/** The positions of the interval plans that a device keeps to. Older gateways know one plan, and don't mark it. */
export const activePlans = ({ intervalMode }: EndDeviceRecord): number[] =>
  intervalMode.flatMap(({ act }, index) => (act || intervalMode.length === 1 ? index : []));
