/** Greatest widths of texts; a character above code 127, and "^", counts 2. */
export const PLAN_NAME_WIDTH = 15;
/** Also for the names of interval plans. */
export const DEVICE_NAME_WIDTH = 40;
export const LOCATION_WIDTH = 30;

/** Most characters of an e-mail address. */
export const EMAIL_LENGTH = 100;

/** Names on the device buttons: with more than so many devices a longer name is cut to the length shown. */
export const MOST_FULL_NAMES = 4;
export const SHORT_NAME_LENGTH = 12;
export const CUT_NAME_LENGTH = 10;

/** The last minute and the last second of a day, counted from 0. */
export const LAST_MINUTE_OF_DAY = 1439;
export const LAST_SECOND_OF_DAY = 86399;

/** Shortest watering, in seconds. */
export const MINDURSEC = 3;

/** Shortest eco pause in seconds: in power-save mode, in performance mode, of the twin tap timer. */
export const MINECOOFFSEC = 15;
export const MINECOOFFSEC_P = 5;
export const MINECOOFFSEC_R8 = 60;

/** Seconds that end devices sleep in performance and in power-save mode. */
export const tsdP = 5;
export const tsdS = 15;

/** Most interval plans of one device. */
export const MOST_INTERVAL_PLANS = 8;

/** Most pieces of eco watering that a device makes by itself. */
export const ecoMax = 1000;

/** Most active slots of a gateway from `gVerGM` on; below it `totalSlotCnt` of the system parameters. */
export const slotMax = 1500;

/** Largest (`PB`) and smallest (`PC`) flow threshold, in US gallons and in litres per minute. */
export const PBThrd_G = 132;
export const PBThrd_L = 500;
export const PCThrd_G = 0.02;
export const PCThrd_L = 0.1;

/** Seconds that a watering report may be overdue. */
export const MISSING_WATERING_MARGIN = 10;

/** Gateway firmware from which a feature is there. */
export const gVerChannelSetup = 40236;
/** No-water detection: only above this number. */
export const gVerNWThrd = 40419;
/** Pausing plans for some hours, watering by volume. */
export const gVerPAUSE = 60640;
/** Watering controlled by temperature. */
export const gVerTempCtrl = 60702;
export const gVerMasterValve = 60800;
/** Low-temperature skip: at the start; by the day's highest; per interval plan. */
export const gVerLowTempSkip = 60810;
export const gVerLowTempSkip2 = 60850;
export const gVerLowTempSkip3 = 60860;
/** Small flow meter, LED switches. */
export const gVerSmallFlowMeter = 60830;
/** Valve boxes with four and with two zones. */
export const gVerF6 = 60850;
export const gVerH5 = 60915;
/** No plans while a device is offline. */
export const gVerDisOW = 60880;
/** Devices with the N32 microcontroller, eco pulses made in the device, `slotMax`. */
export const gVerGM = 60900;
export const gVerExt = 60914;
/** Advanced flow monitoring. */
export const gVerAdv = 60930;
/** Heat may overrule the rain skip. */
export const gVerTempRainSkip = 60942;
/** Two-inch flow meter on a valve controller. */
export const gVerKV2Inch = 60943;

/** Radio module firmware from which all four LEDs can be switched off. */
export const gCdVerLed = 50101;

/** The most rain that a threshold can stand for, in either unit. */
export const mostRain = { mm: 150, inch: 6 } as const;
