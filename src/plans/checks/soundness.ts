import type { DeviceAt } from '@/app/garden/find-device';
import { refuseIf } from '@/app/link/guards';
import { accountVolumeUnit } from '@/app/values/amounts';
import { usersWeek } from '@/plans/modes/list-names';
import { calendarFault, planFault, slotOrPulseCount, toCome } from '@/plans/rules/plan-check';
import type { PlanLists } from '@/plans/rules/slot-lists';
import { coldFault, heatFault } from '@/plans/rules/temperature';
import { MINDURSEC } from '@/protocol/limits';
import { Lan } from '@/services/texts';
import { coldOf, deviceFault, masterFaultInCold } from './device-fault';
import { gatewayFullByActivating, gatewayFullBySaving } from './gateway-total';
import { mostPulses, mostSlots, takesSeconds } from './limits';
import type { TypedAmounts } from './mark-fault';
import { refusesFault } from './refuse-fault';
import { refusesColdFault, refusesHeatFault } from './refuse-temperature';

// Each of these tells the user what stands in the way of a plan, and then answers true. Only the first reason is told.

/** A plan can't be stored at all. An editor passes what was `typed`, so that a faulty pulse is marked there. */
export const refusesToStore = (at: DeviceAt, plan: PlanLists, typed?: TypedAmounts): boolean =>
  refusesUnsound(at, plan, plan.mode === 'D' ? calendarFault : planFault, typed) ||
  refusesFault(deviceFault(at, plan), typed);

/** A changed plan can't take the place of the one that its device keeps to. */
export const refusesToKeepInForce = (at: DeviceAt, plan: PlanLists): boolean =>
  refusesFault(gatewayFullBySaving(at, [plan])) || refusesTooShortForMaster(at, plan) || refusesInWeather(at, plan);

/** A stored plan can't be activated. */
export const refusesToActivate = (at: DeviceAt, plan: PlanLists): boolean =>
  refuseIf(!slotOrPulseCount(toCome(plan)), Lan.note, Lan.elapsed)() ||
  refusesFault(gatewayFullByActivating(at, [plan])) ||
  refusesFault(deviceFault(at, plan)) ||
  refusesInWeather(at, plan) ||
  refusesTooShortForMaster(at, plan);

/** The slots of a plan don't go together. */
export const refusesUnsound = (at: DeviceAt, plan: PlanLists, check = planFault, typed?: TypedAmounts): boolean =>
  refusesFault(check(inWeekOrder(plan), most(at, plan)), typed);

/** A watering is too short for a master valve, at least on cold days. */
export const refusesTooShortForMaster = (at: DeviceAt, plan: PlanLists, cold = coldOf(at)): boolean =>
  refusesFault(masterFaultInCold(at, plan, cold));

/** A plan doesn't fit hot or cold days, by the device's rules. */
export const refusesInWeather = (at: DeviceAt, plan: PlanLists): boolean =>
  refusesInHeat(at, plan) || refusesInCold(at, plan);

/** The plan no longer goes together when each watering is longer by a share. */
export const refusesInHeat = (at: DeviceAt, plan: PlanLists, share = heatOf(at)): boolean =>
  share > 0 && refusesHeatFault(heatFault(inWeekOrder(plan), 1 + share, most(at, plan)), plan.name);

/** The plan no longer goes together when each watering is shorter by a share. */
export function refusesInCold(at: DeviceAt, plan: PlanLists, share = coldOf(at), name?: string): boolean {
  const shortest = takesSeconds(at.device) ? MINDURSEC : 60;
  return share > 0 && refusesColdFault(coldFault(inWeekOrder(plan), 1 - share, shortest, accountVolumeUnit()), name);
}

/** The share by which a device waters longer on hot days. */
export const heatOf = ({ device: { tch, tchp = 0 } }: DeviceAt): number => (tch ? Math.max(0, tchp) : 0);

const most = ({ gateway, device }: DeviceAt, { mode, pulses }: PlanLists): number =>
  pulses ? mostPulses(gateway, device, mode) : mostSlots(device, mode);

/** Puts the days into the order of the user's week, so that the first faulty day on the screen is named. */
const inWeekOrder = (plan: PlanLists): PlanLists =>
  plan.mode === 'T'
    ? { ...plan, lists: usersWeek().flatMap((day) => plan.lists.filter(({ key }) => key === day)) }
    : plan;
