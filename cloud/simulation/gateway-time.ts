import type { Coordinates, GatewayRecord } from '../../src/protocol/records.ts';
import type { World } from '../world.ts';

export type Offsets = Pick<GatewayRecord, 'rawOffset' | 'dstOffset'>;

const localOffset = ({ rawOffset, dstOffset }: Offsets): number => ((rawOffset ?? 0) + (dstOffset ?? 0)) * 1000;

/** The gateway's wall clock; its UTC fields are the ones to read. */
export const wallTime = (gateway: Offsets, time: number): Date => new Date(time + localOffset(gateway));

/** The moment of a date and time that a phone gave in the gateway's time. */
export const timeOf = (gateway: Offsets, { Y, X, Z, H, M }: Record<'Y' | 'X' | 'Z' | 'H' | 'M', number>): number =>
  Date.UTC(Y, X - 1, Z, H, M) - localOffset(gateway);

/** Date and time in the gateway's time, as records carry it. */
export function partsOf(gateway: Offsets, time: number): Record<'Y' | 'X' | 'Z' | 'H' | 'M', number> {
  const wall = wallTime(gateway, time);
  const date = { Y: wall.getUTCFullYear(), X: wall.getUTCMonth() + 1, Z: wall.getUTCDate() };
  return { ...date, H: wall.getUTCHours(), M: wall.getUTCMinutes() };
}

/** The gateway's wall clock read in the server's time zone, as `GTimeStamps` and `ecoW` carry it. */
export const gatewayStamp = (world: World, gateway: Offsets, time = world.clock.now()): number =>
  time + world.sOffset * 60_000 + localOffset(gateway);

/**
 * The time zone that the server can work out from a place, to the hour. Without coordinates, or at a pole, the user has
 * to choose it.
 */
export function offsetsAt(coord: Coordinates | undefined): { rawOffset: number; dstOffset: number } | undefined {
  if (!coord || Math.abs(coord[1]) > 85) return undefined;
  return { rawOffset: Math.round(coord[0] / 15) * 3600, dstOffset: 0 };
}

/** A time zone that was told, or worked out from a place, is the same all year. */
export function setOffsets({ timeZones }: World, gateway: GatewayRecord, offsets: Offsets): void {
  timeZones.delete(gateway);
  Object.assign(gateway, offsets);
}

/** Summer time begins and ends. Phones are not told: they find it in their next device list. */
export function keepSummerTime({ clock, timeZones }: World): void {
  for (const [gateway, timeZone] of timeZones) Object.assign(gateway, offsetsOf(timeZone, clock.now()));
}

/** Offsets in seconds of a time zone such as "Europe/London". */
export function offsetsOf(timeZone: string, time: number): { rawOffset: number; dstOffset: number } {
  const year = new Date(time).getUTCFullYear();
  const rawOffset = Math.min(offsetAt(timeZone, Date.UTC(year, 0)), offsetAt(timeZone, Date.UTC(year, 6)));
  return { rawOffset, dstOffset: offsetAt(timeZone, time) - rawOffset };
}

function offsetAt(timeZone: string, time: number): number {
  const format = new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'longOffset' });
  const name = format.formatToParts(time).find(({ type }) => type === 'timeZoneName')!.value;
  const [, sign, hours, minutes] = /([+-])(\d+):(\d+)/.exec(name) ?? ['', '+', '0', '0'];
  return (sign === '-' ? -60 : 60) * (Number(hours) * 60 + Number(minutes));
}
