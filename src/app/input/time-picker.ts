import { openPopUp } from '@/app/screen/pop-ups';

export interface PickedTime {
  hour: number;
  min: number;
}

/** Lets the user pick a time of day on the clock of their choice; none when they cancel. */
export const pickTime = async (start: PickedTime): Promise<PickedTime | undefined> =>
  (await openPopUp('time-picker', { start }).closed) as PickedTime | undefined;
