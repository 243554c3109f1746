import { shownGateway } from '@/app/garden/shown';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp, openPopUp, popUps } from '@/app/screen/pop-ups';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { dateAndTime, timeInZoneOf } from '@/services/gateway-clock';
import { Lan } from '@/services/texts';
import { twoDigits } from '@/services/wall-time';

/** What a gateway's clock can be set to: seconds east of UTC. */
export const timeZones = [
  -43200, -39600, -36000, -34200, -32400, -28800, -25200, -21600, -18000, -16200, -14400, -12600, -10800, -7200, -3600,
  0, 3600, 7200, 10800, 12600, 14400, 16200, 18000, 19800, 20700, 21600, 23400, 25200, 28800, 31500, 32400, 34200,
  36000, 37800, 39600, 41400, 43200, 45900, 46800, 50400,
].map((value) => ({ value, text: zoneName(value) })); // prettier-ignore

/** The time zone chosen last; it stays chosen until a gateway has taken it. */
export const chosenTimeZone = mainState(() => ({ offset: undefined as number | undefined }));

/** What the time-zone pop-up needs to know. */
export interface TimeZoneQuestion {
  /** The gateway's ID; it need not belong to the account yet. */
  gateway: string;
  /** The user has opened the pop-up himself, to change the time zone. */
  edits?: boolean;
  send: (rawOffset: number) => void;
}

export interface TimeZoneProps {
  question: TimeZoneQuestion;
  close: () => void;
}

/** Asks for a gateway's time zone; a later question takes the place of an earlier one. */
export function askForTimeZone(question: TimeZoneQuestion): void {
  timeZonePopUps().forEach((popUp) => popUp.close());
  openPopUp('time-zone', { question }, gatewayOf(question.gateway)?.macaddr);
}

/** Sends the time zone that the user has chosen. */
export function sendTimeZone({ send }: TimeZoneQuestion): void {
  if (refused(phoneOffline)) return;
  if (chosenTimeZone.offset === undefined) errorPopUp(Lan.note, Lan.selectUtc);
  else send(chosenTimeZone.offset);
}

/** Closes the question about a gateway's time zone, as the gateway has one now. */
export function closeTimeZoneQuestion(gatewayId: string): void {
  chosenTimeZone.offset = undefined;
  timeZonePopUps()
    .filter(({ props }) => (props.question as TimeZoneQuestion).gateway === gatewayId)
    .forEach((popUp) => popUp.close());
}

/** The clock of a gateway in the chosen time zone; empty before a choice. */
export function timeInChosenZone(macaddr: string): string {
  // The app knows for each gateway of the account how far the phone's clock is off. For a gateway that is only being
  // added, what it knows of the one on screen has to do.
  const known = gatewayOf(macaddr) ?? shownGateway.value;
  const time = timeInZoneOf({ ...known, rawOffset: chosenTimeZone.offset, dstOffset: 0 } as GatewayRecord);
  return time === undefined ? '' : dateAndTime(time);
}

const timeZonePopUps = () => popUps.filter(({ page }) => page === 'time-zone');

function zoneName(seconds: number): string {
  const minutes = Math.abs(seconds) / 60;
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60].map(twoDigits);
  return `UTC${seconds > 0 ? '+' : '-'}${hours}:${rest}`;
}
