import type { Sent } from '@/app/link/commands';
import type { ListedDevice } from '@/app/link/once-known';
import { startDateOrToday } from '@/plans/editor/interval-start';
import { sendActivation } from '@/plans/modes/mode-commands';
import { chosenPositions, planAt } from '@/plans/rules/slot-lists';
import type { PacedOptions } from '@/plans/stored/paced-commands';
import type { PlanMode } from '@/protocol/device-types';

/** Ends an instant watering that still runs though a plan is in force again, by activating the plan once more. */
export function renewPlan(at: ListedDevice, mode: PlanMode, options?: PacedOptions): Sent {
  const [index] = chosenPositions(at.device, mode);
  // An interval plan waters on the same days as before.
  const start = startDateOrToday(at, planAt(at.device, mode, index) ?? {});
  return sendActivation(mode, at, { planIndex: at.place(index), ...start }, options);
}
