import type { EndDeviceRecord } from './records.ts';

const lists = ['timerMode', 'delayMode', 'oddEvenMode', 'intervalMode', 'manualMode'] as const;

/** The server may leave out the lists of plans that a device doesn't have, above all those of a new one. */
export function addMissingLists(device: EndDeviceRecord): void {
  for (const list of lists) device[list] ??= [];
}
