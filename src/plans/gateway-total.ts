import { checkEco2 } from '@/app/capabilities';
import type { PlanMode } from '@/protocol/device-types';
import type { GatewayRecord, MonthKey } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { partsOf } from '@/services/wall-time';
import { gatewayLimit } from './limits';
import type { DeviceAt } from './place';
import type { Fault } from './rules/fault';
import { calcTotalActivatedSlotCnt2Sec, slotsHeld, totalCheck } from './rules/gateway-slots';
import { months, type PlanLists } from './rules/slot-lists';

/** Whether a gateway has room for these plans of a device, beside those of its other devices. */
export function calcTotalActivatedSlotCntSec(
  { gateway, device }: DeviceAt,
  mode: PlanMode,
  plans: PlanLists[],
): Fault | undefined {
  const [makesPulses, month] = [checkEco2(gateway.gVer, device), monthAt(gateway)];
  const own = plans.reduce((count, plan) => count + slotsHeld(mode, plan, makesPulses, month), 0);
  return roomFor({ gateway, device }, own);
}

/** The same for a number of slots. */
export const roomFor = ({ gateway, device }: DeviceAt, slots: number): Fault | undefined =>
  totalCheck(calcTotalActivatedSlotCnt2Sec(gateway, device.macaddr, monthAt(gateway)) + slots, gatewayLimit(gateway));

function monthAt(gateway: GatewayRecord): MonthKey | undefined {
  const time = gatewayTime(gateway);
  return time === undefined ? undefined : months[partsOf(time).X - 1];
}
