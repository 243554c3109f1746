import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { userFields } from '@/app/link/user-fields';
import { accountVolumeUnit } from '@/app/values/amounts';
import { noteOpenChange } from '@/plans/stored/open-changes';
import { standingOf } from '@/plans/stored/standing';
import type { EndDeviceRecord, SevenDayPlanRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { sendActivation } from './mode-commands';
import type { ModeTraits, SaveOrder } from './mode-traits';

/** Waters on fixed weekdays. A device holds several such plans, and keeps to one. */
export const sevenDay: ModeTraits = {
  panel: 'sevenDayEditor',
  memoryKeys: { duration: 'wateringDurationT', volume: 'TMvolExp', failSafe: 'TMfsDur' },
  ownFields: ({ device }, stored) => ({ name: stored?.name ?? newName(device) }),

  save(order) {
    const { at, plan, wpVerFlag } = order;
    const timerSlots = plan as SevenDayPlanRecord;
    const saved = { ...addressOf(at), ...targetOf(order), timerSlots, ...userFields(), timerName: timerSlots.name };
    return sendSocketCmd('addOrEditTimer', { ...saved, volU: accountVolumeUnit(), wpVerFlag }, waitOptions(at));
  },
  activate: (at, index, _, options) => sendActivation('T', at, { timerIndex: at.place(index) }, options),
  deactivate: (at) =>
    sendSocketCmd('deactTimer', { ...addressOf(at), ...userFields() }, waitOptions(at, { periods: 2 })),
  remove(at, index) {
    const { active: flag, paused, interrupted: prevModeFlag } = standingOf(at.device, 'T', index);
    const places = { newTimerIndex: at.place(newTimerIndex(at.device, index)), flag, index: at.place(index) };
    const order = { ...addressOf(at), ...places, ...userFields(), prevModeFlag };
    const sent = sendSocketCmd('removeTimer', order, waitOptions(at));
    // The server takes the plan out of its list, but the gateway has to be told to drop it.
    if (flag || paused) noteOpenChange(sent, 'T');
    return sent;
  },
};

/** Which plan is saved; a new one has no place yet. */
function targetOf({ at, index }: SaveOrder) {
  if (index === undefined) return { operation: 'add', timerIndex: 0 } as const;
  return { operation: 'edit', timerIndex: at.place(index) } as const;
}

/** Where the active plan stands once another is gone. For a paused or interrupted plan the server works it out. */
const newTimerIndex = ({ currentMode, timerIndex }: EndDeviceRecord, removed: number): number =>
  currentMode === 'T' && timerIndex > removed ? timerIndex - 1 : timerIndex;

/** "Plan 3": the first number from the plans' count on that no plan has. */
function newName({ timerMode }: EndDeviceRecord): string {
  const names = new Set(timerMode.map(({ name }) => name));
  let number = timerMode.length + 1;
  while (names.has(Lan.timerName + number)) number++;
  return Lan.timerName + number;
}
