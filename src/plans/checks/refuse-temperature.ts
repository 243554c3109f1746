import { errorPopUp } from '@/app/screen/pop-ups';
import { fullName, shortName } from '@/plans/modes/list-names';
import type { Fault, FaultPlace } from '@/plans/rules/fault';
import { months } from '@/protocol/plans';
import { Lan } from '@/services/texts';
import { faultTexts, isInCalendar } from './refuse-fault';

// A plan may be sound, but not on a hot or a cold day. The title of the pop-up tells where it fails: the day, the
// month, the slot of a calendar plan, or the plan's `name` if several are in force. Before that it tells what is wrong:
// a shorter watering has an invalid duration itself, while a longer one mostly runs into the next one or past midnight,
// for which there is only the general title.

/** Tells the user what goes wrong with longer waterings, if anything does, and answers whether it does. */
export function refusesHeatFault(fault: Fault | undefined, name?: string): boolean {
  if (!fault) return false;
  const [kind, , place] = fault;
  const isAboutSlot = kind !== 'slotsOverlap' && kind !== 'tooManySlots';
  if (isInCalendar(place)) return tell(Lan.errorTitle, textOf(fault), isAboutSlot ? whereIs(place) : '');
  const isAboutPulses = kind === 'lastPulseTooShort' || kind === 'tooManySlots';
  return tell(isAboutPulses ? Lan.invalidDurEco : Lan.errorTitle, textOf(fault), name || whereIs(place));
}

/** Tells the user what goes wrong with shorter waterings, if anything does, and answers whether it does. */
export function refusesColdFault(fault: Fault | undefined, name?: string): boolean {
  if (!fault) return false;
  const [kind, , place] = fault;
  if (kind === 'volumeTooSmall' || kind === 'volumeTooLarge') return tell(Lan.note, textOf(fault));
  return tell(kind === 'durationTooShort' ? Lan.invalidDur : Lan.invalidDurEco, textOf(fault), name || whereIs(place));
}

function tell(title: string, text: string, where = ''): true {
  errorPopUp(where ? `${title} (${where})` : title, Lan.TCW + text);
  return true;
}

function textOf([kind, value, place]: Fault): string {
  const inCalendar = isInCalendar(place);
  if (kind === 'slotsOverlap' && !inCalendar) return Lan.planOverlap3a + Lan.timeslot + place!.slot + Lan.planOverlap3;
  const namesSlot = inCalendar && (kind === 'slotsOverlap' || kind === 'lastPulseTooShort');
  return faultTexts([kind, value, namesSlot ? place : undefined])[1];
}

function whereIs(place?: FaultPlace): string {
  if (!place) return '';
  if (isInCalendar(place)) return Lan.timeslot + place.slot;
  return months.some((month) => month === place.list) ? fullName(place.list) : shortName(place.list);
}
