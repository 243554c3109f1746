import type { EndDeviceRecord, GatewayRecord } from './records.ts';

const planLists = ['timerMode', 'delayMode', 'oddEvenMode', 'intervalMode', 'manualMode'] as const;

/** The server may leave out the lists of plans that a device doesn't have, above all those of a new one. */
export function addMissingFields(device: EndDeviceRecord): void {
  for (const list of planLists) device[list] ??= [];
  device.name = asName(device.name);
}

export function addMissingFieldsIn(gateway: GatewayRecord): void {
  gateway.pendravel?.forEach(addMissingFields);
  for (const record of [gateway, ...(gateway.dWexlet ?? []), ...(gateway.ext ?? [])]) record.name = asName(record.name);
}

/** An invitee's own program may have stored anything as a name, or nothing. */
export const asName = (name: unknown): string => (typeof name === 'string' ? name : '');
