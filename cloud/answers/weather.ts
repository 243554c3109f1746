import type { Commands } from '../../src/protocol/commands.ts';
import { mostRain } from '../../src/protocol/limits.ts';
import type { TemperatureSkip } from '../../src/protocol/records.ts';
import { findDevice, needOnline, type DeviceAt } from '../find.ts';
import { toAll, toAsker, type Caller } from '../server/phones.ts';
import { offsetsAt, wallTime } from '../simulation/gateway-time.ts';
import { renewScaling } from '../simulation/skips.ts';
import { weatherOn } from '../simulation/weather.ts';
import { done, need, type Answers } from './answer.ts';
import { syncWorkMode } from './device-settings.ts';

const DAY = 86_400_000;
const PAST_DAYS = 3;
/** The forecast has more days than a phone shows. */
const FORECAST_DAYS = 10;

/** The forecast, and how rain and temperature change waterings. */
export const weather = {
  getWeatherDataWK({ lat, lng, wea }, who) {
    need(Math.abs(lat) <= 90 && Math.abs(lng) <= 180);
    const here = who.owner.nexora.find(({ coord }) => coord?.[0] === lng && coord[1] === lat);
    const offsets = here?.rawOffset == null ? (offsetsAt([lng, lat]) ?? {}) : here;
    const now = who.world.clock.now();
    const wall = wallTime(offsets, now).getTime();
    const first = Math.floor(wall / DAY) - (wea === 'P' ? PAST_DAYS : 0);
    const data = Array.from({ length: FORECAST_DAYS }, (_, index) => ({
      forecastStart: new Date((first + index) * DAY - (wall - now)).toISOString(),
      ...weatherOn(first + index, [lng, lat]),
    }));
    toAsker(who, 'getWeatherData-res', { result: 'success', data });
  },

  /** For the maker's support: the rain that a skip at this place would be decided by. */
  getWateringWeatherData({ lngLat }, who) {
    const [lat, lng] = lngLat.split(',').map(Number);
    need(Math.abs(lat) <= 90 && Math.abs(lng) <= 180);
    const today = Math.floor(who.world.clock.now() / DAY);
    const [past, future] = [today - 1, today].map((day) => weatherOn(day, [lng, lat]).precipitationAmount);
    const data = `Rain at ${lngLat}: ${past} mm yesterday, ${future} mm today.`;
    toAsker(who, 'getWateringWeatherData-res', { result: 'success', data });
  },

  changeWea({ wea }, who) {
    need(wea === 'F' || wea === 'P');
    who.owner.wea = wea;
    toAll(who, 'changeWea-res', { result: 'Succeed', wea });
  },

  editPendravelWc({ wc, ...address }, who) {
    switchRainSkip(reach(who, address), wc, who);
  },

  editRainfallTH(order, who) {
    toAll(who, 'editRainfallTH-res', setThresholds(reach(who, order), order));
  },

  editRsSetting(order, who) {
    const at = reach(who, order);
    const thresholds = setThresholds(at, order);
    switchRainSkip(at, order.wc, who);
    toAll(who, 'editRainfallTH-res', thresholds);
  },

  editTempTH({ tch, tchth, tchp, tcl, tclth, tclp, ...order }, who) {
    const at = reach(who, order);
    need(!tch || (isNumber(tchth) && isWithin(tchp, 0.01, 10)));
    need(!tcl || (isNumber(tclth) && isWithin(tclp, 0.01, 0.99)));
    const rules = { tch, tchth, tchp, tcl, tclth, tclp, ...skipRules(order) };
    keepRules(at.device, rules);
    toAll(who, 'editTempTH-res', { ...done(at), ...rules });
    syncWorkMode(who, order);
    renewScaling(at);
  },

  editTempTH2({ planIndex, ...order }, who) {
    const at = reach(who, order);
    const plan = at.device.intervalMode[planIndex];
    need(!!plan);
    const rules = skipRules(order);
    keepRules(plan, rules);
    toAll(who, 'editTempTH2-res', { ...done(at), planIndex, ...rules });
    syncWorkMode(who, order);
  },
} satisfies Answers;

function reach(who: Caller, address: { gId?: string; gMacaddr?: string; tMacaddr: string }): DeviceAt {
  const at = findDevice(who, address);
  needOnline(at.gateway);
  return at;
}

/** The answer doesn't tell the new value: phones turn their switch to its other state. */
function switchRainSkip(at: DeviceAt, wc: boolean, who: Caller): void {
  need(typeof wc === 'boolean');
  at.device.wc = wc;
  toAll(who, 'editPendravelWc-res', done(at));
}

function setThresholds(at: DeviceAt, order: Commands['editRainfallTH']) {
  const { rainP, rainF, rPhour, rFhour } = order;
  const most = mostRain[at.gateway.rUnit ?? 'mm'];
  need([rainP, rainF].every((rain) => isWithin(rain, 0, most)));
  need([rPhour, rFhour].every((days) => [0.25, 0.5, 1, 2, 3].includes(days)));
  Object.assign(at.device, { rainP, rainF });
  Object.assign(at.gateway, { rPhour, rFhour });
  return { ...done(at), rainP, rainF, rPhour, rFhour };
}

function skipRules({ tls, tlsth, tlsM, tlsthM, thisM, thisthM }: TemperatureSkip): TemperatureSkip {
  need(!(tls && tlsM));
  need((!tls || isNumber(tlsth)) && (!tlsM || isNumber(tlsthM)) && (!thisM || isNumber(thisthM)));
  return { tls, tlsth, tlsM, tlsthM, thisM, thisthM };
}

/** A threshold that is left out stays. */
function keepRules(owner: object, rules: object): void {
  for (const [name, value] of Object.entries(rules)) if (value !== undefined) Object.assign(owner, { [name]: value });
}

const isNumber = (value: unknown): boolean => Number.isFinite(value);
const isWithin = (value: number | undefined, min: number, max: number): boolean =>
  value !== undefined && value >= min && value <= max;
