import { preferences } from '@/services/preferences';
import { roundToTenths } from './rounding';

/** The scales of temperatures. Each threshold is always stored in the same one, whichever the user reads. */
export type Scale = 'C' | 'F';

export const userScale = (): Scale => (preferences.tUnit === 'F' ? 'F' : 'C');

export const degreeSign = (scale = userScale()): string => (scale === 'F' ? '℉' : '℃');

/** Degrees in the user's scale. Converted ones are whole, and never "-0". */
export const shownDegrees = (degrees: number, storedIn: Scale): number =>
  storedIn === userScale() ? degrees : Math.round(convert(degrees, userScale())) + 0;

/** The user's degrees as they are stored: exact enough to be shown again as he entered them. */
export const storedDegrees = (entered: number, storedIn: Scale): number =>
  storedIn === userScale() ? Math.round(entered) : roundToTenths(convert(entered, storedIn));

export const fahrenheit = (celsius: number): number => celsius * 1.8 + 32;

const convert = (degrees: number, to: Scale): number => (to === 'F' ? fahrenheit(degrees) : (degrees - 32) * 0.5556);
