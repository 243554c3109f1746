import type { ForecastDay } from '../../src/protocol/history.ts';
import type { Coordinates } from '../../src/protocol/records.ts';

const DAY = 86_400_000;
const HOUR = 3_600_000;

/** One day somewhere: °C, and mm of rain. */
type Weather = Omit<ForecastDay, 'forecastStart'>;

/** The weather of Greenwich stands in for gateways without a place. */
const GREENWICH: Coordinates = [0, 51.48];

/**
 * The weather of a place on a day of its calendar, counted from 1970. It goes by latitude and season, and is the same
 * whenever it is asked for.
 */
export function weatherOn(day: number, place: Coordinates = GREENWICH): Weather {
  const [, latitude] = place;
  const chance = (topic: number) => fraction(day, topic, ...place.map(Math.round));
  const season = Math.cos(((day % 365.25) - 200) * ((2 * Math.PI) / 365.25)) * Math.sign(latitude || 1);
  const mean = 27 - 0.31 * Math.abs(latitude) + 0.15 * Math.abs(latitude) * season + 8 * (chance(1) - 0.5);
  const isWet = chance(2) < 0.35;
  const halfRange = isWet ? 3 : 4 + 3 * chance(3);
  const [temperatureMin, temperatureMax] = [mean - halfRange, mean + halfRange].map((degrees) => round(degrees, 1));
  const amount = isWet ? round(0.4 + 16 * chance(4) ** 2, 1) : 0;
  return {
    conditionCode: conditionOf(amount, temperatureMax, chance(3)),
    temperatureMin,
    temperatureMax,
    precipitationChance: round(isWet ? 0.5 + chance(5) / 2 : Math.max(0, chance(5) - 0.7), 2),
    precipitationType: isWet ? (temperatureMax < 2 ? 'snow' : 'rain') : 'clear',
    precipitationAmount: amount,
  };
}

/** The temperature at a moment of the place's wall clock: lowest before dawn, highest in the afternoon. */
export function temperatureAt(wall: number, place?: Coordinates): number {
  const { temperatureMin, temperatureMax } = weatherOn(Math.floor(wall / DAY), place);
  const warmth = (1 + Math.cos((((wall % DAY) / HOUR - 15) * Math.PI) / 12)) / 2;
  return round(temperatureMin + (temperatureMax - temperatureMin) * warmth, 1);
}

/** The rain between two moments of the place's wall clock; it falls evenly through its day. */
export function rainBetween(from: number, to: number, place?: Coordinates): number {
  let rain = 0;
  for (let day = Math.floor(from / DAY); day * DAY < to; day++) {
    const share = (Math.min(to, (day + 1) * DAY) - Math.max(from, day * DAY)) / DAY;
    rain += weatherOn(day, place).precipitationAmount * share;
  }
  return round(rain, 1);
}

function conditionOf(rain: number, highest: number, sky: number): string {
  if (!rain) return ['Clear', 'MostlyClear', 'PartlyCloudy', 'MostlyCloudy', 'Breezy'][Math.floor(sky * 5)];
  if (highest < 2) return rain > 8 ? 'HeavySnow' : 'Snow';
  if (rain > 10) return highest > 22 ? 'Thunderstorms' : 'HeavyRain';
  return rain > 3 ? 'Rain' : 'Drizzle';
}

/** A number from 0 to 1 that looks random, but is always the same for the same seeds. */
function fraction(...seeds: number[]): number {
  const mixed = seeds.reduce((sum, seed, index) => sum + seed * (12.9898 + 65.331 * index), 0);
  const wild = Math.sin(mixed) * 43_758.5453;
  return wild - Math.floor(wild);
}

const round = (value: number, places: number): number => Number(value.toFixed(places));
