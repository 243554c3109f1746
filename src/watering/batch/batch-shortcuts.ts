import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { onceListed } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { type ServerEvents } from '@/protocol/events';
import type { BatchFields } from '@/protocol/records';
import { account, gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';
import {
  ALL_GATEWAYS,
  batchFields,
  batchKey,
  batchNames,
  holdsUpBatch,
  savedDevices,
  watersFor,
  type BatchScope,
} from './batch-plans';
import { batchRow } from './batch-rows';
import { startBatch } from './batch-start';
import { stopBatch } from './batch-stop';

// A saved batch, put on the device list, and started and stopped from there. Hidden devices take part, too.

export const startShortcut = (scope: BatchScope, number: number): void =>
  onceListed((place) => {
    const rows = savedDevices({ scope, number }).map((at) => batchRow(at, number));
    const button = batchKey({ scope, number });
    startBatch({ scope, number, names: batchNames(scope), rows, button }, [Lan.errorTitle, Lan.testErr7], place);
  });

/** Waits for the newest device list, as an old one may not tell which devices water. */
export const stopShortcut = (scope: BatchScope, number: number): void =>
  onceListed(() => stopSaved(scope, number), { stopsWatering: true });

function stopSaved(scope: BatchScope, number: number): void {
  const saved = savedDevices({ scope, number });
  const gateway = gatewayOf(scope);
  // While one gateway can be reached, its water must stop. The devices of the others are named when they get no order.
  const isCutOff = saved.every((at) => at.gateway.status !== 'Connected');
  const guards = gateway
    ? [gatewayOfflineOrUnsynced(gateway), refuseIf(!saved.length, Lan.errorTitle, Lan.testErr7)]
    : [refuseIf(!saved.length, Lan.note, Lan.onePnManual), () => isCutOff && holdsUpBatch(saved[0].gateway)()];
  const devices = saved.map(({ device }) => device);
  if (!refused(...guards)) stopBatch({ scope, number }, devices);
}

/** Whether a device waters for this batch, or waits for its turn. */
export const isUnderWay = (scope: BatchScope, number: number): boolean =>
  savedDevices({ scope, number }).some(({ device }) => watersFor({ scope, number }, device));

/** Puts a batch on the device list, or takes it away from there. */
export function toggleShortcut(scope: BatchScope, number: number): void {
  const fields = batchFields(scope);
  if (!fields || refused(ownerNotFollowed)) return;
  const chainSC = Array.from(fields.chainSC ?? []);
  chainSC[number] = !chainSC[number];
  // Batches that never had a shortcut are sent as `null`.
  const order = { chainSC: Array.from(chainSC, (flag) => flag ?? null), ...userFields() };
  if (scope === ALL_GATEWAYS) sendSocketCmd('editChainScAll', order);
  else sendSocketCmd('editChainSc', { gId: gatewayOf(scope)!._id, ...order });
}

export function onEditChainScRes(reply: ServerEvents['editChainSc-res'], sent?: Sent<'editChainSc'>): void {
  keepShortcuts(reply, gatewayOf(reply.gMacaddr), !!sent);
}

export function onEditChainScAllRes(reply: ServerEvents['editChainScAll-res'], sent?: Sent<'editChainScAll'>): void {
  keepShortcuts(reply, account.value, !!sent);
}

function keepShortcuts(reply: ServerEvents['editChainScAll-res'], fields: BatchFields | undefined, isOwn: boolean) {
  if (reply.result !== 'Succeed') return void (isOwn && tellRefusal(reply));
  if (fields && reply.chainSC) fields.chainSC = reply.chainSC;
}
