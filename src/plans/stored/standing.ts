import { followedPositions } from '@/app/garden/interval-plans';
import { isPlanMode, isSuspended } from '@/devices/list/work-mode';
import { leadsBack, planModesAhead, returnsByRecord, runsInstantly, willReturn } from '@/devices/live/work-ahead';
import { chosenPositions, planAt, planLists, type PlanLists } from '@/plans/rules/slot-lists';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';

/** What a plan is to its device now. */
interface Standing {
  /** The device keeps to the plan. */
  active: boolean;
  paused: boolean;
  /** An instant watering has interrupted the plan, and by the device's record leads back to it. */
  interrupted: boolean;
  /**
   * Tells the server when a changed plan must reach the gateway: 1 when an instant watering leads back to it, 2 when
   * its pause ends.
   */
  wpVerFlag: 0 | 1 | 2;
}

/** Without an `index` this is about a new plan, which replaces the old one if a device has only one of its mode. */
export function standingOf(device: EndDeviceRecord, mode: PlanMode, index = -1): Standing {
  const { currentMode, pausedMode, prevMode } = device;
  const isChosen = isChosenIn(device, mode, index);
  const isInstant = runsInstantly(device);
  const [previous, ...positions] = (prevMode || 'N').split(',');
  // An instant watering sets `act` of the interval plans to false, so `prevMode` keeps their positions.
  const comesBack = previous === mode && (mode === 'I' ? positions.includes(String(index)) : isChosen);
  const paused = pausedMode === mode && isChosen;
  const comesLater = isInstant && (comesBack || (paused && mode !== 'I'));
  return {
    active: currentMode === mode && isChosen,
    paused,
    interrupted: returnsByRecord(device) && comesBack,
    wpVerFlag: comesLater ? 1 : paused && currentMode === 'N' ? 2 : 0,
  };
}

/** All plans that a device waters by now, or will again after an instant watering or a pause. */
export const plansAhead = (device: EndDeviceRecord): PlanLists[] =>
  planModesAhead(device).flatMap((mode) =>
    positionsAhead(device, mode).map((index) => planLists(mode, planAt(device, mode, index)!)),
  );

/**
 * The positions of such plans in one mode. While an instant watering, or a pause from the home network, has interrupted
 * interval plans, only `prevMode` or `susMode` tells which of them come back.
 */
export function positionsAhead(device: EndDeviceRecord, mode: PlanMode): number[] {
  const interrupted = willReturn(device) ? device.prevMode : isSuspended(device) ? device.susMode : undefined;
  const [previous, ...positions] = interrupted?.split(',') ?? [];
  const ahead = previous === mode && positions.length ? positions.map(Number) : chosenPositions(device, mode);
  return ahead.filter((index) => planAt(device, mode, index));
}

/** Whether a plan is the one of its mode that the device keeps to, or would keep to. Interval mode may have several. */
function isChosenIn(device: EndDeviceRecord, mode: PlanMode, index: number): boolean {
  if (mode === 'T') return index === device.timerIndex;
  return mode !== 'I' || followedPositions(device).includes(index);
}

/**
 * The device hasn't come back from an instant watering: it is still in that mode, or the watering goes on although the
 * end of a pause has put a plan back into force.
 */
export const hasInstantOrder = (device: EndDeviceRecord): boolean =>
  leadsBack(device) || (device.doBack && !!device.manualMode?.[0]?.action);

/**
 * An instant watering keeps the device busy: it is switched on, or by the device's record leads back to a plan. After two
 * instant waterings in a row `prevMode` is M: whether a plan comes back isn't known then, so the device counts as busy.
 */
export const isBusyWithInstantWatering = ({ currentMode, doBack, manualMode, prevMode }: EndDeviceRecord): boolean => {
  const [previous] = (prevMode || 'N').split(',');
  const mayReturn = currentMode === 'M' && (previous === 'M' || isPlanMode(previous));
  return doBack && (!!manualMode?.[0]?.action || mayReturn);
};
