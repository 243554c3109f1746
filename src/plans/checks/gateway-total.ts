import { makesOwnPulses } from '@/app/garden/capabilities';
import type { DeviceAt } from '@/app/garden/find-device';
import type { Fault } from '@/plans/rules/fault';
import { instantSlots, slotsAtGateway, slotsHeld, totalFault } from '@/plans/rules/gateway-slots';
import { type PlanLists } from '@/plans/rules/slot-lists';
import { months } from '@/protocol/plans';
import type { EndDeviceRecord, GatewayRecord, MonthKey } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { partsOf } from '@/services/wall-time';
import { gatewayLimit } from './limits';

/** Checks whether a gateway has room for these changed plans of a device, beside those of its other devices. */
export const gatewayFullBySaving = (at: DeviceAt, plans: PlanLists[]): Fault | undefined =>
  gatewayFullBy(at.gateway, slotsOf(at, plans), at.device);

/**
 * Checks whether a gateway has room for plans that it is to keep to now. This also counts the instant waterings that
 * `gatewayFullBySaving` leaves out.
 */
export const gatewayFullByActivating = (at: DeviceAt, plans: PlanLists[]): Fault | undefined =>
  gatewayFullBy(at.gateway, slotsOf(at, plans) + instantSlots(at.gateway, at.device.macaddr), at.device);

/** Checks whether a gateway has room for so many more slots. Those of the `replaced` device don't count. */
export const gatewayFullBy = (gateway: GatewayRecord, slots: number, replaced?: EndDeviceRecord): Fault | undefined =>
  totalFault(slotsAtGateway(gateway, replaced?.macaddr, monthAt(gateway)) + slots, gatewayLimit(gateway));

function slotsOf({ gateway, device }: DeviceAt, plans: PlanLists[]): number {
  const [makesPulses, month] = [makesOwnPulses(gateway.gVer, device), monthAt(gateway)];
  return plans.reduce((count, plan) => count + slotsHeld(plan, makesPulses, month), 0);
}

function monthAt(gateway: GatewayRecord): MonthKey | undefined {
  const time = gatewayTime(gateway);
  return time === undefined ? undefined : months[partsOf(time).X - 1];
}
