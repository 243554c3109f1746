import type { DeviceAt } from '@/app/garden/find-device';
import { gatewayOfflineOrUnsynced, phoneOffline, refused, stopIf } from '@/app/link/guards';
import { Lan } from '@/services/authentication';
import { gatewayOf } from '@/services/nexora';
import { batchNames, gatewaysIn, holdsUpBatch, type BatchScope } from './batch-plans';
import { batchRow } from './batch-rows';
import { startBatch } from './batch-start';
import { stopBatch } from './batch-stop';

// A saved batch, started and stopped from the device list. Hidden devices take part, too.

export function startChainShortCut(scope: BatchScope, number: number): void {
  const rows = savedDevices(scope, number).map((at) => batchRow(at, number));
  startBatch({ scope, number, names: batchNames(scope), rows }, [Lan.errorTitle, Lan.testErr7]);
}

export function stopChainShortCut(scope: BatchScope, number: number): void {
  const places = savedDevices(scope, number);
  const gateway = gatewayOf(scope);
  const guards = gateway
    ? [gatewayOfflineOrUnsynced(gateway), stopIf(!places.length, Lan.errorTitle, Lan.testErr7)]
    : [...places.map((at) => holdsUpBatch(at.gateway)), stopIf(!places.length, Lan.note, Lan.onePnManual)];
  const devices = places.map(({ device }) => device);
  if (!refused(phoneOffline, ...guards)) stopBatch({ scope, number }, devices);
}

/** The devices that take part. */
const savedDevices = (scope: BatchScope, number: number): DeviceAt[] =>
  gatewaysIn(scope).flatMap((gateway) =>
    (gateway.pendravel ?? [])
      .filter(({ chainMode }) => chainMode?.[number]?.use)
      .map((device) => ({ gateway, device })),
  );
