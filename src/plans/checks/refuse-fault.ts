import { errorPopUp } from '@/app/screen/pop-ups';
import { fullStop, sentence, withCode } from '@/app/values/sentence';
import { shortName } from '@/plans/modes/list-names';
import type { Fault, FaultName, FaultPlace } from '@/plans/rules/fault';
import { Lan } from '@/services/texts';
import { markFault, unmark, type TypedAmounts } from './mark-fault';

/** Tells the user of a fault, and answers whether there is one. Of the `typed` fields only the faulty one is marked. */
export function refusesFault(fault: Fault | undefined, typed: TypedAmounts = {}): boolean {
  unmark(typed);
  if (!fault) return false;
  errorPopUp(...faultTexts(fault));
  markFault(fault, typed);
  return true;
}

type Texts = [title: string, text: string];

/** The title and the text that tell of a fault. */
export const faultTexts = ([name, value = 0, place]: Fault): Texts => texts[name](value, place);

/** A calendar plan has a list for each date, such as "2026-6-15". */
export const isInCalendar = (place?: FaultPlace): boolean => !!place?.list.includes('-');

/** "Please check time slot 2. (Mon)." */
const checkSlot = (place?: FaultPlace): string =>
  place ? sentence(Lan.checkSlot + place.slot + Lan.checkSlot2, day(place, fullStop())) : '';

/** Only the last slot of a day can reach midnight. In a calendar plan the user finds it by its number. */
const checkLastSlot = (place?: FaultPlace): string =>
  !place || isInCalendar(place) ? checkSlot(place) : sentence(Lan.checkLastSlot, day(place));

function day(place?: FaultPlace, end = ''): string {
  const name = place && shortName(place.list);
  return name ? `(${name})${end}` : '';
}

const texts: Record<FaultName, (value: number, place?: FaultPlace) => Texts> = {
  durationMissing: (least) => [Lan.invalidDur, least < 60 ? Lan.invalidDur0 : Lan.invalidDur1],
  secondsMissing: () => [Lan.invalidDur, Lan.invalidDur1s],
  durationOverDay: () => [Lan.invalidDur, Lan.invalidDur2],
  durationTooShort: (least, place) => [
    Lan.invalidDur,
    sentence(least < 60 ? Lan.invalidDur3s + least + Lan.secondsDur : Lan.invalidDur3, checkSlot(place)),
  ],
  endsNextDay: (_, place) => [Lan.invalidDur, sentence(Lan.invalidDur4, checkLastSlot(place))],

  volumeMissing: () => [Lan.note, Lan.volErr1],
  volumeTooSmall: (min) => [Lan.note, Lan.volErr5 + min + Lan.volErr7],
  volumeTooLarge: (max) => [Lan.note, Lan.volErr6 + max + Lan.volErr7],
  failSafeMissing: () => [Lan.note, Lan.fs1],
  failSafeTooShort: () => [Lan.note, Lan.fs3],
  failSafeTooLong: () => [Lan.note, Lan.fs4],
  failSafeEndsNextDay: () => [Lan.invalidDur, sentence(Lan.invalidDur4, Lan.fsErr1)],

  ecoTimeMissing: (least) => [Lan.invalidEco, least < 60 ? Lan.ecoInvalidDur0 : Lan.ecoInvalidDur1],
  ecoSecondsMissing: () => [Lan.invalidEco, Lan.invalidEco2],
  pulseTooShort: (least) => [Lan.invalidEco, Lan.invalidEco4 + least + Lan.secondsDur],
  pauseTooShort: (least) => [Lan.invalidEco, Lan.invalidEco5 + least + Lan.secondsDur],
  pulsesTooFrequent: () => [Lan.invalidEco, Lan.invalidEco6],
  pulseOverDuration: (_, place) => [Lan.invalidEco, sentence(Lan.invalidEco1, checkSlot(place))],
  pulsesOverDay: () => [Lan.invalidDurEco, Lan.totalEcoErr],
  pulsesEndNextDay: (_, place) => [Lan.invalidDurEco, sentence(Lan.invalidDur4, checkLastSlot(place))],
  lastPulseTooShort: (length, place) => [
    Lan.invalidDurEco,
    sentence(Lan.ecoLastErr1 + length + Lan.ecoLastErr2, checkSlot(place)),
  ],
  tooManyPulses: (most) => [
    Lan.invalidDurEco,
    sentence(Lan.totalSlotErr, withCode(Lan.totalSlotErr1, most), Lan.reviseSlot),
  ],

  planFull: (most) => [Lan.note, withCode(Lan.maxSlot, most)],
  tooManySlots: (most, place) => [Lan.note, sentence(withCode(Lan.maxSlot, most), Lan.reviseSlot, day(place))],
  slotsOverlap: (_, place) => [
    Lan.note,
    sentence(
      Lan.timeslot + place!.slot + Lan.overlapSlot1 + (place!.slot! + 1) + Lan.overlapSlot3.trimEnd(),
      day(place, fullStop()),
      Lan.reviseSlot,
    ),
  ],
  tooShortForMaster: (least) => [Lan.note, Lan.masterValveErr3 + least + Lan.masterValveErr4],
  tooShortForMasterInCold: (least) => [Lan.note, Lan.TCW + Lan.masterValveErr3 + least + Lan.masterValveErr4],

  flowMeterMissing: () => [Lan.note, Lan.errText2],
  volumesUnknown: () => [Lan.note, Lan.errText1],

  gatewayFull: (limit) => [Lan.note, sentence(withCode(Lan.maxTotalSlot, limit), Lan.reviseSlot)],
};
