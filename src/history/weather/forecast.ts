import { computed, reactive, watch } from 'vue';
import { shown, shownGateway } from '@/app/garden/shown';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { userList } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import type { ForecastDay } from '@/protocol/history';
import type { GatewayRecord, WeatherView } from '@/protocol/records';
import { account, gatewayOf } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';
import { startOfDay } from '@/services/wall-time';

/** What the server foretold for a gateway, and what it was asked for. */
export interface Forecast {
  days: ForecastDay[];
  view: WeatherView;
  place: string;
  /** The date at the gateway when the forecast came. */
  today?: number;
}

const MOST_DAYS = 7;

/** A forecast of the kind "P" begins with so many past days. */
export const PAST_DAYS = 3;

/** By the gateway's ID. A forecast serves all day, unless the place or the kind changes. */
const forecasts = reactive(new Map<string, Forecast>());

const state = mainState(() => ({ isOpen: false }));

const confirmedView = (): WeatherView => (account.value?.wea === 'P' ? 'P' : 'F');

/** "F" looks 7 days ahead, "P" shows the past 3 days and 4 to come. A change shows as soon as it is sent. */
export const weatherView = computed<WeatherView>(() => awaitedPayloads('changeWea')[0]?.wea ?? confirmedView());

/** The forecast on screen: that of the shown gateway, while the user wants to see it. */
export const shownForecast = computed(() => (state.isOpen ? forecastOf(shownGateway.value) : undefined));

export const hideWeather = (): void => void (state.isOpen = false);

watch(() => shown.gateway, hideWeather, { flush: 'sync' });

/** Shows the weather at the shown gateway, or hides it. */
export function toggleWeather(): void {
  const gateway = shownGateway.value;
  if (!gateway || refused(phoneOffline)) return;
  if (shownForecast.value) return hideWeather();
  const kept = forecastOf(gateway);
  if (kept && kept.today === today(gateway)) state.isOpen = true;
  else fetchForecast(gateway);
}

export function onGetWeatherDataRes(
  { result, data }: ServerEvents['getWeatherData-res'],
  sent?: Sent<'getWeatherDataWK'>,
): void {
  if (!sent) return;
  // A failure may carry a text in place of the list.
  const days = Array.isArray(data) ? data.filter(isDated).slice(0, MOST_DAYS) : [];
  if (result !== 'success' || !days.length) return void errorPopUp(Lan.note, Lan.failedWeather);
  const { lng, lat, wea: view } = sent.payload;
  forecasts.set(sent.about, { days, view, place: String([lng, lat]), today: today(gatewayOf(sent.about)) });
  if (sent.about === shown.gateway) state.isOpen = true;
}

/** Chooses the kind of forecast for the whole account. */
export function changeWeatherView(wea: WeatherView): void {
  if (refused(phoneOffline) || wea === confirmedView() || refused(ownerNotFollowed)) return;
  sendSocketCmd('changeWea', { userId: session.get('ownerId'), wea, userList: userList() });
}

export function onChangeWeaRes(reply: ServerEvents['changeWea-res'], sent?: Sent<'changeWea'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.timeout));
  if (account.value && reply.wea) account.value.wea = reply.wea;
}

/** Shows weather data that the maker's developers ask for; no screen requests them. */
export function onGetWateringWeatherDataRes({ result, data }: ServerEvents['getWateringWeatherData-res']): void {
  if (result === 'success' && data) okPopUp(Lan.weatherDisplay, data);
}

function fetchForecast(gateway: GatewayRecord): void {
  const { macaddr, geoLoc, coord } = gateway;
  if (refused(refuseIf(!geoLoc || !coord, Lan.note, Lan.noGeo))) return;
  const [lng, lat] = coord!;
  const lang = language.value === 'zh-Hans' ? 'zh' : language.value;
  sendSocketCmd('getWeatherDataWK', { lat, lng, lang, wea: confirmedView() }, { about: macaddr, periods: 2 });
}

const isDated = (day: ForecastDay | null): boolean => !Number.isNaN(Date.parse(day?.forecastStart ?? ''));

function forecastOf(gateway: GatewayRecord | undefined): Forecast | undefined {
  const forecast = forecasts.get(gateway?.macaddr ?? '');
  return forecast?.view === confirmedView() && forecast.place === String(gateway!.coord) ? forecast : undefined;
}

function today(gateway: GatewayRecord | undefined): number | undefined {
  const time = gatewayTime(gateway);
  return time === undefined ? undefined : startOfDay(time);
}
