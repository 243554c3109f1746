import { errorPopUp } from '@/app/pop-ups';
import { Lan } from '@/services/authentication';
import type { Fault, FaultName } from './rules/fault';

/** Tells the user what is wrong, if anything is, and answers whether it is. */
export function refuse(fault: Fault | undefined): boolean {
  if (!fault) return false;
  const [name, value = 0] = fault;
  errorPopUp(...texts[name](value));
  return true;
}

type Texts = [title: string, text: string];

const texts: Record<FaultName, (value: number) => Texts> = {
  durationMissing: (least) => [Lan.invalidDur, least < 60 ? Lan.invalidDur0 : Lan.invalidDur1],
  secondsMissing: () => [Lan.invalidDur, Lan.invalidDur1s],
  durationOverDay: () => [Lan.invalidDur, Lan.invalidDur2],
  durationTooShort: (least) => [
    Lan.invalidDur,
    least < 60 ? Lan.invalidDur3s + least + Lan.secondsDur : Lan.invalidDur3,
  ],

  volumeMissing: () => [Lan.note, Lan.volErr1],
  volumeTooSmall: (min) => [Lan.note, Lan.volErr5 + min + Lan.volErr7],
  volumeTooLarge: (max) => [Lan.note, Lan.volErr6 + max + Lan.volErr7],
  failSafeMissing: () => [Lan.note, Lan.fs1],
  failSafeTooShort: () => [Lan.note, Lan.fs3],
  failSafeTooLong: () => [Lan.note, Lan.fs4],

  ecoTimeMissing: (least) => [Lan.invalidEco, least < 60 ? Lan.ecoInvalidDur0 : Lan.ecoInvalidDur1],
  ecoSecondsMissing: () => [Lan.invalidEco, Lan.invalidEco2],
  pulseTooShort: (least) => [Lan.invalidEco, Lan.invalidEco4 + least + Lan.secondsDur],
  pauseTooShort: (least) => [Lan.invalidEco, Lan.invalidEco5 + least + Lan.secondsDur],
  pulsesTooFrequent: () => [Lan.invalidEco, Lan.invalidEco6],
  pulseOverDuration: () => [Lan.invalidEco, Lan.invalidEco1],
  pulsesOverDay: () => [Lan.invalidDurEco, Lan.totalEcoErr],
  lastPulseTooShort: (length) => [Lan.invalidDurEco, Lan.ecoLastErr1 + length + Lan.ecoLastErr2],
  tooManyPulses: (most) => [Lan.invalidDurEco, `${Lan.totalSlotErr} ${Lan.totalSlotErr1} (${most}). ${Lan.reviseSlot}`],

  gatewayFull: (limit) => [Lan.note, `${Lan.maxTotalSlot} (${limit}). ${Lan.reviseSlot}`],
};
