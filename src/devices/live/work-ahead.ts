import { computed } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { mainState } from '@/app/screen/main-state';
import { isIdle, isInstantOn, isPlanMode, suspendedMode } from '@/devices/list/work-mode';
import type { ModeLetter, PlanMode } from '@/protocol/device-types';
import type { EndDeviceRecord, InstantModeRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { now } from '@/services/heartbeat';
import { MINUTE } from '@/services/wall-time';
import { ecoPause } from './eco-pause';
import { startOf } from './instant-runs';
import { isWatering } from './live-run';

// What a device does now says little about the next hour. Whoever takes something from a device, such as its place on
// the screen, its plans or its gateway, asks here first what it will do by itself.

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
export const willReturn = (device: EndDeviceRecord): boolean => runsInstantly(device) || leadsBack(device);

/** An instant watering is to lead back to what the device did before. */
export const leadsBack = (device: EndDeviceRecord): boolean => isMarked(device) && !staysOff(device);

/**
 * The device returns to `prevMode` by its record. That also says so of a device that did nothing when it was turned off,
 * and will do nothing. The server goes by the record: so this is for what an order tells the server, and `willReturn`
 * for what the device will do.
 */
export const returnsByRecord = (device: EndDeviceRecord): boolean => runsInstantly(device) || isMarked(device);

/** `doBack` alone isn't enough: it stays set when the end of a pause puts a plan back into force. */
const isMarked = ({ currentMode, doBack }: EndDeviceRecord): boolean => currentMode === 'M' && !!doBack;

/**
 * By a device's ID: when this phone heard that the device was turned off, or that its instant watering was over. It is 0
 * for a device that did nothing when it was turned off, and so has nothing to go back to.
 */
const heard = mainState(() => ({ offSince: new Map<string, number>() }));

/**
 * Notes that a device's instant watering is switched on or off. To be called before the record says so: afterwards the
 * record doesn't tell what the device did.
 */
export function noteInstant(device: EndDeviceRecord, isOn: boolean): void {
  const didNothing = isIdle(device) && !willReturn(device);
  if (isOn) heard.offSince.delete(device.macaddr);
  else heard.offSince.set(device.macaddr, didNothing ? 0 : Date.now());
}

/** A device that was turned off is back in its plan after some seconds. After so many ms, it has none to go back to. */
const BACK_BY = 2 * MINUTE;

/** The present minute: what depends on it isn't worked out anew each second. */
const minute = computed(() => Math.floor(now.value / MINUTE) * MINUTE);

/** The device was turned off, and had nothing to go back to, or would be back by now. */
function staysOff(device: EndDeviceRecord): boolean {
  const [instant] = device.manualMode ?? [];
  // A timed watering that ended by itself keeps its length. While water flows, the device hasn't heard of OFF.
  if (!instant || instant.action || instant.duration || isWatering(device)) return false;
  return timeOff(device, instant) > BACK_BY;
}

/** For how many ms a device has been off. If this phone hasn't heard when that began, the time in the record tells. */
function timeOff({ macaddr }: EndDeviceRecord, instant: InstantModeRecord): number {
  const since = heard.offSince.get(macaddr);
  if (since !== undefined) return minute.value - since;
  const [start, time] = [startOf(instant), gatewayTime(findDevice(macaddr)?.gateway, minute.value)];
  return start === undefined || time === undefined ? 0 : time - start;
}

/**
 * An instant watering is switched on: it runs, or waits for its start. The end of a pause may have put a plan back into
 * force meanwhile.
 */
export const isAnyInstantOn = (device: EndDeviceRecord): boolean =>
  isInstantOn(device) || (!!device.doBack && !!device.manualMode?.[0]?.action);

/** An instant watering is running, in the sense of `wpVerFlag`: one that still waits for its start doesn't count. */
export const runsInstantly = ({ currentMode, onDuration, onDurSec, totalSec }: EndDeviceRecord): boolean =>
  currentMode === 'M' && (onDuration > 0 || onDurSec > 0 || (onDuration === 0 && totalSec > 0));
