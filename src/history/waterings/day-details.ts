import { openPopUp } from '@/app/screen/pop-ups';
import { durationText } from '@/app/values/amounts';
import { fahrenheit } from '@/app/values/degrees';
import type { RainUnit } from '@/protocol/records';
import { MM_PER_INCH } from '@/protocol/units';
import type { TemperatureUnit } from '@/protocol/users';
import { Lan } from '@/services/texts';
import type { WallTime } from '@/services/wall-time';
import type { HistoryDay, HistoryEntry, HistoryKind } from './days';
import { fetchFlowRates, forgetFlowRates } from './flow-rates';
import { shownHistory } from './shown-history';

export interface DayDetailsProps {
  date: WallTime;
  kind: HistoryKind;
  detail: HistoryEntry[];
  close: () => void;
}

/**
 * Shows the waterings that a bar stands for, and for a single device with a flow meter also the flow during the day.
 */
export function openDayDetails({ date, entries }: HistoryDay, kind: HistoryKind): void {
  const detail = entries.filter((entry) => entry.kind === kind);
  forgetFlowRates();
  openPopUp('day-details', { date, kind, detail });
  const { scope, hasVolumes } = shownHistory.value!;
  if (kind === 'watering' && hasVolumes && scope.deviceId) fetchFlowRates(scope.deviceId, detail[0]);
}

/** "12 min 30 s", or "< 1 min" for the shortest waterings, whose length is 0. */
export const lengthText = ({ D, S }: HistoryEntry): string => durationText(D, S) || `< 1${Lan.min}`;

/** Rain in the gateway's unit; empty if there was none. */
export function rainText({ x }: HistoryEntry, unit: RainUnit): string {
  if (!x || x < 0) return '';
  return unit === 'inch' ? (x / MM_PER_INCH).toFixed(2) : String(x);
}

/** °C in the user's unit. */
export function coldText({ x }: HistoryEntry, unit: TemperatureUnit): string {
  if (x == null) return '';
  return unit === 'F' ? fahrenheit(x).toFixed(1) : String(x);
}
