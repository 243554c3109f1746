import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord } from '@/protocol/records';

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
