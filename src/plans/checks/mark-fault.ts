import { acceptEntries, refuseEntry } from '@/app/input/refused-entry';
import { faultyPart, type TypedTime } from '@/plans/rules/durations';
import type { Fault, FaultName } from '@/plans/rules/fault';
import { unfinishedTimeFault, type TypedPulses } from '@/plans/rules/pulses';

/** What the user has typed for a watering, as far as a form asks for it. */
export interface TypedAmounts {
  time?: TypedTime;
  volExp?: number | null;
  fsDur?: number | null;
  eco?: TypedPulses;
}

/** Marks the field that a fault is about. A fault of more than one field, such as an overlap, marks none. */
export function markFault([name]: Fault, typed: TypedAmounts): void {
  const field = fields[name];
  if (field === 'volExp' || field === 'fsDur') refuseEntry(typed, field);
  else if (field === 'time') markTime(typed.time);
  else if (field === 'eco') markTime(typed.eco && unfinishedTimeFault(typed.eco.on) ? typed.eco.on : typed.eco?.off);
  else if (field) markTime(typed.eco?.[field]);
}

/** Removes the marks of earlier faults. */
export const unmark = (typed: TypedAmounts): void => acceptEntries(typed, typed.time, typed.eco?.on, typed.eco?.off);

function markTime(time?: TypedTime): void {
  if (time) refuseEntry(time, faultyPart(time));
}

const fields: Partial<Record<FaultName, keyof TypedAmounts | keyof TypedPulses>> = {
  durationMissing: 'time',
  secondsMissing: 'time',
  durationOverDay: 'time',
  durationTooShort: 'time',
  endsNextDay: 'time',
  volumeMissing: 'volExp',
  volumeTooSmall: 'volExp',
  volumeTooLarge: 'volExp',
  failSafeMissing: 'fsDur',
  failSafeTooShort: 'fsDur',
  failSafeTooLong: 'fsDur',
  failSafeEndsNextDay: 'fsDur',
  ecoTimeMissing: 'eco',
  ecoSecondsMissing: 'eco',
  pulseTooShort: 'on',
  pulseOverDuration: 'on',
  pauseTooShort: 'off',
};
