import { computed } from 'vue';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { roundToHundredths } from '@/app/values/rounding';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { gateways, zoneOffset } from '@/services/account';
import { DAY, plus, wallTime, type WallTime } from '@/services/wall-time';
import { secondsOf, type HistoryEntry } from './days';

/** A moment at the gateway, and the flow in mL a minute; null where nothing is known. */
export type FlowPoint = [time: WallTime, flow: number | null];

const HOUR = 3_600_000;

const state = mainState(() => ({
  /** The device and the start of the period on screen: answers about another one are dropped. */
  asked: '',
  points: undefined as FlowPoint[] | undefined,
}));

/** The flow rates of the day on screen; undefined until they have come. */
export const flowPoints = computed(() => state.points);

export const forgetFlowRates = (): void => void change(state, { asked: '', points: undefined });

/** Asks for the flow rates of the day that begins with this watering. */
export function fetchFlowRates(macaddr: string, first: HistoryEntry): void {
  forgetFlowRates();
  if (refused(ownerNotFollowed)) return;
  const gateway = gateways.value.find(({ pendravel }) => pendravel?.some((device) => device.macaddr === macaddr));
  const offset = gateway && zoneOffset(gateway);
  const utcOffset = offset === undefined ? null : roundToHundredths(offset / 3600);
  const [startPoint, endPoint] = flowPeriod(first).map((time) => new Date(time - ahead(utcOffset)).toISOString());
  state.asked = macaddr + startPoint;
  sendSocketCmd('getFlowRateData', { macaddr, utcOffset, startPoint, endPoint }, { about: macaddr, periods: 2 });
}

export function onGetFlowRateDataRes(
  { result, utcOffset, record }: ServerEvents['getFlowRateData-res'],
  sent?: Sent<'getFlowRateData'>,
): void {
  if (!sent || result !== 'Succeed' || state.asked !== sent.payload.macaddr + sent.payload.startPoint) return;
  state.points = (record ?? [])
    .map(({ ct, vel }): FlowPoint => [(Date.parse(ct) + ahead(utcOffset)) as WallTime, vel >= 0 ? vel : null])
    .filter(([time]) => !Number.isNaN(time));
}

/** The highest rate between two moments; gaps don't count. */
export const highestIn = (points: [time: number, rate: number | null][], from: number, to: number): number =>
  points.reduce((highest, [time, rate]) => (time >= from && time <= to ? Math.max(highest, rate ?? 0) : highest), 0);

/** The offset in ms. If the gateway's time zone is unknown, the phone's is used. */
const ahead = (utcOffset: number | null): number => (utcOffset ?? -new Date().getTimezoneOffset() / 60) * HOUR;

/** The day on which a watering ended, and the day before if it began then. */
function flowPeriod(watering: HistoryEntry): [start: WallTime, end: WallTime] {
  const { Y, H, M, ss } = watering;
  const day = wallTime({ Y: Math.floor(Y / 10_000), X: Math.floor(Y / 100) % 100, Z: Y % 100 });
  const beganEarlier = secondsOf(watering) > H * 3600 + M * 60 + ss;
  return [plus(day, beganEarlier ? -DAY : 0), plus(day, DAY)];
}
