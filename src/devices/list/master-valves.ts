import type { DeviceAt } from '@/app/garden/find-device';
import { modeAfterInstant } from '@/devices/live/work-ahead';
import type { EndDeviceRecord } from '@/protocol/records';

/** Whether a device opens together with its zone valves, now or as soon as its instant watering is over. */
export const isMasterValve = (device: EndDeviceRecord): boolean => modeAfterInstant(device) === 'Z';

/** The master valves that open together with this outlet. */
export const mastersOf = ({ gateway, device }: DeviceAt): EndDeviceRecord[] =>
  (gateway.pendravel ?? []).filter((one) => isMasterValve(one) && one.slaveV?.includes(device.macaddr));
