import { isWatering } from '@/devices/live-run';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { slotsIn, type AnyPlan } from './rules/slot-lists';

/** What a plan is to its device now. */
export interface Standing {
  /** The device keeps to it. */
  active: boolean;
  paused: boolean;
  /** An instant watering runs that has interrupted it. */
  interrupted: boolean;
  /** Tells the server when a new version must reach the gateway: as the plan comes back 1, as its pause ends 2. */
  wpVerFlag: 0 | 1 | 2;
}

/** Without a position it is about a new plan: that replaces the old one where a device has only one of its mode. */
export function standingOf(device: EndDeviceRecord, mode: PlanMode, index = -1): Standing {
  const { currentMode, pausedMode, prevMode } = device;
  const isChosen = isInForce(device, mode, index);
  const isInstant = currentMode === 'M' && isWatering(device);
  const [previous, ...positions] = (prevMode || 'N').split(',');
  // An instant watering takes the marks off interval plans: their positions stand in `prevMode`.
  const comesBack = previous === mode && (mode === 'I' ? positions.includes(String(index)) : isChosen);
  const paused = pausedMode === mode && isChosen;
  const interrupted = isInstant && comesBack;
  const comesLater = interrupted || (isInstant && paused && mode !== 'I');
  return {
    active: currentMode === mode && isChosen,
    paused,
    interrupted,
    wpVerFlag: comesLater ? 1 : paused && currentMode === 'N' ? 2 : 0,
  };
}

/** Of several plans of a mode not all are in force. */
function isInForce({ timerIndex, intervalMode }: EndDeviceRecord, mode: PlanMode, index: number): boolean {
  if (mode === 'T') return index === timerIndex;
  return mode !== 'I' || !!intervalMode[index]?.act;
}

/**
 * Where a plan is now: another phone may have deleted one before it. Plans of one mode are told apart by their names, and
 * interval plans, which need none, by their slots as well.
 */
export function positionNow(device: EndDeviceRecord, mode: PlanMode, index: number, plan: AnyPlan): number | undefined {
  if (mode !== 'T' && mode !== 'I') return index;
  const plans: AnyPlan[] = mode === 'T' ? device.timerMode : device.intervalMode;
  const find = (isIt: (other: AnyPlan) => boolean) =>
    [index, ...plans.keys()].find((place) => plans[place] && isIt(plans[place]));
  const same = mode === 'I' ? find((other) => contentOf(other) === contentOf(plan)) : undefined;
  const isNamed = !!plan.name || !slotsIn(plan, 'slot').length;
  return same ?? (isNamed ? find(({ name }) => name === plan.name) : undefined);
}

const contentOf = (plan: AnyPlan): string => JSON.stringify([plan.name, plan.interval, slotsIn(plan, 'slot')]);
