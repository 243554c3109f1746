import { findDevice } from '@/app/garden/find-device';
import { keyOf } from '@/app/link/addressing';
import { areListsFresh, isCertain, sendSocketCmd, untilAnswered, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { ifListed, onceListed, type ListedDevice } from '@/app/link/once-known';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { isPlanMode } from '@/devices/list/work-mode';
import { isAnyInstantOn } from '@/devices/live/work-ahead';
import { sendActivation } from '@/plans/modes/mode-commands';
import { sendPaced, type PacedOptions } from '@/plans/stored/paced-commands';
import { hasInstantOrder } from '@/plans/stored/standing';
import { INTERRUPTED_PLANS } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { renewPlan } from '@/watering/instant/renew-plan';
import { batchPage, batchRows, closeBatch } from './batch-page';
import { savedDevices, watersFor, type BatchId } from './batch-plans';
import { callOffStart } from './batch-saved';

/**
 * Ends the waterings for the batch on the page, and those still to come. Only devices whose tick the user has taken away
 * go on.
 */
export const stopShownBatch = (): void => onceListed(stopTicked, { stopsWatering: true });

function stopTicked(): void {
  const ticked = batchRows.value.filter(({ use }) => use).map(({ gateway, device }) => deviceOf(gateway, device)!);
  const spared = batchRows.value.filter(({ isSpared }) => isSpared).map(({ device }) => device);
  // Some may have no tick here: they have gone out of reach or been hidden since the batch began, or another phone has
  // started them since the page was opened.
  const watering = savedDevices(batchPage)
    .map(({ device }) => device)
    .filter((device) => watersFor(batchPage, device) && !spared.includes(device.macaddr));
  const devices = [...new Set([...ticked, ...watering])];
  if (refused(refuseIf(!devices.length, Lan.note, Lan.onePnManual))) return;
  if (stopBatch(batchPage, devices)) closeBatch(batchPage);
}

/** Sends each device that still waters for a batch back to what it did before. False if the user is told why not. */
export function stopBatch(batch: BatchId, devices: EndDeviceRecord[]): boolean {
  callOffStart(batch);
  const watering = devices.filter(hasInstantOrder).map(({ macaddr }) => macaddr);
  // Without the newest device list, a device may water although its record says no: the user is told that the order
  // failed.
  const isUnknown = ({ macaddr }: EndDeviceRecord) => !watering.includes(macaddr) && !isCertain(macaddr);
  const mayWaterOn = refuseIf(
    !areListsFresh() && (!watering.length || devices.some(isUnknown)),
    Lan.errorTitle,
    Lan.timeout,
  );
  if (!watering.length) return !refused(mayWaterOn);
  if (refused(ownerNotFollowed)) return false;
  const others = devices.map(({ macaddr }) => macaddr).filter((id) => !watering.includes(id));
  void whileCovered(stopInRounds(watering, others));
  return !refused(mayWaterOn);
}

/** Stops the devices that water, then those that another phone has started meanwhile, until no new one waters. */
async function stopInRounds(watering: string[], others: string[]): Promise<void> {
  while (watering.length && (await stopEach(watering))) {
    watering = others.filter(hasBegun);
    others = others.filter((id) => !watering.includes(id));
  }
}

function hasBegun(id: string): boolean {
  const device = findDevice(id)?.device;
  return !!device && isAnyInstantOn(device);
}

/** Sends the commands that stop these devices. False if one got no answer in time; the user is told. */
export async function stopEach(devices: string[]): Promise<boolean> {
  const commands: Sent[] = [];
  const haveGone = await sendPaced(devices, (at, options) =>
    ifListed(
      (place) => {
        // The watering may have ended by itself before it was this device's turn.
        if (hasInstantOrder(at.device)) commands.push(goBackToPlan({ ...at, place }, options));
      },
      { stopsWatering: true },
    ),
  );
  const areAnswered = haveGone && (await waitForAnswers(commands));
  tellUnheard(commands.filter(({ outcome }) => outcome === 'done'));
  return areAnswered;
}

/** Names the devices that are out of reach: the gateway may have taken their orders all the same, but water runs on. */
function tellUnheard(taken: Sent[]): void {
  const devices = taken.flatMap(({ about }) => findDevice(about)?.device ?? []);
  const names = devices.filter(({ status }) => status !== 'Connected').map(({ name }) => name);
  if (names.length) errorPopUp(Lan.errorTitle, `${names.join(', ')}: ${Lan.pnOffline}`);
}

/** Waits until all commands have their answers. False if one got none, in time or because the session has ended. */
async function waitForAnswers(commands: Sent[]): Promise<boolean> {
  await untilAnswered(commands);
  return commands.every(({ outcome, late }) => !late && outcome !== 'unknown');
}

function goBackToPlan(at: ListedDevice, options: PacedOptions): Sent {
  const { currentMode, pausedMode, prevMode = '' } = at.device;
  const [interrupted] = prevMode.split(',');
  if (isPlanMode(currentMode)) return renewPlan(at, currentMode, options);
  // A pause goes on.
  if (isPlanMode(interrupted) && interrupted !== pausedMode)
    return sendActivation(interrupted, at, { planIndex: INTERRUPTED_PLANS }, options);
  return turnOff(at, options);
}

function turnOff(at: ListedDevice, options: PacedOptions): Sent {
  const { ecoOn, ecoOff, ecoOnS, ecoOffS } = at.device.manualMode?.[0] ?? {};
  const order = { action: false, duration: 0, ecoOn, ecoOff, ecoOnS, ecoOffS } as const;
  return sendSocketCmd('activateManualMode', { ...keyOf(at), ...order }, options);
}
