import { followedPositions } from '@/app/garden/interval-plans';
import { isPlanMode } from '@/devices/list/work-mode';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';

/** What a plan is to its device now. */
interface Standing {
  /** The device keeps to the plan. */
  active: boolean;
  paused: boolean;
  /** An instant watering has interrupted the plan, and leads back to it. */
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
    interrupted: willReturn(device) && comesBack,
    wpVerFlag: comesLater ? 1 : paused && currentMode === 'N' ? 2 : 0,
  };
}

/** Whether a plan is the one of its mode that the device keeps to, or would keep to. Interval mode may have several. */
function isChosenIn(device: EndDeviceRecord, mode: PlanMode, index: number): boolean {
  if (mode === 'T') return index === device.timerIndex;
  return mode !== 'I' || followedPositions(device).includes(index);
}

/** The device will return to `prevMode`: its instant watering runs, or waits for its start in a batch. */
export const willReturn = (device: EndDeviceRecord): boolean => runsInstantly(device) || leadsBack(device);

/**
 * An instant watering is to lead back to what the device did before. `doBack` alone isn't enough: it stays set when the
 * end of a pause puts a plan back into force.
 */
export const leadsBack = ({ currentMode, doBack }: EndDeviceRecord): boolean => currentMode === 'M' && !!doBack;

/**
 * The device hasn't come back from an instant watering: it is still in that mode, or the watering goes on although the
 * end of a pause has put a plan back into force.
 */
export const hasInstantOrder = (device: EndDeviceRecord): boolean =>
  leadsBack(device) || (device.doBack && !!device.manualMode?.[0]?.action);

/**
 * An instant watering is switched on: it runs, or waits for its start. The end of a pause may have put a plan back into
 * force meanwhile.
 */
export const isAnyInstantOn = ({ currentMode, doBack, manualMode }: EndDeviceRecord): boolean =>
  !!manualMode?.[0]?.action && (currentMode === 'M' || !!doBack);

/** An instant watering keeps the device busy: it is switched on, or will lead back to a plan. */
export const isBusyWithInstantWatering = (device: EndDeviceRecord): boolean =>
  hasInstantOrder(device) && (!!device.manualMode?.[0]?.action || isPlanMode((device.prevMode || 'N').split(',')[0]));

/** An instant watering is running, in the sense of `wpVerFlag`: one that still waits for its start doesn't count. */
const runsInstantly = ({ currentMode, onDuration, onDurSec, totalSec }: EndDeviceRecord): boolean =>
  currentMode === 'M' && (onDuration > 0 || onDurSec > 0 || (onDuration === 0 && totalSec > 0));
