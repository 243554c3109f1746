import { shownDevices } from '@/app/garden/shown';
import { hasUserWaited, type Sent } from '@/app/link/commands';
import { scrollToTop } from '@/app/screen/panels';
import { viewForm } from '@/devices/list/device-choice';
import { endEcoPause } from '@/devices/live/eco-pause';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { forgetLeftDraft } from '@/plans/editor/draft';
import { tellNotStopped } from '@/plans/stored/stop-on-gateway';
import { change } from '@/protocol/change';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';

/** Interval plans have rules of their own, in `stopped-interval.ts`. */
type StoppedMode = Exclude<PlanMode, 'I'>;

type Deletion = ServerEvents['deleteCalendarTimer-res'];

/** A plan was switched off or deleted, by this phone or another one. */
export const onPlanStopped =
  (mode: StoppedMode) =>
  (reply: Deletion, sent?: Sent): void => {
    const wasDeleted = sent ? sent.command.startsWith('delete') : reply.deleteFlag;
    if (reply.result !== 'Succeed') return void (sent && !sent.quiet && tellNotStopped(reply, mode, !!wasDeleted));
    // The device may have other seven-day plans, so its list isn't emptied: `removeTimer-res` tells which one has gone.
    noteEndedPlan({ ...reply, deleteFlag: wasDeleted && mode !== 'T' }, mode);
    if (sent && wasDeleted) forgetLeftDraft(mode, reply.tMacaddr);
    returnToTop(sent);
  };

/**
 * Scrolls to the top of a page about one device, which says there what the device does now. A list of several devices
 * stays where it is.
 */
export function returnToTop(sent?: Sent): void {
  if (hasUserWaited(sent) && (viewForm.value === 'T' || shownDevices.value.length === 1)) scrollToTop();
}

/** Updates the record of a device whose plan was deleted or switched off. */
export function noteEndedPlan(deletion: Deletion, mode: StoppedMode): void {
  const device = deviceOf(deletion.gMacaddr, deletion.tMacaddr);
  if (deletion.result !== 'Succeed' || !device) return;
  if (deletion.deleteFlag) {
    device[fields[mode]] = [];
    if (mode === 'D') device.dEco = false;
    if (device.pausedMode === mode) forgetPause(device);
    if (device.susMode === mode) device.susFlag = false;
  }
  if (deletion.prevModeFlag) change(device, { prevMode: 'N', ...noTemperatureRules });
  if (deletion.flag || device.currentMode === mode) leaveWithoutPlan(device);
}

/** Forgets a pause whose plan is gone: nothing comes back after it. An instant watering may go on meanwhile. */
export const forgetPause = (device: EndDeviceRecord): void =>
  void change(device, { pausedMode: '', mqId: '', ...noTemperatureRules });

/** What a device's record says while no temperature rule changes the amounts. */
export const noTemperatureRules = { tch: false, tcl: false, tcwpf: 0 } satisfies Partial<EndDeviceRecord>;

export function leaveWithoutPlan(device: EndDeviceRecord): void {
  change(device, { currentMode: 'N', ...noTemperatureRules });
  endEcoPause(device);
  noteRunCalledOff(device);
}

/** The list in which a device keeps the plans of a mode. */
const fields = { T: 'timerMode', D: 'delayMode', O: 'oddEvenMode', Y: 'monthMode' } as const;
