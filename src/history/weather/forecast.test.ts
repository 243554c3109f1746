import { beforeEach, expect, it, test } from 'vitest';
import { gateway, keepTree } from '@fixtures/garden';
import { told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { setTime } from '@fixtures/time';
import { shown } from '@/app/garden/shown';
import { dispatch } from '@/app/link/link';
import type { Switchboard } from '@/app/link/switchboard';
import type { ForecastDay } from '@/protocol/history';
import type { GatewayRecord } from '@/protocol/records';
import { account } from '@/services/account';
import { preferences } from '@/services/preferences';
import { Lan } from '@/services/texts';
import { changeWeatherView, onChangeWeaRes, shownForecast, toggleWeather, weatherView } from './forecast';
import { weatherDay } from './forecast-day';

const day = (fields: Partial<ForecastDay> = {}): ForecastDay => ({
  forecastStart: '2026-03-28T23:00:00Z',
  conditionCode: 'Rain',
  temperatureMin: -2.5,
  temperatureMax: 21.5,
  precipitationChance: 0.604,
  precipitationType: 'rain',
  precipitationAmount: 5.5,
  ...fields,
});

const place = { geoLoc: 'Rome', coord: [12.5, 41.9] } as const;
const at = (macaddr: string, fields: Partial<GatewayRecord> = {}) =>
  gateway([], { macaddr, ...place, ...fields } as Partial<GatewayRecord>);

beforeEach(() => {
  setTime('2026-03-28T12:00Z');
  Object.assign(preferences, { DatePattern: 'D', tUnit: 'C' });
});

// Rome changes its clocks in the night to 29 March 2026: the day after that begins an hour earlier.
test.each([
  ['2026-03-28T23:00:00Z', { rawOffset: 3600, dstOffset: 0 }, '29 Mar, Sun'],
  ['2026-03-29T22:00:00Z', { rawOffset: 3600, dstOffset: 0 }, '30 Mar, Mon'],
  ['2026-03-01T14:00:00Z', { rawOffset: 36_000, dstOffset: 0 }, '2 Mar, Mon'],
  ['2026-03-01T14:00:00Z', { rawOffset: null }, '1 Mar, Sun'],
  ['2026-03-01T00:00:00Z', { rawOffset: 0 }, '1 Mar, Sun'],
])('the forecast day that starts at %s is, with %o, "%s"', (forecastStart, offsets, date) => {
  expect(weatherDay(day({ forecastStart }), at('A', offsets)).date).toBe(date);
});

test.each<[Partial<ForecastDay>, Partial<GatewayRecord>, string, string | undefined]>([
  [{}, {}, '-3℃ - 22℃', '60%, 5.5 mm'],
  [{}, { rUnit: 'inch' }, '-3℃ - 22℃', '60%, 0.22 inch'],
  [{ precipitationAmount: 0 }, {}, '-3℃ - 22℃', '60%'],
  [{ precipitationChance: 0 }, {}, '-3℃ - 22℃', undefined],
  [{ temperatureMin: undefined, precipitationAmount: undefined }, {}, '--', '60%'],
])('a day with %o, at a gateway with %o, reads "%s" and "%s"', (fields, unit, temperatures, rain) => {
  const shownDay = weatherDay(day(fields), at('A', unit));
  expect(shownDay.temperatures).toContain(temperatures);
  expect(shownDay.rain?.text).toBe(rain);
  preferences.tUnit = 'F';
  expect(weatherDay(day(), at('A')).temperatures).toBe('28℉ - 71℉');
});

const answer = (count: number) => {
  hear('getWeatherData-res', { result: 'success', data: Array.from({ length: count }, () => day()) });
};

it('asks once a day for each gateway, and shows at most a week', () => {
  keepTree(at('A'), at('B'));
  toggleWeather();
  expect(sent).toEqual([{ command: 'getWeatherDataWK', payload: { lat: 41.9, lng: 12.5, lang: 'en', wea: 'F' } }]);
  answer(10);
  expect(shownForecast.value?.days).toHaveLength(7);
  toggleWeather();
  expect(shownForecast.value).toBeUndefined();
  toggleWeather();
  expect(shownForecast.value).toBeDefined();

  shown.gateway = 'B';
  expect(shownForecast.value).toBeUndefined();
  shown.gateway = 'A';
  expect(shownForecast.value).toBeUndefined();
  expect(sent).toHaveLength(1);

  setTime('2026-03-29T12:00Z');
  toggleWeather();
  expect(sent).toHaveLength(2);
});

it('keeps a forecast for the gateway that it was asked for', () => {
  keepTree(at('A'), at('C', { coord: [0, 50] }));
  shown.gateway = 'C';
  toggleWeather();
  shown.gateway = 'A';
  answer(7);
  expect(shownForecast.value).toBeUndefined();
  shown.gateway = 'C';
  toggleWeather();
  expect(shownForecast.value?.place).toBe('0,50');
  expect(sent).toHaveLength(1);
});

it('forgets forecasts of another place or kind', () => {
  const home = at('D');
  keepTree(home);
  toggleWeather();
  answer(7);
  account.value!.nexora[0].coord = [13, 42];
  expect(shownForecast.value).toBeUndefined();
  toggleWeather();
  answer(7);
  onChangeWeaRes({ result: 'Succeed', wea: 'P' });
  expect(shownForecast.value).toBeUndefined();
  toggleWeather();
  expect(sent.at(-1)).toEqual({ command: 'getWeatherDataWK', payload: { lat: 42, lng: 13, lang: 'en', wea: 'P' } });
});

it('tells why there is no forecast', () => {
  keepTree(at('E', { geoLoc: '' }));
  toggleWeather();
  expect(told()).toBe(Lan.noGeo);
  keepTree(at('E'));
  toggleWeather();
  answer(0);
  expect(told()).toBe(Lan.failedWeather);
  expect(sent).toHaveLength(1);
});

it.each([null, 'Unauthorized', { reason: 'quota' }])('tells of a failure that comes with %j', (data) => {
  keepTree(at('F'));
  toggleWeather();
  hear('getWeatherData-res', { result: 'error', data });
  expect(told()).toBe(Lan.failedWeather);
});

it('shows the chosen kind at once, and the confirmed one again after a refusal', () => {
  keepTree(at('F'));
  const reply = (result: string) =>
    dispatch({ 'changeWea-res': onChangeWeaRes } as unknown as Switchboard, 'changeWea-res', { result } as never);
  changeWeatherView('F');
  expect(sent).toEqual([]);
  changeWeatherView('P');
  expect(weatherView.value).toBe('P');
  reply('uUpdateError');
  expect(weatherView.value).toBe('F');
  expect(told()).toBe(Lan.timeout);
  changeWeatherView('P');
  reply('Succeed');
  expect(weatherView.value).toBe('P');
});
