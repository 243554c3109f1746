import { openPopUp } from '@/app/screen/pop-ups';

export interface PickedTime {
  hour: number;
  min: number;
}

export interface TimePickerProps {
  start: PickedTime;
  close: (time?: PickedTime) => void;
}

/** Lets the user pick a time on the 12-hour or 24-hour clock, as he has chosen; `undefined` if he cancels. */
export const pickTime = (start: PickedTime): Promise<PickedTime | undefined> =>
  openPopUp('time-picker', { start }).closed;
