import { bareId } from './ids.ts';

// The last group of an ID checks the others, and tells what kind of thing carries the label. Formula and constants are
// our own: to read real labels, replace this file with the maker's.

/** The start value of the check sum, for each type of device. */
const starts: Readonly<Partial<Record<number, number>>> = {
  2: 0x2b51,
  5: 0x5e0d,
  6: 0x61c3,
  7: 0x7a95,
  8: 0x84f7,
  9: 0x9d39,
  10: 0xa16b,
  16: 0xb6dd,
  17: 0xc70f,
  18: 0xd841,
  27: 0xe273,
  28: 0xf8a5,
  29: 0x09e7,
  30: 0x3019,
};
const OTHER_DEVICES_START = 0x104b;
const GATEWAY_START = 0x4477;

/** The types of devices that have a start value of their own, and so can be recognised by their check group. */
export const checkedTypes: readonly number[] = Object.keys(starts).map(Number);

/** The four digits that check the first 16 of an ID, for a type of device or a gateway. */
export function checkGroupOf(macaddr: string, kind: number | 'gateway' = 0): string {
  const start = kind === 'gateway' ? GATEWAY_START : (starts[kind] ?? OTHER_DEVICES_START);
  const sum = [...bareId(macaddr)].reduce((value, digit) => (value * 31 + parseInt(digit, 16)) & 0xffff, start);
  return sum.toString(16).toUpperCase().padStart(4, '0');
}
