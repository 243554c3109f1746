import { keyOf } from '@/app/link/addressing';
import { isCertain, isListed, sendSocketCmd } from '@/app/link/commands';
import { checkContractorStatus, refused, stopIf } from '@/app/link/guards';
import { ifListed, onceListed, type ListedDevice } from '@/app/link/once-known';
import { isPlanMode } from '@/devices/list/work-mode';
import { sendActivation } from '@/plans/modes/mode-commands';
import { sendPaced, type PacedOptions } from '@/plans/stored/paced-commands';
import { hasInstantOrder } from '@/plans/stored/standing';
import { INTERRUPTED_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/nexora';
import { Lan } from '@/services/texts';
import { renewPlan } from '@/watering/instant/renew-plan';
import { batchPage, batchRows, closeBatch } from './batch-page';
import type { BatchId } from './batch-plans';
import { callOffStart } from './batch-saved';

/** Ends the waterings of the devices that are ticked on the page, and those still to come. */
export const stopChain = (): void => onceListed(stopTicked, { ends: true });

function stopTicked(): void {
  const devices = batchRows.value.filter(({ use }) => use).map(({ gateway, device }) => deviceOf(gateway, device)!);
  if (refused(stopIf(!devices.length, Lan.note, Lan.onePnManual))) return;
  if (stopBatch(batchPage, devices)) closeBatch(batchPage);
}

/** Sends each device that still waters for a batch back to what it did before. False when the user hears why not. */
export function stopBatch(batch: BatchId, devices: EndDeviceRecord[]): boolean {
  callOffStart(batch);
  const watering = devices.filter(hasInstantOrder).map(({ macaddr }) => macaddr);
  // An old list doesn't tell which ones water, at least not where an order had no answer.
  const isUnknown = ({ macaddr }: EndDeviceRecord) => !watering.includes(macaddr) && !isCertain(macaddr);
  const mayWaterOn = stopIf(!isListed() && (!watering.length || devices.some(isUnknown)), Lan.errorTitle, Lan.timeout);
  if (!watering.length) return !refused(mayWaterOn);
  if (refused(checkContractorStatus)) return false;
  void sendPaced(watering, (at, options) =>
    ifListed((place) => goBackToPlan({ ...at, place }, options), { ends: true }),
  );
  return !refused(mayWaterOn);
}

function goBackToPlan(at: ListedDevice, options: PacedOptions): void {
  // Its watering may have ended by itself before its turn came.
  if (!hasInstantOrder(at.device)) return;
  const { currentMode, prevMode = '' } = at.device;
  const [interrupted] = prevMode.split(',');
  if (isPlanMode(currentMode)) renewPlan(at, currentMode, options);
  else if (isPlanMode(interrupted)) sendActivation(interrupted, at, { planIndex: INTERRUPTED_PLANS }, options);
  else turnOff(at, options);
}

function turnOff(at: ListedDevice, options: PacedOptions): void {
  const { ecoOn, ecoOff, ecoOnS, ecoOffS } = at.device.manualMode?.[0] ?? {};
  const order = { action: false, duration: 0, ecoOn, ecoOff, ecoOnS, ecoOffS } as const;
  sendSocketCmd('activateManualMode', { ...keyOf(at), ...order }, options);
}
