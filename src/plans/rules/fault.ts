/** What keeps a watering or a plan from being taken, with the limit or the length that the user needs to know. */
export type Fault = readonly [FaultName, number?];

export type FaultName =
  // A duration
  | 'durationMissing'
  | 'secondsMissing'
  | 'durationOverDay'
  | 'durationTooShort'
  // A volume and its fail-safe time
  | 'volumeMissing'
  | 'volumeTooSmall'
  | 'volumeTooLarge'
  | 'failSafeMissing'
  | 'failSafeTooShort'
  | 'failSafeTooLong'
  // Pulses
  | 'ecoTimeMissing'
  | 'ecoSecondsMissing'
  | 'pulseTooShort'
  | 'pauseTooShort'
  | 'pulsesTooFrequent'
  | 'pulseOverDuration'
  | 'pulsesOverDay'
  | 'lastPulseTooShort'
  | 'tooManyPulses'
  // All plans of a gateway
  | 'gatewayFull';
