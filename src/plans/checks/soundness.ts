import type { DeviceAt } from '@/app/garden/find-device';
import { refused, stopIf, type Guard } from '@/app/link/guards';
import { volU } from '@/app/values/amounts';
import { usersWeek } from '@/plans/modes/list-names';
import { calendarCheck, planCheck, slotCount, toCome } from '@/plans/rules/plan-check';
import type { PlanLists } from '@/plans/rules/slot-lists';
import { tchSlotCheck, tclSlotCheck } from '@/plans/rules/temperature';
import { checkSlaveValveDuration } from '@/plans/rules/zone-valve';
import { MINDURSEC } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { calcTotalActivatedSlotCntSec, roomToSave } from './gateway-total';
import { mostPulses, mostSlots, takesSeconds } from './limits';
import type { TypedAmounts } from './mark-fault';
import { refuse } from './refuse';
import { refuseColdFault, refuseHeatFault } from './refuse-temperature';

// Each of these tells the user what stands in the way of a plan, and then answers true. Only the first reason is told.

/** A plan can't be kept at all. In an editor its `typed` pulses may be what is marked. */
export const refusesToStore = (at: DeviceAt, plan: PlanLists, typed?: TypedAmounts): boolean =>
  refusesUnsound(at, plan, plan.mode === 'D' ? calendarCheck : planCheck, typed);

/** A changed plan can't take the place of the one that its device keeps to. */
export const refusesToKeepInForce = (at: DeviceAt, plan: PlanLists): boolean =>
  refuse(roomToSave(at, [plan])) || refusesTooShortForMaster(at, plan) || refusesInWeather(at, plan);

/** A stored plan can't be activated. */
export const refusesToActivate = (at: DeviceAt, plan: PlanLists): boolean =>
  stopIf(!slotCount(toCome(plan)), Lan.note, Lan.elapsed)() ||
  refuse(calcTotalActivatedSlotCntSec(at, [plan])) ||
  refusesWithoutFlowMeter(at, plan) ||
  refusesInWeather(at, plan) ||
  refusesTooShortForMaster(at, plan);

/** Its slots don't go together. */
export const refusesUnsound = (at: DeviceAt, plan: PlanLists, check = planCheck, typed?: TypedAmounts): boolean =>
  refuse(check(inWeekOrder(plan), most(at, plan)), typed);

/** It waters by volume, which the device can't measure. */
export const refusesWithoutFlowMeter = ({ device }: DeviceAt, { wType }: PlanLists): boolean =>
  wType === 'v' && refused(flowMeterMissing(device));

/** For whatever waters by volume. */
export const flowMeterMissing = ({ fms }: EndDeviceRecord): Guard => stopIf(fms !== 'on', Lan.note, Lan.errText2);

/** The device may be the zone valve of several masters. */
export const refusesTooShortForMaster = ({ gateway, device }: DeviceAt, plan: PlanLists): boolean =>
  (gateway.pendravel ?? [])
    .filter(({ currentMode, slaveV }) => currentMode === 'Z' && slaveV?.includes(device.macaddr))
    .some((master) => refuse(checkSlaveValveDuration(plan, master)));

/** It doesn't fit hot or cold days, by the device's rules. */
export const refusesInWeather = (at: DeviceAt, plan: PlanLists): boolean =>
  refusesInHeat(at, plan) || refusesInCold(at, plan);

/** The plan no longer goes together when each watering is longer by a share. */
export const refusesInHeat = (at: DeviceAt, plan: PlanLists, share = heatOf(at)): boolean =>
  share > 0 && refuseHeatFault(tchSlotCheck(inWeekOrder(plan), 1 + share, most(at, plan)), plan.name);

/** The plan no longer goes together when each watering is shorter by a share. */
export function refusesInCold(at: DeviceAt, plan: PlanLists, share = coldOf(at), name?: string): boolean {
  const shortest = takesSeconds(at.device) ? MINDURSEC : 60;
  return share > 0 && refuseColdFault(tclSlotCheck(inWeekOrder(plan), 1 - share, shortest, volU()), name);
}

/** The share by which a device waters longer on hot days, and shorter on cold ones. */
export const heatOf = ({ device: { tch, tchp = 0 } }: DeviceAt): number => (tch ? Math.max(0, tchp) : 0);
const coldOf = ({ device: { tcl, tclp = 0 } }: DeviceAt): number => (tcl ? Math.max(0, tclp) : 0);

const most = ({ gateway, device }: DeviceAt, { mode, pulses }: PlanLists): number =>
  pulses ? mostPulses(gateway, device, mode) : mostSlots(device, mode);

/** The day that is named is the first one that the user sees. */
const inWeekOrder = (plan: PlanLists): PlanLists =>
  plan.mode === 'T'
    ? { ...plan, lists: usersWeek().flatMap((day) => plan.lists.filter(({ key }) => key === day)) }
    : plan;
