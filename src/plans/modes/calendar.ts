import type { DeviceAt } from '@/app/garden/find-device';
import { addressOf, waitOptions } from '@/app/link/addressing';
import { sendSocketCmd } from '@/app/link/commands';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import type { CalendarSlot, EcoFields, WateringType } from '@/protocol/records';
import { clockText, gatewayTime } from '@/services/gateway-clock';
import { Lan } from '@/services/texts';
import { wallTime } from '@/services/wall-time';
import { sendActivation, sendDeletion } from './mode-commands';
import type { ModeTraits, SlotEntry } from './mode-traits';

/** Waters once on each of its dates. Its settings stand in the device's own record. */
export const calendar: ModeTraits = {
  panel: 'calendarEditor',
  memoryKeys: { duration: 'wateringDurationC', volume: 'CMvolExp', failSafe: 'CMfsDur' },
  ownFields: () => ({}),
  newType: ({ dwType }) => dwType,

  refusesSlot: (at, entry) => refusesPast(at, entry),

  save({ at, plan, wpVerFlag }) {
    const { slot, wType, eco, ecoOn, ecoOff, ecoOnS = 0, ecoOffS = 0 } = plan as CalendarPlan;
    const settings = { dEco: eco, dEcoOn: ecoOn, dEcoOff: ecoOff, dEcoOnS: ecoOnS, dEcoOffS: ecoOffS };
    const saved = { ...addressOf(at), tempCalendar: slot, ...settings, ...userFields(), dwType: wType };
    return sendSocketCmd('saveTimerCalendar', { ...saved, volU: accountVolumeUnit(), wpVerFlag }, waitOptions(at));
  },
  activate: (at, _, __, options) =>
    sendActivation('D', at, { delayModeIndex: at.place(at.device.delayMode.findIndex(({ e }) => !e)) }, options),
  deactivate: (at) =>
    sendSocketCmd('deactCalendarTimer', { ...addressOf(at), ...userFields() }, waitOptions(at, { periods: 2 })),
  remove: (at) => sendDeletion('D', at),
};

/** Refuses a slot that has begun by its gateway's clock; with some `grace`, one that began at least so many ms ago. */
export function refusesPast({ gateway }: DeviceAt, { date, start }: SlotEntry, grace = 0): boolean {
  const time = gatewayTime(gateway);
  if (time === undefined || wallTime({ ...date!, H: start.hour, M: start.min }) + grace > time) return false;
  errorPopUp(Lan.invalidDateTime, Lan.invalidDateTimeMsg + clockText(gateway));
  return true;
}

interface CalendarPlan extends EcoFields {
  slot: CalendarSlot[];
  wType: WateringType;
}
