import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import { openPopUp } from '@/app/screen/pop-ups';
import { startDateOf, type AnyPlan } from '@/plans/rules/slot-lists';
import type { IntervalPlanRecord } from '@/protocol/records';
import { wallTime } from '@/services/wall-time';
import { todayAt } from './today';

/** A plan was saved, or changed while it is paused or active; or the user wants to activate it. */
export type StartOccasion = 'saved' | 'paused' | 'changed' | 'activate';

export interface IntervalStartProps {
  occasion: StartOccasion;
  /** The device's ID. */
  device: string;
  start: PickedDate;
  earliest: PickedDate;
  /** `start` is the first day that the plan has already. It may be over. */
  isOwnStart: boolean;
  close: (start?: PickedDate) => void;
}

/** Asks from which day on an interval plan waters; undefined if it is not to be activated. */
export async function askForFirstDay(
  at: DeviceAt,
  plan: AnyPlan,
  occasion: StartOccasion,
  earliest?: PickedDate,
): Promise<PickedDate | undefined> {
  const device = at.device.macaddr;
  const goesOn = occasion === 'changed' || occasion === 'paused';
  const days = {
    start: goesOn ? startDateOrToday(at, plan) : (earliest ?? todayAt(at)),
    earliest: earliest ?? todayAt(at),
    isOwnStart: (goesOn || !!earliest) && !!startDateOf(plan),
  };
  return openPopUp('interval-start', { occasion, device, ...days }, device).closed;
}

/** The day, or today if the day is over by now: the question may stand open overnight. The plan's own first day stays. */
export function dayToOffer(day: PickedDate, { device, isOwnStart }: Omit<IntervalStartProps, 'close'>): PickedDate {
  const today = todayAt(findDevice(device));
  return isOwnStart || wallTime(day) >= wallTime(today) ? day : today;
}

/** The start date that a plan has already, or today. */
export const startDateOrToday = (at: DeviceAt, plan: AnyPlan): PickedDate => startDateOf(plan) ?? todayAt(at);

/** A plan as if it had never been activated. */
export const undated = (plan: AnyPlan): IntervalPlanRecord =>
  ({ ...plan, Y: undefined, X: undefined, Z: undefined }) as IntervalPlanRecord;
