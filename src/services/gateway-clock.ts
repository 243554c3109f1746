import { Lan } from './authentication';
import { now } from './heartbeat';
import { serverUTCOffset, treeStamps, user, zoneOffset } from './nexora';
import { preferences } from './preferences';
import { partsOf, wallTimeAt, type WallTime } from './wall-time';
import type { GatewayRecord } from '@/protocol/records';

/** What a reply takes from the server to the app. */
const TRANSMIT_DELAY = 2000;

/** The gateway's wall clock now; none until its zone and the server's are known. */
export function gatewayTime(gateway: GatewayRecord | undefined, moment = now.value): WallTime | undefined {
  const offset = gateway && zoneOffset(gateway);
  if (offset === undefined || serverUTCOffset.value === undefined) return undefined;
  return wallTimeAt(moment + serverAhead(gateway!, serverUTCOffset.value) + TRANSMIT_DELAY, offset);
}

/** The text of the gateway's clock, such as "19/12/2026, Sat, 09:05". */
export function clockText(gateway: GatewayRecord | undefined): string {
  const time = gatewayTime(gateway);
  if (time === undefined) return `${Lan.acquiring}...`;
  return [dateText(time), weekdayText(time), timeOfDay(partsOf(time))].join(', ');
}

const dateLocales: Record<string, string> = { D: 'en-GB', Y: 'zh-Hans-CN' };
const dateFormats = new Map<string, Intl.DateTimeFormat>();

/** The date in the order that the user chose. */
export function dateText(time: WallTime): string {
  const locale = dateLocales[preferences.DatePattern] ?? 'en-US';
  let format = dateFormats.get(locale);
  if (!format) dateFormats.set(locale, (format = new Intl.DateTimeFormat(locale, { timeZone: 'UTC' })));
  return format.format(time);
}

export const weekdayText = (time: WallTime): string =>
  [Lan.Sun, Lan.Mon, Lan.Tue, Lan.Wed, Lan.Thu, Lan.Fri, Lan.Sat][partsOf(time).weekday];

/** A time of day on the user's 12-hour or 24-hour clock. */
export function timeOfDay({ H, M }: { H: number; M: number }): string {
  const minutes = String(M).padStart(2, '0');
  if (!user.value.tfm) return `${String(H).padStart(2, '0')}:${minutes}`;
  return `${H % 12 || 12}:${minutes} ${H < 12 ? 'AM' : 'PM'}`;
}

/** How far the server's clock ran ahead of the phone's when it told this gateway's time. */
function serverAhead(gateway: GatewayRecord, serverZone: number): number {
  const told = treeStamps.gateway.get(gateway.macaddr);
  if (!told) return 0;
  return told.stamp - serverZone * 60_000 - told.offset * 1000 - told.receivedAt;
}
