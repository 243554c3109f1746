import type { EcoFields, WateringSlot } from '@/protocol/plans';
import type { VolumeUnit } from '@/protocol/records';
import { ML_PER_GALLON, ML_PER_LITRE } from '@/protocol/units';
import { account } from '@/services/account';
import { Lan } from '@/services/texts';
import { roundVolume } from './rounding';

/** "12 min 30 s"; a part that is 0 is left out. */
export const durationText = (minutes = 0, seconds = 0): string =>
  [minutes > 0 && minutes + Lan.min, seconds > 0 && seconds + Lan.sec].filter(Boolean).join(' ');

/** The unit of all volumes that are shown or sent: the account's, whoever is signed in. */
export const accountVolumeUnit = (): VolumeUnit => (account.value?.volU === 'G' ? 'G' : 'L');

export const inGallons = (): boolean => accountVolumeUnit() === 'G';

/** The unit of volumes in the user's language. */
export const volumeUnitText = (): string => (inGallons() ? Lan.gal : Lan.ltr);

/** mL as a number in the account's unit. */
export const volumeText = (ml: number, places = 2): string =>
  (ml / (inGallons() ? ML_PER_GALLON : ML_PER_LITRE)).toFixed(inGallons() ? 2 : places);

/** A rate in mL a minute, in the account's unit. */
export const flowTexts = (vel: number): { value: string; unit: string } => ({
  value: vel > 0 ? volumeText(vel) : '0.0',
  unit: inGallons() ? Lan.gpm : Lan.lpm,
});

/** How much a slot waters, by time or by volume. */
export const amountText = ({ D, S, volExp }: WateringSlot): string =>
  volExp === undefined ? durationText(D, S) : `${roundVolume(volExp)} ${volumeUnitText()}`;

/** The pulse and the pause of an eco watering, "2" or "2′30". */
export function ecoTexts({ ecoOn, ecoOnS, ecoOff, ecoOffS }: Partial<EcoFields>): { on: string; off: string } {
  const text = (minutes = 0, seconds = 0) => (seconds > 0 ? `${minutes}′${seconds}` : String(minutes));
  return { on: text(ecoOn, ecoOnS), off: text(ecoOff, ecoOffS) };
}
