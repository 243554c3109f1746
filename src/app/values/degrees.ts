import { preferences } from '@/services/preferences';
import { roundToOne } from './rounding';

/** The scales of temperatures. Each threshold is stored in one of its own, whatever the user reads. */
export type Scale = 'C' | 'F';

export const userScale = (): Scale => (preferences.tUnit === 'F' ? 'F' : 'C');

export const degreeSign = (scale = userScale()): string => (scale === 'F' ? '℉' : '℃');

/** Whole degrees for the user, never a "-0"; what needs no conversion stays as it is. */
export const shownDegrees = (degrees: number, storedIn: Scale): number =>
  storedIn === userScale() ? degrees : Math.round(convert(degrees, userScale())) + 0;

/** The user's degrees as they are stored; shown again, they are what the user entered. */
export const storedDegrees = (entered: number, storedIn: Scale): number =>
  storedIn === userScale() ? Math.round(entered) : roundToOne(convert(entered, storedIn));

export const fahrenheit = (celsius: number): number => celsius * 1.8 + 32;

const convert = (degrees: number, to: Scale): number => (to === 'F' ? fahrenheit(degrees) : (degrees - 32) * 0.5556);
