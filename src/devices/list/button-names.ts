import { cutToLength } from '@/app/values/text-width';
import { CUT_NAME_LENGTH, MOST_FULL_NAMES, SHORT_NAME_LENGTH } from '@/protocol/limits';

/** The names of devices for the buttons on the screen that choose one. Among many devices, long ones are cut. */
export function buttonNames(devices: readonly { name: string }[]): string[] {
  const cut = devices.length > MOST_FULL_NAMES;
  return devices.map(({ name }) =>
    cut && name.length > SHORT_NAME_LENGTH ? `${cutToLength(name, CUT_NAME_LENGTH)}..` : name,
  );
}
