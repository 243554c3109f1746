// Water is measured in mL and rain in mm; amounts that a user sets travel in the user's unit.

export const ML_PER_LITRE = 1000;
export const ML_PER_GALLON = 3785.41;

export const MM_PER_INCH = 25.4;
export const INCHES_PER_MM = 0.0393701;
