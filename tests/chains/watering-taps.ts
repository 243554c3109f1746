import { deactivateMasterValve } from '@/alarms/valves/master-valve';
import { findDevice } from '@/app/garden/find-device';
import { shown, shownGateway } from '@/app/garden/shown';
import { goBack } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { shownByKind } from '@/devices/list/device-choice';
import { jumpToDevice } from '@/devices/list/watering-now';
import { isInstantOn, isPlanMode } from '@/devices/list/work-mode';
import { runKind } from '@/devices/live/live-run';
import { modeActions } from '@/plans/modes/mode-actions';
import { chosenPositions } from '@/plans/rules/slot-lists';
import { hasInstantOrder } from '@/plans/stored/standing';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { batchPage, batchRows, chooseBatch, openBatch } from '@/watering/batch/batch-page';
import { ALL_GATEWAYS, gatewaysIn, hasShortcut, savedDevices, watersFor } from '@/watering/batch/batch-plans';
import { startShortcut, stopShortcut } from '@/watering/batch/batch-shortcuts';
import { startShownBatch } from '@/watering/batch/batch-start';
import { stopShownBatch } from '@/watering/batch/batch-stop';
import { instantDraft } from '@/watering/instant/instant-draft';
import { changeInstantSwitch, sendInstantDraft, stopButtonWatering } from '@/watering/instant/instant-switch';
import { wateringOf } from '../../cloud/simulation/watering.ts';
import { asUser, pass } from './chain.ts';
import { devicesInCloud, isInReach } from './garden.ts';
import { anyDevice } from './happenings.ts';
import { network } from './network.ts';
import { chance, pick, say } from './record.ts';

// The user waters at once, by a device's switch or by a batch, and ends that again.

/** What the dialog may hold. */
const amounts = {
  'for an hour': { duration: '60' },
  'for 25 minutes': { duration: '25' },
  'in pulses': { duration: '5', eco: { status: true, on: { minutes: 1 }, off: { minutes: 1 } } },
  'in two runs': { multi: true, multiInst: [2, 5].map((dur) => ({ name: '', dur, off: 3 })) },
  'by volume': { wType: 'v', volExp: 20, fsDur: 15 },
} as const;

export function turnOn(isMeant?: (device: EndDeviceRecord) => boolean): void {
  const device = anyDevice(isMeant);
  if (!device) return;
  changeInstantSwitch(shownGateway.value!, device, 'on');
  const dialog = popUps.at(-1);
  if (dialog?.page !== 'instant-dialog') return;
  const amount = pick(Object.keys(amounts) as (keyof typeof amounts)[]);
  instantDraft.eco.status = false;
  Object.assign(instantDraft, { wType: 'd', multi: false }, structuredClone(amounts[amount]));
  say(`ON: ${device.name} ${amount}`);
  sendInstantDraft();
  dialog.close();
}

/** Some users also turn off what does nothing, to be sure. */
export function turnOff(): void {
  const isToBeSure = chance(0.2);
  const device = anyDevice((one) => isToBeSure || isInstantOn(one) || !!runKind(one));
  if (!device) return;
  say(`OFF: ${device.name}`);
  if (!isToBeSure) expectEnd('OFF', [device.macaddr]);
  changeInstantSwitch(shownGateway.value!, device, 'off');
}

export function startBatch(): void {
  openAnyBatch();
  for (const row of batchRows.value) {
    const isFirst = !batchRows.value.slice(0, batchRows.value.indexOf(row)).some(({ use }) => use);
    Object.assign(row, { use: chance(0.7), start: pick(isFirst ? ['0', '1'] : ['0', '1', '2']), delay: 2 });
    row.time.minutes = pick([1, 4, 15]);
    Object.assign(row.eco, { status: chance(0.3), on: { minutes: 1 }, off: { minutes: 1 } });
  }
  const devices = batchDevices();
  say(`start a batch: ${namesOf(devices)}`);
  // The chains say "Yes" when the app asks whether to turn off who no longer takes part.
  const before = savedDevices(batchPage).filter(({ device }) => watersFor(batchPage, device));
  const leftOut = batchRows.value.filter(({ use }) => !use).map(({ device }) => device);
  expectStop(before.map(({ device }) => device.macaddr).filter((id) => leftOut.includes(id)));
  expectStarts(devices);
  startShownBatch();
}

export function stopBatch(): void {
  openAnyBatch();
  // Devices that water for the batch, but have no row, are meant, too.
  const watering = savedDevices(batchPage).filter(({ device }) => watersFor(batchPage, device));
  const devices = [...new Set([...batchDevices(), ...watering.map(({ device }) => device.macaddr)])];
  say(`stop a batch: ${namesOf(devices)}`);
  expectStop(devices);
  stopShownBatch();
}

