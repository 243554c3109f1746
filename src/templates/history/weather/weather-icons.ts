import {
  cloudOutline,
  partlySunnyOutline,
  snowOutline,
  sunnyOutline,
  thermometerOutline,
  waterOutline,
} from 'ionicons/icons';
import { words } from '@/services/texts';
import { outline } from '@/templates/widgets';

type Sky = [icon: string, name: keyof typeof words];

const CLOUD = 'M144 304a86 86 0 01-8-172 126 126 0 01240 28 74 74 0 01-8 144z';
const underCloud = (path: string): string => outline(CLOUD + path);

const drops = (length: number) => [176, 264, 352].map((x) => `M${x} 368l${-length / 3} ${length}`).join('');
const dots = (...places: string[]) => places.map((place) => `M${place}h.1`).join('');

const cloud: Sky = [cloudOutline, 'cloudy'];
const clouds: Sky = [
  outline('M128 432a86 86 0 01-8-172 126 126 0 01240 28 74 74 0 01-8 144zM216 136a104 104 0 01192 24 76 76 0 0116 148'),
  'cloudy',
];
const thunderstorm: Sky = [underCloud('M272 336l-56 72h72l-56 72'), 'thunderstorm'];
const rainMix: Sky = [underCloud(`M176 368l-16 48M352 368l-16 48${dots('264 384', '248 448')}`), 'rain'];
const rain: Sky = [underCloud(drops(96)), 'rain'];
const showers: Sky = [underCloud(`${drops(36)}M212 436l-12 36M300 436l-12 36`), 'rain'];
const snow: Sky = [underCloud(dots('168 376', '256 376', '344 376', '212 440', '300 440')), 'snow'];
const snowflake: Sky = [snowOutline, 'snow'];
const sleet: Sky = [underCloud(`M176 368l-24 72M352 368l-24 72${dots('264 376', '248 440')}`), 'sleet'];

/** What the sky looks like, by the code of the forecast. */
const skies: Record<string, Sky> = {
  Clear: [sunnyOutline, 'sunny'],
  MostlyClear: [partlySunnyOutline, 'partlyCloudy'],
  PartlyCloudy: [cloudOutline, 'partlyCloudy'],
  Cloudy: clouds,
  MostlyCloudy: clouds,
  Dust: [outline(`M80 176h224M368 176h64M80 336h64M208 336h224M144 256h224${dots('80 256', '432 256')}`), 'fog'],
  Fog: [underCloud('M96 376h320M144 448h224'), 'fog'],
  Haze: [outline('M144 272a112 112 0 01224 0M256 64v32M96 128l24 24M416 128l-24 24M64 336h384M128 416h256'), 'fog'],
  Smoke: [outline('M160 448c-64-64 64-96 0-160s64-96 0-160M336 448c-64-64 64-96 0-160s64-96 0-160'), 'fog'],
  Breezy: [outline('M64 224h256a56 56 0 10-56-56M64 304h176'), 'wind'],
  Windy: [outline('M64 192h240a56 56 0 10-56-56M64 272h320a56 56 0 11-56 56M64 352h144a48 48 0 11-48 48'), 'wind'],
  ScatteredThunderstorms: thunderstorm,
  IsolatedThunderstorms: thunderstorm,
  SevereThunderstorm: thunderstorm,
  Thunderstorms: thunderstorm,
  TropicalStorm: [underCloud('M272 336l-56 72h72l-56 72M144 368l-24 72M392 368l-24 72'), 'storm'],
  Drizzle: rainMix,
  MixedRainfall: rainMix,
  FreezingDrizzle: rainMix,
  FreezingRain: rainMix,
  HeavyRain: rain,
  Rain: rain,
  Showers: showers,
  ScatteredShowers: showers,
  Flurries: snow,
  MixedSnowAndSleet: snow,
  ScatteredSnowShowers: snow,
  Sleet: snow,
  Snow: snow,
  SnowShowers: snow,
  HeavySnow: snowflake,
  BlowingSnow: snowflake,
  Frigid: snowflake,
  MixedRainAndSleet: sleet,
  MixedRainAndSnow: sleet,
  Blizzard: [underCloud(`M96 376h208M208 448h208${dots('368 376', '136 448')}`), 'snow'],
  Hail: [underCloud('M176 384a16 16 0 100 .1M256 432a16 16 0 100 .1M336 384a16 16 0 100 .1'), 'hail'],
  Hot: [thermometerOutline, 'heat'],
  Hurricane: [
    outline('M256 200a56 56 0 100 112 56 56 0 000-112M400 64c-208-16-304 80-288 208M112 448c208 16 304-80 288-208'),
    'storm',
  ],
  Tornado: [outline('M80 96h352M128 176h256M176 256h176M224 336h96M240 416h32'), 'storm'],
};

export function skyOf(conditionCode: string): { icon: string; name: string } {
  const [icon, name] = skies[conditionCode] ?? cloud;
  return { icon, name: words[name] };
}

/** The icon of what falls: anything unknown is rain. */
export const precipitationIcon = (precipitationType: string): string =>
  precipitationIcons[precipitationType] ?? waterOutline;

const precipitationIcons: Record<string, string> = { snow: snowOutline, sleet: sleet[0], hail: skies.Hail[0] };
