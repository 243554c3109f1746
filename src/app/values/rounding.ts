/** Rounds as the number is written: 1.005 to two places is 1.01. Halves go up. */
function roundToPlaces(value: number, places: number): number {
  const shifted = Math.round(Number(`${value}e+${places}`));
  return Number.isNaN(shifted) ? Number(value.toFixed(places)) : Number(`${shifted}e-${places}`);
}

export const roundToTenths = (value: number): number => roundToPlaces(value, 1);
export const roundToHundredths = (value: number): number => roundToPlaces(value, 2);
/** Nothing calls it. */
export const roundToThousandths = (value: number): number => roundToPlaces(value, 3);

/** A volume as it is shown: whole, or with one decimal. */
export const roundVolume = (value: number): number => (Number.isInteger(value) ? value : roundToTenths(value));
