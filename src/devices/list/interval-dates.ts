import { followedPositions } from '@/app/garden/interval-plans';
import { isAwaited } from '@/app/link/commands';
import { errorPopUp } from '@/app/screen/pop-ups';
import { dayAndMonth } from '@/app/values/dates';
import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord, IntervalPlanRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { DAY, partsOf, plus, startOfDay, wallTime, type WallTime } from '@/services/wall-time';

/** Stands for the days until a watering if its date can't be told. */
const NO_DATE = Infinity;

/** Whether the dates of a device are just being corrected. The code that corrects them replaces this function. */
export const unsettledDates = { has: (_deviceId: string): boolean => false };

/** Days until a device in interval mode waters next, 0 is today; undefined in any other mode. */
export function daysToNextWatering(device: EndDeviceRecord, time: WallTime): number | undefined {
  if (device.currentMode !== 'I') return undefined;
  let next = NO_DATE;
  for (const position of followedPositions(device)) {
    const plan = device.intervalMode[position];
    const start = startDate(plan);
    if (start === undefined) break;
    next = Math.min(next, daysUntil(plan, start, time));
  }
  return next;
}

/** "Next watering will occur tomorrow (06/03)". */
export function nextWateringText(device: EndDeviceRecord, time: WallTime): string {
  const days = daysToNextWatering(device, time);
  if (days === undefined) return '';
  if (days === NO_DATE) return fillIn(words.nextWateringInDays, { days: '--' });
  const date = dayAndMonth(partsOf(plus(time, days * DAY)));
  const texts = [words.nextWateringToday, words.nextWateringTomorrow];
  return `${texts[days] ?? fillIn(words.nextWateringInDays, { days })} (${date})`;
}

/** Tells the user of each device of a gateway whose next watering has no date. */
export function warnOfWrongDates(gatewayId: string): void {
  const gateway = gatewayOf(gatewayId);
  const time = gatewayTime(gateway);
  if (time === undefined) return;
  for (const device of gateway?.pendravel ?? []) {
    // The plan in force may come only with the device list that is on its way.
    const isUnknown = !followedPositions(device).length && isAwaited('getAllDevices');
    const isFaulty = daysToNextWatering(device, time) === NO_DATE && !unsettledDates.has(device.macaddr);
    if (isFaulty && !isUnknown) errorPopUp(Lan.note, `${device.name}: ${Lan.intervalPlanErr3}`);
  }
}

function daysUntil({ interval, slot }: IntervalPlanRecord, start: WallTime, time: WallTime): number {
  const passed = (startOfDay(time) - start) / DAY;
  if (passed < 0) return -passed;
  if (passed % interval) return interval - (passed % interval);
  const { H, M } = partsOf(time);
  const isStillToCome = slot.some((one) => one.H > H || (one.H === H && one.M > M));
  return isStillToCome ? 0 : interval;
}

/** Undefined for a date that no calendar has, such as 31 February. */
function startDate({ Y = NaN, X = NaN, Z = NaN }: IntervalPlanRecord): WallTime | undefined {
  const date = wallTime({ Y, X, Z });
  if (Number.isNaN(date)) return undefined;
  const parts = partsOf(date);
  return parts.Y === Y && parts.X === X && parts.Z === Z ? date : undefined;
}
