import type { DeviceAt } from '@/app/garden/find-device';
import { gatewayOfflineOrUnsynced, type Guard } from '@/app/link/guards';
import { startOf } from '@/devices/live/instant-runs';
import { isAnyInstantOn } from '@/devices/live/work-ahead';
import type { BatchFields, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { account, gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';

/** Who owns four batches: one gateway, by its ID, or all gateways together. */
export type BatchScope = string;

export const ALL_GATEWAYS: BatchScope = 'all';

export interface BatchId {
  scope: BatchScope;
  number: number;
}

/** Names a batch among those of all scopes. */
export const batchKey = ({ scope, number }: BatchId): string => `${scope} ${number}`;

/** The batches of every scope, by number. */
export const batchNumbers = [0, 1, 2, 3] as const;

export const batchFields = (scope: BatchScope): BatchFields | undefined =>
  scope === ALL_GATEWAYS ? account.value : gatewayOf(scope);

export const gatewaysIn = (scope: BatchScope): GatewayRecord[] =>
  gateways.value.filter(({ macaddr }) => scope === ALL_GATEWAYS || macaddr === scope);

/** Refuses a batch if this gateway is out of reach. As a batch may need several gateways, the message names it. */
export const holdsUpBatch = (gateway: GatewayRecord): Guard =>
  gatewayOfflineOrUnsynced(gateway, `${gateway.name}: ${Lan.testErr6}`, Lan.note);

/** What the user calls the batches; those without a name are numbered. */
export const batchNames = (scope: BatchScope): string[] =>
  batchNumbers.map((number) => batchFields(scope)?.chainName?.[number] || `${Lan.batch} ${number + 1}`);

export const hasShortcut = (scope: BatchScope, number: number): boolean => !!batchFields(scope)?.chainSC?.[number];

/** A list with an entry for each batch, and a new one for this number. */
export function withEntry<Entry>(list: Entry[] | undefined, number: number, entry: Entry): Entry[] {
  const entries = [...(list ?? [])];
  entries[number] = entry;
  return entries;
}

/** The devices that take part in a saved batch. */
export const savedDevices = ({ scope, number }: BatchId): DeviceAt[] =>
  gatewaysIn(scope).flatMap((gateway) =>
    (gateway.pendravel ?? [])
      .filter(({ chainMode }) => chainMode?.[number]?.use)
      .map((device) => ({ gateway, device })),
  );

/** Whether a device waters for this batch, or waits for its turn: its last order has the start from the batch. */
export function watersFor({ number }: BatchId, device: EndDeviceRecord): boolean {
  const start = startOf(device.chainMode?.[number] ?? {});
  return start !== undefined && isAnyInstantOn(device) && startOf(device.manualMode[0]) === start;
}
