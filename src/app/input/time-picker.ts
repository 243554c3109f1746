import { openPopUp } from '@/app/screen/pop-ups';

export interface PickedTime {
  hour: number;
  min: number;
}

export interface TimePickerProps {
  start: PickedTime;
  close: (time?: PickedTime) => void;
}

/** Lets the user pick a time of day on the clock of their choice; none when they cancel. */
export const pickTime = (start: PickedTime): Promise<PickedTime | undefined> =>
  openPopUp('time-picker', { start }).closed;
