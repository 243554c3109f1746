import { roundToHundredths } from '@/app/values/rounding';
import type { GatewayRecord } from '@/protocol/records';
import { ML_PER_GALLON, ML_PER_LITRE } from '@/protocol/units';
import type { VolumeUnit } from '@/protocol/users';

/**
 * What a gateway's water costs: `wf` is the rate for a cubic metre, for 1000 gallons (`cu` "G") or for 100 cubic feet.
 * Costs in yen have no decimals.
 */
export type WaterPrice = Partial<Pick<GatewayRecord, 'wf' | 'cu' | 'country'>>;

const ML_PER_CUBIC_METRE = 1_000_000;
const ML_PER_HUNDRED_CUBIC_FEET = 2_831_683.52;

/** mL in a unit as the history shows them: rounded to hundredths first, and then to the places asked for. */
export const roundedVolume = (ml: number, unit: VolumeUnit, places: number): string =>
  roundToHundredths(ml / (unit === 'G' ? ML_PER_GALLON : ML_PER_LITRE)).toFixed(places);

/** What an amount of water costs. A gateway without a rate counts with 1. */
export function costText(ml: number, unit: VolumeUnit, { wf, cu, country }: WaterPrice): string {
  const cost = (ml / pricedAmount(unit, cu)) * (wf || 1);
  return country === 'JP' ? String(Math.round(cost)) : roundToHundredths(cost).toFixed(2);
}

function pricedAmount(unit: VolumeUnit, cu: WaterPrice['cu']): number {
  if (unit !== 'G') return ML_PER_CUBIC_METRE;
  return cu === 'G' ? ML_PER_GALLON * 1000 : ML_PER_HUNDRED_CUBIC_FEET;
}
