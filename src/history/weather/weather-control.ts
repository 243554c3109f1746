import { degreeSign, shownDegrees } from '@/app/values/degrees';
import type { EndDeviceRecord, TemperatureSkip } from '@/protocol/records';
import { Lan } from '@/services/texts';

/** A rule of the control by temperature that is switched on; `skips` marks one that skips waterings. */
export interface TemperatureRule {
  text: string;
  skips?: boolean;
}

/** What the temperature does to a device's waterings. */
export function temperatureRules(device: EndDeviceRecord): TemperatureRule[] {
  const { tch, tchth = 0, tchp = 0, tcl, tclth = 0, tclp = 0 } = device;
  const [noSkip, ...skips] = skipRules(device);
  return [
    tch && { text: `${fromFahrenheit(tchth)} / +${percentText(tchp)}` },
    noSkip,
    tcl && { text: `${fromFahrenheit(tclth)} / -${percentText(tclp)}` },
    ...skips,
  ].filter((rule) => !!rule);
}

/** The rules that an interval plan can have of its own. */
export const planRules = (plan: TemperatureSkip): TemperatureRule[] => skipRules(plan).filter((rule) => !!rule);

export const percentText = (share = 0): string => `${Math.round(share * 100)}%`;

/** Heat that makes rain skips void, cold at the start, a cold day. */
function skipRules({ thisM, thisthM = 0, tls, tlsth = 0, tlsM, tlsthM = 0 }: TemperatureSkip) {
  return [
    thisM ? { text: `${fromCelsius(thisthM)} / ${Lan.tc11}` } : undefined,
    tls ? { text: `${fromCelsius(tlsth)} / -100%`, skips: true } : undefined,
    tlsM ? { text: `${fromCelsius(tlsthM)} / -100%`, skips: true } : undefined,
  ];
}

const fromFahrenheit = (degrees: number): string => `${shownDegrees(degrees, 'F')}${degreeSign()}`;
const fromCelsius = (degrees: number): string => `${shownDegrees(degrees, 'C')}${degreeSign()}`;
