import { isIdle, isInstantOn, isPlanMode, suspendedMode } from '@/devices/list/work-mode';
import type { ModeLetter, PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { ecoPause } from './eco-pause';
import { isWatering } from './live-run';
import { staysOff } from './turned-off';

// What a device does now says little about the next hour. Whoever takes something from a device, such as its place on
// the screen, its plans or its gateway, asks here first what it will do by itself: `watersOrWaits` for the watering that is
// under way, `planModesAhead` for the plans that follow. The other functions tell parts of that.

/**
 * The valve is open, or a watering that is under way will open it: the device may wait for its turn in a batch, for its
 * next run or for its next pulse.
 */
export const watersOrWaits = (device: EndDeviceRecord): boolean =>
  isWatering(device) || isAnyInstantOn(device) || ecoPause(device) !== undefined;

/** The modes whose plans a device waters by: in force, after an instant watering that leads back, and after a pause. */
export function planModesAhead(device: EndDeviceRecord): PlanMode[] {
  const modes = [device.currentMode, modeAfterInstant(device), device.pausedMode, suspendedMode(device)];
  return [...new Set(modes)].filter((mode): mode is PlanMode => !!mode && isPlanMode(mode));
}

/** The mode that a device is in as soon as no instant watering is on. */
export const modeAfterInstant = (device: EndDeviceRecord): ModeLetter =>
  willReturn(device) ? ((device.prevMode || 'N').split(',')[0] as ModeLetter) : device.currentMode;

/** The device will return to `prevMode`: its instant watering runs, waits for its start in a batch, or is just over. */
export const willReturn = (device: EndDeviceRecord): boolean => returnsByRecord(device) && !staysOff(device);

/** The same, but only if the instant order says so: a watering may also run without leading back. */
export const leadsBack = (device: EndDeviceRecord): boolean => isToReturn(device) && !staysOff(device);

/**
 * The record says that the device returns to `prevMode`. It also says so of a device that did nothing when it was turned
 * off, and will do nothing. The server goes by the record, so this is for what the server is told or has told;
 * `willReturn` is for what the device will do.
 */
export const returnsByRecord = (device: EndDeviceRecord): boolean => runsInstantly(device) || isToReturn(device);

/** `doBack` alone isn't enough: it stays set when the end of a pause puts a plan back into force. */
const isToReturn = ({ currentMode, doBack }: EndDeviceRecord): boolean => currentMode === 'M' && !!doBack;

/** The device neither waters nor will water by itself. */
export const doesNothing = (device: EndDeviceRecord): boolean => isIdle(device) && !willReturn(device);

/**
 * An instant watering is switched on: it runs, or waits for its start. The end of a pause may have put a plan back into
 * force meanwhile.
 */
export const isAnyInstantOn = (device: EndDeviceRecord): boolean =>
  isInstantOn(device) || (!!device.doBack && !!device.manualMode?.[0]?.action);

/** An instant watering is running, in the sense of `wpVerFlag`: one that still waits for its start doesn't count. */
export const runsInstantly = ({ currentMode, onDuration, onDurSec, totalSec }: EndDeviceRecord): boolean =>
  currentMode === 'M' && (onDuration > 0 || onDurSec > 0 || (onDuration === 0 && totalSec > 0));
