import { extractGVer } from '@/app/garden/capabilities';
import { addressOf, awaiting, keyOf } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { who } from '@/app/link/who';
import { errorPopUp } from '@/app/screen/pop-ups';
import { volU } from '@/app/values/amounts';
import { standingOf } from '@/plans/stored/standing';
import type { MonthPlanRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';
import type { ModeTraits } from './mode-traits';

/** Waters every day, in each month at its own times. */
export const month: ModeTraits = {
  panel: 'addMonthTimer',
  remembered: { duration: 'wateringDurationY', volume: 'MOvolExp', failSafe: 'MOfsDur' },
  own: () => ({}),
  newType: ({ monthMode }) => monthMode?.[0]?.wType,

  refusesSlot({ gateway }) {
    if (extractGVer(gateway.gVer) >= systemParameters.value.gVerMonthMode) return false;
    errorPopUp(Lan.note, Lan.gverMmode);
    return true;
  },

  save({ at, plan, wpVerFlag }) {
    const saved = { ...addressOf(at), timerSlots: plan as MonthPlanRecord, ...who(), volU: volU(), wpVerFlag };
    return sendSocketCmd('saveMonthTimer', saved, awaiting(at, 1));
  },
  activate: (at) => sendSocketCmd('activateMonthMode', { ...keyOf(at), volU: volU() }, awaiting(at, 2)),
  deactivate: (at) => sendSocketCmd('deactMonthTimer', { ...addressOf(at), ...who() }, awaiting(at, 2)),
  remove(at) {
    const { active, paused, interrupted } = standingOf(at.device, 'Y');
    const order = { ...addressOf(at), sendToGFlag: active || paused, ...who(), prevModeFlag: interrupted };
    sendSocketCmd('deleteMonthTimer', order, awaiting(at, 2));
  },
};
