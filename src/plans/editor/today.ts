import type { DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, partsOf } from '@/services/wall-time';

/** Today by the gateway's clock, or by the phone's while that clock isn't known. */
export function todayAt(at: DeviceAt | undefined): PickedDate {
  const { Y, X, Z } = partsOf(gatewayTime(at?.gateway) ?? fromPhoneStamp(Date.now()));
  return { Y, X, Z };
}
