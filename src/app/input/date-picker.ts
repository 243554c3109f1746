import { openPopUp } from '@/app/screen/pop-ups';
import type { DateTimeParts } from '@/services/wall-time';

export type PickedDate = Pick<DateTimeParts, 'Y' | 'X' | 'Z'>;

export interface DatePickerProps {
  start: PickedDate;
  earliest: PickedDate;
  close: (date?: PickedDate) => void;
}

/** Lets the user pick a day, not before the earliest; `undefined` if he closes the calendar. */
export const pickDate = (start: PickedDate, earliest: PickedDate): Promise<PickedDate | undefined> =>
  openPopUp('date-picker', { start, earliest }).closed;
