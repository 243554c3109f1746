import type { DeviceAt } from '@/app/garden/find-device';
import { addressOf, keyOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import type { ListedDevice } from '@/app/link/once-known';
import { userFields } from '@/app/link/user-fields';
import { accountVolumeUnit } from '@/app/values/amounts';
import { standingOf } from '@/plans/stored/standing';
import type { Commands } from '@/protocol/commands';
import type { PlanMode } from '@/protocol/device-types';

/**
 * What an activation must name: the position of a seven-day plan, the first slot of the calendar plan that is still to
 * come, or the position of an interval plan and its first day.
 */
type From = Partial<
  Pick<Commands['activateTimerMode'], 'timerIndex'> &
    Pick<Commands['activateDelayMode'], 'delayModeIndex'> &
    Pick<Commands['activateIntervalMode'], 'planIndex' | 'Y' | 'X' | 'Z'>
>;

/** Tells a device to keep to a stored plan. Nothing is checked here. */
export function sendActivation(
  mode: PlanMode,
  at: ListedDevice,
  {
    timerIndex = at.place(at.device.timerIndex),
    delayModeIndex = at.place(0),
    planIndex = at.place(0),
    ...start
  }: From = {},
  options: Parameters<typeof sendSocketCmd>[2] = waitOptions(at, { periods: 2 }),
): Sent {
  const order = { ...keyOf(at), volU: accountVolumeUnit() };
  switch (mode) {
    case 'T':
      return sendSocketCmd('activateTimerMode', { ...order, timerIndex }, options);
    case 'D':
      return sendSocketCmd('activateDelayMode', { ...order, delayModeIndex }, options);
    case 'O':
      return sendSocketCmd('activateOddEvenMode', order, options);
    case 'Y':
      return sendSocketCmd('activateMonthMode', order, options);
    case 'I': {
      const plan = { planIndex, ...start, updateIntervalFlag: false, delFlag: false } as const;
      return sendSocketCmd('activateIntervalMode', { ...order, ...plan }, options);
    }
  }
}

/** Deletes the plan of a mode that has only one. */
export function sendDeletion(mode: keyof typeof deletions, at: DeviceAt): Sent {
  const { active, paused, interrupted } = standingOf(at.device, mode);
  const order = { ...addressOf(at), sendToGFlag: active || paused, ...userFields(), prevModeFlag: interrupted };
  return sendSocketCmd(deletions[mode], order, waitOptions(at, { periods: 2 }));
}

const deletions = { D: 'deleteCalendarTimer', O: 'deleteOddEvenTimer', Y: 'deleteMonthTimer' } as const;
