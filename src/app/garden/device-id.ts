import { checkGroupOf } from '@/protocol/check-group';
import { bareId } from '@/protocol/ids';

// An ID as on labels: five groups of four hexadecimal digits, joined by hyphens. The last group checks the others.

export const LABEL_ID_LENGTH = 24;
const GROUP_ENDS = [4, 9, 14, 19];

/** How our QR codes begin; the ID follows. */
const codeHeads = {
  gateway: ['zelvorante-gateway:'],
  device: ['zelvorante-pendravel:', 'zq:'],
};

export type IdKind = keyof typeof codeHeads;

/**
 * An ID in the field after an edit: in capital letters, with a hyphen after each complete group. Deleting that hyphen
 * also deletes the digit before it; typing it once more changes nothing.
 */
export function shapeId(typed: string, before: string): string {
  if (before.endsWith('-') && typed === `${before}-`) return before;
  const text = typed.toUpperCase().slice(0, LABEL_ID_LENGTH);
  const change = typed.length - before.length;
  if (!GROUP_ENDS.includes(text.length)) return text;
  if (change === 1) return `${text}-`;
  return change === -1 ? text.slice(0, -1) : text;
}

/** Whether a text has five groups of four characters, like an ID. The characters themselves may still be wrong. */
export const hasIdShape = (text: string): boolean => /^\S{4}(-\S{4}){4}$/.test(text);

/** The whole ID of a device, as its label has it. */
export const wholeId = ({ macaddr, tType }: { macaddr: string; tType?: number }): string =>
  [...groupsOf(macaddr), checkGroupOf(macaddr, tType)].join('-');

const groupsOf = (macaddr: string): string[] => bareId(macaddr).match(/.{1,4}/g) ?? [];

/** An ID as pages show it, with its outlet. "xxxx" stands for the last group, which records don't keep. */
export const idView = (macaddr: string): string =>
  [macaddr.slice(0, 4), macaddr.slice(4, 8), macaddr.slice(8, 12), macaddr.slice(12), 'xxxx'].join('-');

/** The 20 digits of an ID; `undefined` if the text is no ID. */
export function compactId(id: string): string | undefined {
  return /^[0-9A-F]{4}(-[0-9A-F]{4}){4}$/.test(id) ? id.replaceAll('-', '') : undefined;
}

/** The 16 digits that name the device. The check group may be anything: lists show "xxxx" in its place. */
export function macaddrOf(id: string): string | undefined {
  const groups = [0, ...GROUP_ENDS.slice(0, 3).map((end) => end + 1)].map((start) => id.slice(start, start + 4));
  const digits = groups.join('');
  return id.length === LABEL_ID_LENGTH && /^[0-9A-F]{16}$/.test(digits) ? digits : undefined;
}

/** The ID in a QR code: `undefined` if the code is of another kind, empty if the ID is damaged. */
export function idInCode(code: string, kind: IdKind): string | undefined {
  const head = codeHeads[kind].find((start) => code.startsWith(start));
  if (!head) return undefined;
  const id = code.slice(head.length).trim().toUpperCase();
  return id.length === LABEL_ID_LENGTH ? id : '';
}
