import type { DeviceAt } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { onceListed, type Placing } from '@/app/link/once-known';
import { userFields } from '@/app/link/user-fields';
import { whileCovered } from '@/app/screen/overlay';
import { notice } from '@/app/screen/pop-ups';
import { isMasterValve } from '@/devices/list/master-valves';
import { textNaming } from '@/devices/list/orders-to-many';
import { refusesToOpen } from '@/plans/checks/valve-opening';
import type { ChainDataSet, EndDeviceRecord } from '@/protocol/records';
import { deviceOf, gatewayOf, gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { MINUTE, plus, type WallTime } from '@/services/wall-time';
import { refusesRow, slotsTaken } from './batch-check';
import { batchPage, batchRows, leftOutOfBatch } from './batch-page';
import { ALL_GATEWAYS, hasShortcut, holdsUpBatch, watersFor, type BatchId } from './batch-plans';
import { batchRow, rowBegin, rowEnd, savedRow, type BatchRow } from './batch-rows';
import { startWhenSaved } from './batch-saved';
import { stopEach } from './batch-stop';

interface Batch extends BatchId {
  names: string[];
  rows: BatchRow[];
  /** The button that shows a tick when all devices have their orders. */
  button: string;
}

/** Saves the batch on the page, and starts its devices, each at the time that its row tells. */
export const startShownBatch = (): void => startFromPage([]);

/** `goingOn`: the devices that the user lets water on, and isn't asked about again. */
const startFromPage = (goingOn: string[]): void =>
  onceListed((place) => {
    const rows = [...batchRows.value, ...rowsOfMasterValves()];
    const batch = { ...batchPage, rows, button: 'more' };
    const begins = schedule(batch, [Lan.note, Lan.onePnManual]);
    if (!begins) return;
    const busy = stillAtLastStart().filter(({ macaddr }) => !goingOn.includes(macaddr));
    if (busy.length) void askToStopFirst(busy, goingOn);
    else saveAndStart(batch, begins, place);
  });

/**
 * Devices without a tick that still water from the last start, or wait for their turn. As soon as the batch is saved
 * without them, "Stop" doesn't find them any more.
 */
const stillAtLastStart = (): EndDeviceRecord[] =>
  batchRows.value
    .filter(({ use }) => !use)
    .map(({ gateway, device }) => deviceOf(gateway, device)!)
    .filter((device) => watersFor(batchPage, device));

/** Asks whether to turn these devices off first. After "No" the batch starts, too; without an answer it doesn't. */
async function askToStopFirst(busy: EndDeviceRecord[], goingOn: string[]): Promise<void> {
  const ids = busy.map(({ macaddr }) => macaddr);
  const text = textNaming(busy, words.lastStartGoesOn);
  const buttons = [
    { text: Lan.no, result: false },
    { text: Lan.yes, result: true, confirm: true },
  ];
  const isWanted = await notice({ title: Lan.note, text, tone: 'plain', buttons }).closed;
  if (isWanted === undefined || (isWanted && !(await whileCovered(areStopped(ids))))) return;
  startFromPage(isWanted ? goingOn : [...goingOn, ...ids]);
}

/** Orders devices to stop. False if an order failed; the user has read why. */
const areStopped = async (ids: string[]): Promise<boolean> =>
  (await stopEach(ids)) && !stillAtLastStart().some(({ macaddr }) => ids.includes(macaddr));

/**
 * Devices that have become master valves since the batch was saved. They stop taking part: nobody could take their ticks
 * away on the page, and a shortcut would be refused for good.
 */
const rowsOfMasterValves = (): BatchRow[] =>
  leftOutOfBatch.value
    .filter(({ device }) => isMasterValve(device))
    .map((at) => ({ ...batchRow(at, batchPage.number), use: false }));

/** Saves and starts a batch, unless the user is told what is wrong with it. */
export function startBatch(batch: Batch, noDevice: [title: string, text: string], place: Placing): void {
  const begins = schedule(batch, noDevice);
  if (begins) saveAndStart(batch, begins, place);
}

/**
 * Saves a batch, and when each row begins. The server knows the devices by their positions, which `place` marks as up to
 * date.
 */
function saveAndStart(batch: Batch, begins: Map<BatchRow, WallTime>, place: Placing): void {
  const { rows } = batch;
  const [first] = begins.keys();
  const saved = (row: BatchRow) => savedRow(row, row === first, begins.get(row));
  const dataSet = gateways.value.flatMap(({ macaddr, pendravel = [] }, gIndex): ChainDataSet[] => {
    const rowsHere = rows.filter((row) => row.gateway === macaddr);
    const pnIndex = rowsHere.map(({ device }) => place(pendravel.findIndex((one) => one.macaddr === device)));
    return rowsHere.length
      ? [{ gIndex: place(gIndex), gMacaddr: macaddr, chainMode: rowsHere.map(saved), pnIndex }]
      : [];
  });
  const turns = new Map([...begins.keys()].map((row) => [row.device, saved(row)]));
  startWhenSaved(batch, { sent: save(batch, dataSet), turns, button: batch.button });
}

function save({ scope, number, names }: Batch, dataSet: ChainDataSet[]): Sent {
  const fields = { chainIdx: number, chainName: names, chainSCone: hasShortcut(scope, number), ...userFields() };
  if (scope === ALL_GATEWAYS) return sendSocketCmd('saveAllChainMode', { dataSet, ...fields }, { periods: 2 });
  const [{ gMacaddr, chainMode, pnIndex }] = dataSet;
  return sendSocketCmd('saveChainMode', { gMacaddr, chainMode, pnIndex, ...fields });
}

/**
 * Checks a batch, and works out when each row that takes part begins, on its own gateway's clock. Undefined if the user
 * was told what is wrong; `noDevice` tells him that no device takes part.
 */
function schedule(
  { scope, rows }: Batch,
  noDevice: [title: string, text: string],
): Map<BatchRow, WallTime> | undefined {
  const gateway = gatewayOf(scope);
  if (gateway && refused(gatewayOfflineOrUnsynced(gateway))) return undefined;
  const begins = new Map<BatchRow, WallTime>();
  const moment = Date.now();
  let pulses = 0;
  let last: { end: WallTime; now: WallTime } | undefined;
  for (const row of rows.filter(({ use }) => use)) {
    const at = { gateway: gatewayOf(row.gateway)!, device: deviceOf(row.gateway, row.device)! };
    const now = gatewayTime(at.gateway, moment);
    if (refusesDevice(at) || refused(holdsUpBatch(at.gateway)) || refusesRow(at, row, pulses)) return undefined;
    if (now === undefined) return void refused(refuseIf(true, Lan.note, words.clockUnknown));
    const begin = rowBegin(row, now, last && plus(last.end, zoneShift(last.now, now)));
    if (begin === undefined) {
      return void refused(refuseIf(true, Lan.chainErr1, Lan.chainErr2 + Lan.chain6 + Lan.chainErr3));
    }
    begins.set(row, begin);
    pulses += slotsTaken(row);
    last = { end: rowEnd(row, begin), now };
  }
  return refused(refuseIf(!begins.size, ...noDevice), ownerNotFollowed) ? undefined : begins;
}

/** A device may have gone out of reach, or become a master valve, since it was chosen. */
const refusesDevice = (at: DeviceAt): boolean =>
  refusesToOpen(at, { isOneOfMany: true }) ||
  refused(refuseIf(isMasterValve(at.device), Lan.errorTitle, `${at.device.name}: ${Lan.testErr9}`));

/** The difference between the time zones of two gateways, without the seconds by which their clocks differ. */
const zoneShift = (from: WallTime, to: WallTime): number => Math.round((to - from) / MINUTE) * MINUTE;
