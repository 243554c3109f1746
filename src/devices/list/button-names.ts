import { cutToLength } from '@/app/values/text-width';
import { PnShortNameCnt, PnShortNameLength, PnShortNameShowLength } from '@/protocol/limits';

/** The names on device buttons: among many devices a long one is cut. */
export function buttonNames(devices: readonly { name: string }[]): string[] {
  const cut = devices.length > PnShortNameCnt;
  return devices.map(({ name }) =>
    cut && name.length > PnShortNameLength ? `${cutToLength(name, PnShortNameShowLength)}..` : name,
  );
}
