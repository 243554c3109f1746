import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { errorPopUp } from '@/app/screen/pop-ups';
import { onGetWateringWeatherDataRes } from '@/history/weather/forecast';
import type { ServerEvents } from '@/protocol/events';
import { settings } from '@/services/settings';
import { Lan } from '@/services/texts';

// Shows the weather by which the server would skip waterings. Only developers use this, so it is in English, and on no
// screen.

const FAILED = 'Failed. Please try again.';

export const getTestPoint1Weather = (): void => askAbout(0);
export const getTestPoint2Weather = (): void => askAbout(1);
export const getTestPoint3Weather = (): void => askAbout(2);
export const getTestPoint4Weather = (): void => askAbout(3);
export const getTestPoint5Weather = (): void => askAbout(4);

export function onTestPointWeather(
  reply: ServerEvents['getWateringWeatherData-res'],
  sent?: Sent<'getWateringWeatherData'>,
): void {
  if (reply.result === 'success') onGetWateringWeatherDataRes(reply);
  else if (sent) errorPopUp(Lan.errorTitle, FAILED);
}

const askAbout = (point: number): void =>
  void sendSocketCmd(
    'getWateringWeatherData',
    { lngLat: settings.weatherTestPoints.split(';')[point] },
    { periods: 2 },
  );
