import { fahrenheit } from '@/app/values/degrees';
import { rainUnitOf, rainUnitText } from '@/app/values/rain';
import { roundToHundredths } from '@/app/values/rounding';
import { shortName } from '@/plans/modes/list-names';
import type { ForecastDay } from '@/protocol/history';
import { months } from '@/protocol/plans';
import type { GatewayRecord } from '@/protocol/records';
import { INCHES_PER_MM } from '@/protocol/units';
import { zoneOffset } from '@/services/account';
import { weekdayText } from '@/services/gateway-clock';
import { preferences } from '@/services/preferences';
import { language } from '@/services/texts';
import { DAY, partsOf, plus, wallTimeAt, type WallTime } from '@/services/wall-time';

/** One day of the forecast in the user's words and units. */
export interface WeatherDay {
  /** "26 Dec, Sat". */
  date: string;
  conditionCode: string;
  /** "8℃ - 14℃". */
  temperatures: string;
  /** What may fall, and how likely and how much: "60%, 3.2 mm". */
  rain?: { type: string; text: string };
}

export function weatherDay(day: ForecastDay, gateway: GatewayRecord): WeatherDay {
  const { conditionCode, temperatureMin, temperatureMax, precipitationType: type } = day;
  const temperatures = [temperatureMin, temperatureMax].map(temperatureText).join(' - ');
  const text = chanceOfRain(day, gateway);
  return { date: dateOf(dayAt(day, gateway)), conditionCode, temperatures, rain: text ? { type, text } : undefined };
}

/**
 * The day of a forecast in the gateway's time: `forecastStart` is the moment at which it begins. If the clocks change
 * before that day, its start seems to be an hour off, so the result is its noon. Without the gateway's time zone it is
 * the day in UTC.
 */
function dayAt({ forecastStart }: ForecastDay, gateway: GatewayRecord): WallTime {
  const offset = zoneOffset(gateway);
  const start = wallTimeAt(Date.parse(forecastStart), offset ?? 0);
  return offset === undefined ? start : plus(start, DAY / 2);
}

function dateOf(time: WallTime): string {
  const { X, Z } = partsOf(time);
  const month = shortName(months[X - 1]);
  const date = preferences.DatePattern === 'D' ? `${Z} ${month}` : `${month} ${Z}`;
  const isEastAsian = language.value === 'ja' || language.value === 'zh-Hans';
  return `${isEastAsian ? `${X}月${Z}日` : date}, ${weekdayText(time)}`;
}

function temperatureText(celsius: number): string {
  if (!Number.isFinite(celsius)) return '--';
  return preferences.tUnit === 'F' ? `${roundAwayFromZero(fahrenheit(celsius))}℉` : `${roundAwayFromZero(celsius)}℃`;
}

function chanceOfRain({ precipitationChance, precipitationAmount }: ForecastDay, gateway: GatewayRecord): string {
  const chance = Math.round(precipitationChance * 100);
  if (!(chance > 0)) return '';
  const inInches = rainUnitOf(gateway) === 'inch';
  const amount = roundToHundredths((precipitationAmount || 0) * (inInches ? INCHES_PER_MM : 1));
  return amount > 0 ? `${chance}%, ${amount} ${rainUnitText(gateway)}` : `${chance}%`;
}

/** `+ 0` turns -0 into 0. */
const roundAwayFromZero = (value: number): number => Math.sign(value) * Math.round(Math.abs(value)) + 0;
