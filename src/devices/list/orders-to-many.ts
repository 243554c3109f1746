import { untilAnswered, type Sent } from '@/app/link/commands';
import { markWhenDone } from '@/app/screen/done-mark';
import { okPopUp } from '@/app/screen/pop-ups';
import { sentence } from '@/app/values/sentence';
import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';

type Test = (device: EndDeviceRecord) => boolean;

/**
 * Divides the devices that an order to many is about into those that take it, and those that it has to leave out. The
 * user must read the names of the latter: he expects that all have heard him.
 */
export function divideForOrder(
  devices: EndDeviceRecord[] | undefined,
  isAbout: Test,
  takes: Test,
): { taking: EndDeviceRecord[]; leftOut: EndDeviceRecord[] } {
  const concerned = (devices ?? []).filter(isAbout);
  return { taking: concerned.filter(takes), leftOut: concerned.filter((device) => !takes(device)) };
}

/** A text about devices, with their names in place of "{names}"; empty if there are none. */
export const textNaming = (devices: { name: string }[], text: string): string =>
  devices.length ? fillIn(text, { names: devices.map(({ name }) => name).join(', ') }) : '';

/**
 * Tells how an order to many has ended, as soon as all its commands have their answers. Either its button shows that it
 * is done, or the user reads which devices were left out, and that all `others` have taken it.
 */
export async function tellWhenOver(
  button: string,
  commands: Sent[],
  leftOut: () => string,
  others: string,
): Promise<void> {
  await untilAnswered(commands);
  // The session has ended.
  if (commands.some(({ outcome }) => outcome === 'unknown')) return;
  const text = leftOut();
  if (!text) return markWhenDone(button, commands);
  const haveAllTaken = commands.every(({ outcome }) => outcome === 'done');
  okPopUp(Lan.note, haveAllTaken ? sentence(text, others) : text);
}
