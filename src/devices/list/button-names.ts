import { cutToLength } from '@/app/values/text-width';
import { PnShortNameCnt, PnShortNameLength, PnShortNameShowLength } from '@/protocol/limits';

/** The names of devices for the buttons on the screen that choose one. Among many devices, long ones are cut. */
export function buttonNames(devices: readonly { name: string }[]): string[] {
  const cut = devices.length > PnShortNameCnt;
  return devices.map(({ name }) =>
    cut && name.length > PnShortNameLength ? `${cutToLength(name, PnShortNameShowLength)}..` : name,
  );
}
