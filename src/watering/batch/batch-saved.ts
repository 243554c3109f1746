import type { Sent } from '@/app/link/commands';
import { changeByPosition, fetchTree } from '@/app/link/link';
import { tellRefusal } from '@/app/link/refusals';
import { markWhenDone } from '@/app/screen/done-mark';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp } from '@/app/screen/pop-ups';
import { roundToHundredths } from '@/app/values/rounding';
import { refusesToOpen } from '@/plans/checks/valve-opening';
import { sendPaced } from '@/plans/stored/paced-commands';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { Told } from '@/protocol/place';
import type { ChainDataSet, ChainRow } from '@/protocol/records';
import { account, gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { sendInstant, type InstantOrder } from '@/watering/instant/instant-order';
import { closeBatch } from './batch-page';
import { ALL_GATEWAYS, batchKey, withEntry, type BatchId } from './batch-plans';

interface Start {
  /** The command that saves the batch: the start waits for its answer. */
  sent: Sent;
  /** The rows that take part, by the ID of their device and in their order. */
  turns: Map<string, ChainRow>;
  button: string;
}

/** If saving takes more than so many ms, the batch doesn't start any more: the user may have put the phone away. */
const LATEST_START = 25_000;

/** By batch: the latest start that waits for the save, so that it waters once, and as the user last wanted it. */
const starts = mainState((): { waiting: Map<string, Start & { latest: number }> } => ({ waiting: new Map() }));

/** Starts a batch as soon as the server has saved it. */
export const startWhenSaved = (batch: BatchId, start: Start): void =>
  void starts.waiting.set(batchKey(batch), { ...start, latest: Date.now() + LATEST_START });

/** Forgets a start that still waits for its batch to be saved. After a stop, a late answer must open no valve. */
export const callOffStart = (batch: BatchId): void => void starts.waiting.delete(batchKey(batch));

/** The same for one device, after the user has turned that off. */
export function callOffTurn(device: string): void {
  for (const { turns } of starts.waiting.values()) turns.delete(device);
}

export function onSaveChainModeRes(reply: ServerEvents['saveChainMode-res'], sent?: Sent<'saveChainMode'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, chainIdx, chainName, chainSCone } = reply;
  const gateway = gatewayOf(gMacaddr);
  // The answer to another phone may lack the batch: then the device list has it, and "Stop" needs its rows.
  if (!gateway) return fetchTree();
  changeByPosition(sent, () => {
    change(gateway, { chainIdx, chainName, chainSC: withEntry(gateway.chainSC, chainIdx, chainSCone) });
    keepRows(reply, chainIdx);
  });
  if (sent) void startSaved({ scope: gMacaddr, number: chainIdx }, sent);
}

export function onSaveAllChainModeRes(
  reply: ServerEvents['saveAllChainMode-res'],
  sent?: Sent<'saveAllChainMode'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { dataSet, chainIdx, chainName } = reply;
  if (!dataSet) return fetchTree();
  changeByPosition(sent, () => {
    change(account.value, { chainIdx, chainName });
    for (const set of dataSet) keepRows(set, chainIdx);
  });
  if (sent) void startSaved({ scope: ALL_GATEWAYS, number: chainIdx }, sent);
}

function keepRows({ gMacaddr, chainMode, pnIndex }: Told<Omit<ChainDataSet, 'gIndex'>>, number: number): void {
  pnIndex.forEach((position, index) => {
    const device = gatewayOf(gMacaddr)?.pendravel?.[position];
    if (device) device.chainMode = withEntry(device.chainMode, number, chainMode[index]);
  });
}

async function startSaved(batch: BatchId, sent: Sent): Promise<void> {
  const start = starts.waiting.get(batchKey(batch));
  if (start?.sent !== sent) return;
  callOffStart(batch);
  if (Date.now() > start.latest) return void errorPopUp(Lan.errorTitle, Lan.timeout);
  closeBatch(batch);
  const orders: Sent[] = [];
  const haveGone = await sendPaced([...start.turns.keys()], (at, options) => {
    // While the batch was saved, the device or its master valve may have gone out of reach.
    if (refusesToOpen(at, { isOneOfMany: true })) return;
    const order = orderOf(start.turns.get(at.device.macaddr)!);
    orders.push(sendInstant(at, order, options));
  });
  if (haveGone && orders.length === start.turns.size) markWhenDone(start.button, orders);
}

function orderOf({ dm = 0, ds = 0, eco, ecoOn, ecoOff, ecoOnS, ecoOffS, ...start }: ChainRow): InstantOrder {
  const { Y, X, Z, H, M } = start as Required<ChainRow>;
  return {
    action: true,
    duration: roundToHundredths(dm + ds / 100),
    Y,
    X,
    Z,
    H,
    M,
    eco: !!eco,
    ecoOn,
    ecoOff,
    ecoOnS,
    ecoOffS,
    doBackSwitch: true,
    susFlag: false,
    wType: 'd',
  };
}
