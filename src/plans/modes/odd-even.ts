import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { userFields } from '@/app/link/user-fields';
import { accountVolumeUnit } from '@/app/values/amounts';
import { remember } from '@/phone/memory';
import type { OddEvenPlanRecord } from '@/protocol/records';
import { sendActivation, sendDeletion } from './mode-commands';
import type { ModeTraits } from './mode-traits';

/** Waters on the even days of each month, or on the odd ones. */
export const oddEven: ModeTraits = {
  panel: 'oddEvenEditor',
  memoryKeys: { duration: 'wateringDurationOE', volume: 'OEvolExp', failSafe: 'OEfsDur' },
  ownFields: (_, stored) => ({ date: stored?.date ?? localStorage.getItem('OEDate') !== 'odd' }),
  newType: ({ oddEvenMode }) => oddEvenMode?.[0]?.wType,

  save({ at, plan, wpVerFlag }) {
    const tempSlot = plan as OddEvenPlanRecord;
    remember('OEDate', tempSlot.date ? 'even' : 'odd');
    const saved = { ...addressOf(at), tempSlot, ...userFields(), volU: accountVolumeUnit(), wpVerFlag };
    return sendSocketCmd('saveOddEvenSlot', saved, waitOptions(at));
  },
  activate: (at, _, __, options) => sendActivation('O', at, {}, options),
  deactivate: (at) =>
    sendSocketCmd('deactOddEvenTimer', { ...addressOf(at), ...userFields() }, waitOptions(at, { periods: 2 })),
  remove: (at) => sendDeletion('O', at),
};
