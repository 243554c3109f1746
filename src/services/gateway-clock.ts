import type { GatewayRecord } from '@/protocol/records';
import { isReachedDirectly, reachedGateway, serverUTCOffset, treeStamps, user, zoneOffset } from './account';
import { now } from './heartbeat';
import { preferences } from './preferences';
import { Lan } from './texts';
import { fromPhoneStamp, partsOf, plus, twoDigits, wallTimeAt, type WallTime } from './wall-time';

/** How long a reply takes from the server to the app, in ms. */
const TRANSMIT_DELAY = 2000;

/** The gateway's wall clock now; `undefined` until its zone and the server's are known. */
export const gatewayTime = (gateway: GatewayRecord | undefined, moment = now.value): WallTime | undefined =>
  isReachedDirectly(gateway) ? reachedTime(moment) : timeInZoneOf(gateway, moment);

/** The wall clock in the time zone of a gateway's record, whatever the gateway's own clock shows. */
export function timeInZoneOf(gateway: GatewayRecord | undefined, moment = now.value): WallTime | undefined {
  const offset = gateway && zoneOffset(gateway);
  if (offset === undefined || serverUTCOffset.value === undefined) return undefined;
  return wallTimeAt(moment + serverAhead(gateway!, serverUTCOffset.value) + TRANSMIT_DELAY, offset);
}

/** The text of the gateway's clock, such as "19/12/2026, Sat, 09:05". */
export function clockText(gateway: GatewayRecord | undefined, moment = now.value): string {
  const time = gatewayTime(gateway, moment);
  return time === undefined ? `${Lan.acquiring}...` : dateAndTime(time);
}

export const dateAndTime = (time: WallTime): string =>
  [dateText(time), weekdayText(time), timeOfDay(partsOf(time))].join(', ');

/** The date in the order that the user chose. */
function dateText(time: WallTime): string {
  const { Y, X, Z } = partsOf(time);
  if (preferences.DatePattern === 'D') return [twoDigits(Z), twoDigits(X), Y].join('/');
  return (preferences.DatePattern === 'Y' ? [Y, X, Z] : [X, Z, Y]).join('/');
}

export const weekdayText = (time: WallTime): string =>
  [Lan.Sun, Lan.Mon, Lan.Tue, Lan.Wed, Lan.Thu, Lan.Fri, Lan.Sat][partsOf(time).weekday];

/** A time of day on the user's 12-hour or 24-hour clock; seconds only if there are any. */
export function timeOfDay({ H, M, ss }: { H: number; M: number; ss?: number }): string {
  const minutes = [M, ...(ss ? [ss] : [])].map(twoDigits).join(':');
  if (!user.value.tfm) return `${twoDigits(H)}:${minutes}`;
  return `${H % 12 || 12}:${minutes} ${H < 12 ? 'AM' : 'PM'}`;
}

/** A gateway that is reached directly tells its own time. If it doesn't know the time, the phone's is taken. */
function reachedTime(moment: number): WallTime {
  const clock = reachedGateway.value?.clock;
  return clock ? plus(clock.time, moment - clock.at) : fromPhoneStamp(moment);
}

/** How far the server's clock ran ahead of the phone's when it told this gateway's time. */
function serverAhead(gateway: GatewayRecord, serverZone: number): number {
  const told = treeStamps.gateway.get(gateway.macaddr);
  if (!told) return 0;
  return told.stamp - serverZone * 60_000 - told.offset * 1000 - told.receivedAt;
}