/** The user ends all that waters, on the card of each device. Returns what waters on. */
export async function endAll(): Promise<string[]> {
  const busy = devicesInCloud().flatMap((at) => {
    const { run, order } = wateringOf(at.device);
    return isInReach(at) && (order || (run && run.by !== 'zone valve')) ? [{ ...at, run, order }] : [];
  });
  for (const { device, run } of busy) {
    say(`end what ${device.name} does`);
    for (const end of waysToEnd(device.macaddr, run?.by)) {
      await asUser(end);
      await pass(2);
      for (const popUp of [...popUps]) popUp.close(true);
    }
  }
  await pass(20);
  return busy
    .filter(({ device, run, order }) => {
      const now = wateringOf(device);
      return (run && now.run === run) || (order && now.order === order);
    })
    .map(({ device }) => `water can't be turned off: ${device.name}`);
}

/** The buttons that end what a device does, on the card and the page that its name leads to. */
function waysToEnd(id: string, by?: string): (() => void)[] {
  const { gateway, device } = findDevice(id)!;
  while (goBack());
  jumpToDevice(gateway, device);
  const card = shownByKind.value.pn!;
  const { currentMode } = card;
  // What a master valve does by itself ends only with its duty.
  if (currentMode === 'Z') return [() => void deactivateMasterValve(card.macaddr)];
  const endRun = () => stopButtonWatering(gateway, card);
  const turnOff = () => changeInstantSwitch(gateway, card, 'off');
  const others = by === 'button' ? [endRun] : [];
  if (!isPlanMode(currentMode) || hasInstantOrder(card)) return [...others, turnOff];
  const plans = chosenPositions(card, currentMode);
  return [...others, ...plans.map((index) => () => modeActions[currentMode].deactivate!(card, index))];
}

function openAnyBatch(): void {
  openBatch(pick([ALL_GATEWAYS, ...gateways.value.map(({ macaddr }) => macaddr)]));
  chooseBatch(pick([0, 1]));
}

const batchDevices = (): string[] => batchRows.value.filter(({ use }) => use).map(({ device }) => device);

/** A batch that stands on the device list. */
export function useShortcut(): void {
  const scope = pick([ALL_GATEWAYS, shown.gateway]);
  if (!hasShortcut(scope, 0)) return;
  const devices = gatewaysIn(scope)
    .flatMap(({ pendravel }) => pendravel!)
    .filter(({ chainMode }) => chainMode?.[0]?.use)
    .map(({ macaddr }) => macaddr);
  const isStart = chance(0.5);
  say(`${isStart ? 'start' : 'stop'} a batch on the list: ${namesOf(devices)}`);
  if (isStart) {
    expectStarts(devices);
    startShortcut(scope, 0);
  } else {
    expectStop(devices);
    stopShortcut(scope, 0);
  }
}

const namesOf = (ids: string[]): string =>
  devicesInCloud()
    .flatMap(({ device }) => (ids.includes(device.macaddr) ? device.name : []))
    .join(', ');

const expectStarts = (devices: string[]): void => void network.toFollow.push(...devices.map((id) => `starts ${id}`));

function expectStop(devices: string[]): void {
  const starts = devices.map((id) => `starts ${id}`);
  network.toFollow = network.toFollow.filter((one) => !starts.includes(one));
  network.toFollow.push(...devices.map((id) => `changes ${id}`));
  expectEnd('Stop', devices);
}

/** What the user has ended: a run, or the order of one that is still to begin. */
let ended: { button: string; at: number; device: EndDeviceRecord; watering: object }[] = [];

export function expectEnd(button: string, ids: string[], by = 'app'): void {
  for (const { device } of devicesInCloud()) {
    const { run, order } = wateringOf(device);
    const end = { button, at: Date.now(), device };
    if (!ids.includes(device.macaddr)) continue;
    if (run?.by === by) ended.push({ ...end, watering: run });
    if (order && by === 'app') ended.push({ ...end, watering: order });
  }
}

/** For a new garden, and for a user who knows that something didn't get through. */
export const forgetEnds = (): void => void (ended = []);

/** If there is a newer order, the run may go on until that begins. */
export const endFaults = (): string[] =>
  ended.flatMap(({ button, at, device, watering }) => {
    const { run, order } = wateringOf(device);
    const goesOn = at > network.cutShortAt && watering === (order ?? run);
    return goesOn ? [`"${button}" leaves the water running: ${device.name}`] : [];
  });
