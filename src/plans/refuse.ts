import { errorPopUp } from '@/app/pop-ups';
import { sentence } from '@/app/sentence';
import { Lan } from '@/services/authentication';
import { fullName, shortName } from './list-names';
import type { Fault, FaultName, Place } from './rules/fault';

/** Tells the user what is wrong, if anything is, and answers whether it is. */
export function refuse(fault: Fault | undefined): boolean {
  if (fault) errorPopUp(...faultTexts(fault));
  return !!fault;
}

/** The same for a plan that is sound, but not on a hot or a cold day; `name` tells it from others that are in force. */
export function refuseTemperature(fault: Fault | undefined, name = ''): boolean {
  if (!fault) return false;
  const [kind, value, place] = fault;
  const [title, text] = kind === 'slotsOverlap' ? willOverlap(place!) : faultTexts([kind, value]);
  const where = name || (place && (fullName(place.list) || (isDate(place.list) && Lan.timeslot + place.slot)));
  errorPopUp(where ? `${title} (${where})` : title, Lan.TCW + text);
  return true;
}

type Texts = [title: string, text: string];

/** The title and the text that tell of a fault. */
export const faultTexts = ([name, value = 0, place]: Fault): Texts => texts[name](value, place);

const willOverlap = ({ slot }: Place): Texts => [
  Lan.errorTitle,
  Lan.planOverlap3a + Lan.timeslot + slot + Lan.planOverlap3,
];

const isDate = (list: string): boolean => list.includes('-');

/** "Please check time slot 2. (Mon)" */
function checkSlot(place?: Place): string {
  return place ? sentence(Lan.checkSlot + place.slot + Lan.checkSlot2, day(place)) : '';
}

const day = (place?: Place): string => {
  const name = place && shortName(place.list);
  return name ? `(${name})` : '';
};

const texts: Record<FaultName, (value: number, place?: Place) => Texts> = {
  durationMissing: (least) => [Lan.invalidDur, least < 60 ? Lan.invalidDur0 : Lan.invalidDur1],
  secondsMissing: () => [Lan.invalidDur, Lan.invalidDur1s],
  durationOverDay: () => [Lan.invalidDur, Lan.invalidDur2],
  durationTooShort: (least) => [
    Lan.invalidDur,
    least < 60 ? Lan.invalidDur3s + least + Lan.secondsDur : Lan.invalidDur3,
  ],
  endsNextDay: (_, place) => [Lan.invalidDur, sentence(Lan.invalidDur4, checkSlot(place))],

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
  pulsesEndNextDay: (_, place) => [Lan.invalidDurEco, sentence(Lan.invalidDur4, checkSlot(place))],
  lastPulseTooShort: (length, place) => [
    Lan.invalidDurEco,
    sentence(Lan.ecoLastErr1 + length + Lan.ecoLastErr2, checkSlot(place)),
  ],
  tooManyPulses: (most) => [Lan.invalidDurEco, `${Lan.totalSlotErr} ${Lan.totalSlotErr1} (${most}). ${Lan.reviseSlot}`],

  tooManySlots: (most) => [Lan.note, sentence(`${Lan.maxSlot} (${most}).`, Lan.reviseSlot)],
  slotsOverlap: (_, place) => [
    Lan.note,
    sentence(
      Lan.timeslot + place!.slot + Lan.overlapSlot1 + (place!.slot + 1) + Lan.overlapSlot3.trimEnd(),
      day(place),
      Lan.reviseSlot,
    ),
  ],
  shorterThanZoneValve: (least) => [Lan.note, Lan.masterValveErr3 + least + Lan.masterValveErr4],

  gatewayFull: (limit) => [Lan.note, `${Lan.maxTotalSlot} (${limit}). ${Lan.reviseSlot}`],
};
