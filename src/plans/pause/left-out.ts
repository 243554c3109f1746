import { fillIn } from '@/i18n/fill-in';
import type { EndDeviceRecord } from '@/protocol/records';

/** A text with the names of devices; empty if there are none. */
export const naming = (named: EndDeviceRecord[], text: string): string =>
  named.length ? fillIn(text, { names: named.map(({ name }) => name).join(', ') }) : '';
