import { followedPositions } from '@/app/garden/interval-plans';
import { isPlanMode } from '@/devices/list/work-mode';
import type { PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';

/** What a plan is to its device now. */
interface Standing {
  /** The device keeps to it. */
  active: boolean;
  paused: boolean;
  /** An instant watering has interrupted it, and leads back to it. */
  interrupted: boolean;
  /** Tells the server when a new version must reach the gateway: as the plan comes back 1, as its pause ends 2. */
  wpVerFlag: 0 | 1 | 2;
}

/** Without a position it is about a new plan: that replaces the old one where a device has only one of its mode. */
export function standingOf(device: EndDeviceRecord, mode: PlanMode, index = -1): Standing {
  const { currentMode, pausedMode, prevMode } = device;
  const isChosen = isChosenIn(device, mode, index);
  const isInstant = runsInstantly(device);
  const [previous, ...positions] = (prevMode || 'N').split(',');
  // An instant watering takes the marks off interval plans: their positions stand in `prevMode`.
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

/** Of several plans of a mode not all are in force. */
function isChosenIn(device: EndDeviceRecord, mode: PlanMode, index: number): boolean {
  if (mode === 'T') return index === device.timerIndex;
  return mode !== 'I' || followedPositions(device).includes(index);
}

/** The device has `prevMode` still before it: its instant watering runs, or waits for its start in a batch. */
export const willReturn = (device: EndDeviceRecord): boolean => runsInstantly(device) || isToReturn(device);

/** An instant watering is to lead back. `doBack` alone doesn't say so: it stays when the end of a pause brings a plan back. */
export const isToReturn = ({ currentMode, doBack }: EndDeviceRecord): boolean => currentMode === 'M' && !!doBack;

/** The device waters, or waits to, because it was told so; the end of a pause may have brought a plan back meanwhile. */
export const hasInstantOrder = (device: EndDeviceRecord): boolean =>
  isToReturn(device) || (device.doBack && !!device.manualMode?.[0]?.action);

/** The device waters because it was told so, or waits for its start: no longer once that watering is off. */
export const watersByOrder = ({ currentMode, doBack, manualMode }: EndDeviceRecord): boolean =>
  !!manualMode?.[0]?.action && (currentMode === 'M' || !!doBack);

/** An instant watering keeps the device from whatever it does without one: it goes on, or will lead back to a plan. */
export const isInterrupted = (device: EndDeviceRecord): boolean =>
  hasInstantOrder(device) && (!!device.manualMode?.[0]?.action || isPlanMode((device.prevMode || 'N').split(',')[0]));

/** An instant watering has begun, as the server means it where a plan changes under one. */
const runsInstantly = ({ currentMode, onDuration, onDurSec, totalSec }: EndDeviceRecord): boolean =>
  currentMode === 'M' && (onDuration > 0 || onDurSec > 0 || (onDuration === 0 && totalSec > 0));
