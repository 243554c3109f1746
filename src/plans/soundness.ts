import type { PlanMode } from '@/protocol/device-types';
import { MINDURSEC } from '@/protocol/limits';
import { calcTotalActivatedSlotCntSec } from './gateway-total';
import { mostPulses, mostSlots, takesSeconds } from './limits';
import { volU, type DeviceAt } from './place';
import { refuse, refuseTemperature } from './refuse';
import type { Fault } from './rules/fault';
import { planCheck } from './rules/plan-check';
import type { PlanLists } from './rules/slot-lists';
import { tchSlotCheck, tclSlotCheck } from './rules/temperature';
import { checkSlaveValveDuration } from './rules/zone-valve';

/** Tells the user why a plan can't be kept at all, and answers true. */
export const isUnsound = (at: DeviceAt, mode: PlanMode, plan: PlanLists): boolean =>
  refuse(inParts(mode, plan, (part) => planCheck(part, most(at, mode, plan))));

/**
 * The same for a plan that its device keeps to: the gateway has to hold it, a master valve has to open with it, and it has to
 * fit hot and cold days.
 */
export function cantBeInForce(at: DeviceAt, mode: PlanMode, plan: PlanLists): boolean {
  const { tch, tchp = 0, tcl, tclp = 0 } = at.device;
  return (
    refuse(calcTotalActivatedSlotCntSec(at, mode, [plan])) ||
    refuse(zoneValveFault(at, plan)) ||
    (tch && tchp > 0 && breaksInHeat(at, mode, plan, tchp)) ||
    (tcl && tclp > 0 && breaksInCold(at, plan, tclp))
  );
}

/** Whether a plan no longer goes together on hot days, when each watering is longer by a share; tells the user why. */
export const breaksInHeat = (at: DeviceAt, mode: PlanMode, plan: PlanLists, share: number, name?: string): boolean =>
  refuseTemperature(
    inParts(mode, plan, (part) => tchSlotCheck(part, 1 + share, most(at, mode, plan))),
    name,
  );

/** The same for cool days, when it is shorter. */
export const breaksInCold = (at: DeviceAt, plan: PlanLists, share: number, name?: string): boolean =>
  refuseTemperature(tclSlotCheck(plan, 1 - share, takesSeconds(at.device) ? MINDURSEC : 60, volU()), name);

const most = ({ gateway, device }: DeviceAt, mode: PlanMode, { pulses }: PlanLists): number =>
  pulses ? mostPulses(gateway, device, mode) : mostSlots(device, mode);

/** Each month of a month plan has room for as many slots as a whole plan of another mode. */
function inParts(mode: PlanMode, plan: PlanLists, check: (part: PlanLists) => Fault | undefined): Fault | undefined {
  if (mode !== 'Y') return check(plan);
  return plan.lists.map((list) => check({ ...plan, lists: [list] })).find(Boolean);
}

/** The device may be the zone valve of several masters. */
function zoneValveFault({ gateway, device }: DeviceAt, plan: PlanLists): Fault | undefined {
  const masters = (gateway.pendravel ?? []).filter(
    ({ currentMode, slaveV }) => currentMode === 'Z' && slaveV?.includes(device.macaddr),
  );
  return masters.map((master) => checkSlaveValveDuration(plan, master)).find(Boolean);
}
