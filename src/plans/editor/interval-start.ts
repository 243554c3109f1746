import type { DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import { openPopUp } from '@/app/screen/pop-ups';
import { startDateOf, type AnyPlan } from '@/plans/rules/slot-lists';
import type { IntervalPlanRecord } from '@/protocol/records';
import { todayAt } from './today';

/** A plan was saved, or changed while it is active; or the user wants to activate it. */
export type StartOccasion = 'saved' | 'changed' | 'activate';

export interface IntervalStartProps {
  occasion: StartOccasion;
  start: PickedDate;
  earliest: PickedDate;
  close: (start?: PickedDate) => void;
}

/** Asks from which day on an interval plan waters; undefined if it is not to be activated. */
export async function askForFirstDay(
  at: DeviceAt,
  plan: AnyPlan,
  occasion: StartOccasion,
  earliest = todayAt(at),
): Promise<PickedDate | undefined> {
  const start = occasion === 'changed' ? startDateOrToday(at, plan) : earliest;
  const question = openPopUp('interval-start', { occasion, start, earliest }, at.device.macaddr);
  return question.closed;
}

/** The start date that a plan has already, or today. */
export const startDateOrToday = (at: DeviceAt, plan: AnyPlan): PickedDate => startDateOf(plan) ?? todayAt(at);

/** A plan as if it had never been activated. */
export const undated = (plan: AnyPlan): IntervalPlanRecord =>
  ({ ...plan, Y: undefined, X: undefined, Z: undefined }) as IntervalPlanRecord;
