import { durationText } from '@/app/values/amounts';
import { userScale } from '@/app/values/degrees';
import { roundToHundredths, roundToTenths } from '@/app/values/rounding';
import type { AntiFreeze } from './anti-freeze';

/** How long a device flushes at a temperature, and how that comes about. */
export interface Flush {
  temperature: string;
  formula: string;
  result: string;
}

const STEPS = 5;

/** The flushes of the first steps into deeper cold. */
export function flushPreview({ saft, safd, saff, safg }: AntiFreeze): Flush[] {
  const isInSeconds = safd < 1;
  const first = isInSeconds ? Math.round(safd * 100) : safd;
  const factor = roundToHundredths(1 + safg / 100);
  return Array.from({ length: STEPS }, (_, index) => {
    const factors = Array<number>(index + 1).fill(factor);
    const length = factors.reduce((product, each) => product * each, first);
    const seconds = Math.round(isInSeconds ? length : length * 60);
    return {
      temperature: `${roundToTenths(saft - (index + 1) * saff)}\u00a0°${userScale()}`,
      formula: [first, ...factors].join(' x '),
      result: durationText(Math.floor(seconds / 60), seconds % 60),
    };
  });
}
