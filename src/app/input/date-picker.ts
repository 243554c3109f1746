import { openPopUp } from '@/app/screen/pop-ups';
import type { DateTimeParts } from '@/services/wall-time';

export type PickedDate = Pick<DateTimeParts, 'Y' | 'X' | 'Z'>;

/** Lets the user pick a day, not before the earliest; none when they close the calendar. */
export const pickDate = async (start: PickedDate, earliest: PickedDate): Promise<PickedDate | undefined> =>
  (await openPopUp('date-picker', { start, earliest }).closed) as PickedDate | undefined;
