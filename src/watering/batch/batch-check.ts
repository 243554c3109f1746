import type { DeviceAt } from '@/app/garden/find-device';
import { isBetween } from '@/app/input/ask-for-number';
import { refuseEntry } from '@/app/input/refused-entry';
import { errorPopUp } from '@/app/screen/pop-ups';
import { mostSlots, shortestPause } from '@/plans/checks/limits';
import { markFault } from '@/plans/checks/mark-fault';
import { faultTexts } from '@/plans/checks/refuse-fault';
import { openingFault } from '@/plans/checks/valve-opening';
import { ecoPulses } from '@/plans/editor/eco-settings';
import { durationFault, toSeconds, type TypedTime } from '@/plans/rules/durations';
import type { Fault } from '@/plans/rules/fault';
import { totalFault } from '@/plans/rules/gateway-slots';
import { lastPulseFault, pulseCount, pulseLengthFault, pulseTimesFault } from '@/plans/rules/pulses';
import { LAST_MINUTE_OF_DAY, MINECOOFFSEC } from '@/protocol/limits';
import { systemParameters } from '@/services/account';
import { Lan } from '@/services/texts';
import { RowStart, type BatchRow } from './batch-rows';

/** Whether a device can't water like this; the user is told why. `pulses` counts those of earlier rows. */
export function refusesRow(at: DeviceAt, row: BatchRow, pulses: number): boolean {
  const fault =
    timeFault(row) ?? ecoFault(at, row, pulses) ?? openingFault(at, toSeconds(row.time), ecoPulses(row.eco));
  if (!fault && hasValidDelay(row)) return false;
  const [title, text] = fault ? faultTexts(fault) : [Lan.errorTitle, Lan.invalidDelay];
  errorPopUp(title, `${at.device.name}: ${text}`);
  if (fault) markFault(fault, row);
  else refuseEntry(row, 'delay');
  return true;
}

/** How many slots the pulses of a row take up. Without eco watering the row doesn't count. */
export function slotsTaken(row: BatchRow): number {
  const pulses = ecoPulses(row.eco);
  return pulses ? pulseCount(toSeconds(row.time), pulses) : 0;
}

const timeFault = ({ time }: BatchRow): Fault | undefined =>
  durationFault(isInDay(time) ? time : { ...time, minutes: null });

function ecoFault({ gateway, device }: DeviceAt, row: BatchRow, earlier: number): Fault | undefined {
  const pulses = ecoPulses(row.eco);
  if (!pulses) return undefined;
  // A batch keeps to the longer pauses of power-save mode.
  const fault = pulseTimesFault(row.eco, Math.max(MINECOOFFSEC, shortestPause(gateway, device)));
  if (fault) return fault;
  const [length, count, most] = [toSeconds(row.time), slotsTaken(row), mostSlots(device, 'M')];
  return (
    pulseLengthFault({ length }, pulses) ??
    (count > most ? ['tooManyPulses', most] : undefined) ??
    totalFault(earlier + count, systemParameters.value.totalSlotCnt) ??
    lastPulseFault({ length }, pulses)
  );
}

const isInDay = ({ minutes, seconds }: TypedTime): boolean =>
  isBetween(minutes, seconds === undefined ? 1 : 0, LAST_MINUTE_OF_DAY);

const hasValidDelay = ({ start, delay }: BatchRow): boolean =>
  (start !== RowStart.afterDelay && start !== RowStart.afterPrevious) ||
  isBetween(delay, start === RowStart.afterDelay ? 1 : 0, LAST_MINUTE_OF_DAY);
