/** Rounds as the number is written: 1.005 to two places is 1.01. Halves go up. */
function roundToPlaces(value: number, places: number): number {
  const shifted = Math.round(Number(`${value}e+${places}`));
  return Number.isNaN(shifted) ? Number(value.toFixed(places)) : Number(`${shifted}e-${places}`);
}

export const roundToOne = (value: number): number => roundToPlaces(value, 1);
export const roundToTwo = (value: number): number => roundToPlaces(value, 2);
/** Nothing calls it. */
export const roundToThree = (value: number): number => roundToPlaces(value, 3);

/** A volume as it is shown: whole, or with one decimal. */
export const shownVolume = (value: number): number => (Number.isInteger(value) ? value : roundToOne(value));
