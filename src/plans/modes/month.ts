import { gatewayFirmware } from '@/app/garden/capabilities';
import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import type { MonthPlanRecord } from '@/protocol/records';
import { systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';
import { sendActivation, sendDeletion } from './mode-commands';
import type { ModeTraits } from './mode-traits';

/** Waters every day, in each month at its own times. */
export const month: ModeTraits = {
  panel: 'monthEditor',
  memoryKeys: { duration: 'wateringDurationY', volume: 'MOvolExp', failSafe: 'MOfsDur' },
  ownFields: () => ({}),
  newType: ({ monthMode }) => monthMode?.[0]?.wType,

  refusesSlot({ gateway }) {
    if (gatewayFirmware(gateway.gVer) >= systemParameters.value.gVerMonthMode) return false;
    errorPopUp(Lan.note, Lan.gverMmode);
    return true;
  },

  save({ at, plan, wpVerFlag }) {
    const saved = {
      ...addressOf(at),
      timerSlots: plan as MonthPlanRecord,
      ...userFields(),
      volU: accountVolumeUnit(),
      wpVerFlag,
    };
    return sendSocketCmd('saveMonthTimer', saved, waitOptions(at));
  },
  activate: (at, _, __, options) => sendActivation('Y', at, {}, options),
  deactivate: (at) =>
    sendSocketCmd('deactMonthTimer', { ...addressOf(at), ...userFields() }, waitOptions(at, { periods: 2 })),
  remove: (at) => sendDeletion('Y', at),
};
