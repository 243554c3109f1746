import { planModes, type PlanMode } from '@/protocol/device-types';
import { ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, language, words } from '@/services/texts';

export const isPlanMode = (mode: string): mode is PlanMode => planModes.includes(mode);

/** An instant watering runs, or waits for its start. One that goes on while a plan is in force again doesn't count. */
export const isInstantOn = ({ currentMode, manualMode }: EndDeviceRecord): boolean =>
  currentMode === 'M' && !!manualMode?.[0]?.action;

/** Whether there is no plan in force, no duty as a master valve, and no instant watering that is on. */
export const isIdle = ({ currentMode, manualMode }: Pick<EndDeviceRecord, 'currentMode' | 'manualMode'>): boolean =>
  currentMode === 'N' || (currentMode === 'M' && !manualMode?.[0]?.action);

/** Paused from the home network: the device is off, and `susMode` says what it goes back to. */
export const isSuspended = (device: EndDeviceRecord): boolean => device.susFlag && isIdle(device);

/** The mode that such a pause has interrupted. */
export const suspendedMode = (device: EndDeviceRecord): string | undefined =>
  isSuspended(device) ? device.susMode?.split(',')[0] : undefined;

/** The mode whose plans a card shows: the one in force, or the paused one while nothing else runs. */
export function shownPlanMode(device: EndDeviceRecord): PlanMode | undefined {
  const { currentMode, pausedMode } = device;
  if (isPlanMode(currentMode)) return currentMode;
  return isIdle(device) && isPlanMode(pausedMode) ? pausedMode : undefined;
}

/** Instant watering is on, or was the last thing that the device was told. */
export const showsInstant = ({ currentMode, pausedMode, manualMode }: EndDeviceRecord): boolean =>
  currentMode === 'M' && (!!manualMode?.[0]?.action || !pausedMode);

/**
 * What a card of the home network's page says of a pause. The app's own page may have paused the plan, too, for a time.
 */
export function pauseText(device: EndDeviceRecord): string | undefined {
  if (!isPlanMode(device.currentMode) && shownPlanMode(device)) return pausedText(device);
  return isSuspended(device) ? words.modePaused : undefined;
}

/** "Paused for 6 hours until …", with the time that the pause carries in its ID. */
export function pausedText({ pauseDur, mqId }: EndDeviceRecord): string {
  const time = (mqId ?? '').slice(3);
  if (pauseDur === ENDLESS_PAUSE) {
    return Lan.pauseTxt5 + Lan.pauseTxt7 + Lan.pauseTxt6 + Lan.pauseTxt3 + time + Lan.pauseTxt4;
  }
  if (!pauseDur || pauseDur < 0) return words.modePaused;
  const length = Lan.pauseTxt1 + pauseDur + Lan.pauseTxt2 + Lan.pauseTxt3a;
  return language.value === 'ja' ? time + length : length + time + Lan.pauseTxt4a;
}
