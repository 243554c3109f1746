/** Why a watering or a plan is refused, with the limit or length that the user needs to know, and the place. */
export type Fault = readonly [name: FaultName, value?: number, place?: FaultPlace];

/** A list of a plan, or a slot in it. */
export interface FaultPlace {
  list: string;
  /** Counted from 1, as the user does. */
  slot?: number;
}

export type FaultName =
  // A duration
  | 'durationMissing'
  | 'secondsMissing'
  | 'durationOverDay'
  | 'durationTooShort'
  | 'endsNextDay'
  // A volume and its fail-safe time
  | 'volumeMissing'
  | 'volumeTooSmall'
  | 'volumeTooLarge'
  | 'failSafeMissing'
  | 'failSafeTooShort'
  | 'failSafeTooLong'
  | 'failSafeEndsNextDay'
  // Pulses
  | 'ecoTimeMissing'
  | 'ecoSecondsMissing'
  | 'pulseTooShort'
  | 'pauseTooShort'
  | 'pulsesTooFrequent'
  | 'pulseOverDuration'
  | 'pulsesOverDay'
  | 'pulsesEndNextDay'
  | 'lastPulseTooShort'
  | 'tooManyPulses'
  // A whole plan
  | 'planFull'
  | 'tooManySlots'
  | 'slotsOverlap'
  | 'tooShortForMaster'
  | 'tooShortForMasterInCold'
  // What its device can't do
  | 'flowMeterMissing'
  | 'volumesUnknown'
  // All plans of a gateway
  | 'gatewayFull';
