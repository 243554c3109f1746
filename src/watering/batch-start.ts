import { sendSocketCmd, type Sent } from '@/app/commands';
import { checkContractorStatus, gatewayNotReady, phoneOffline, refused, stopIf, type Guard } from '@/app/guards';
import { mainState } from '@/app/main-state';
import { closePanel } from '@/app/panels';
import { roundToTwo } from '@/app/values';
import { who } from '@/app/who';
import { tellRefusal } from '@/devices/failed-command';
import { linkStatus } from '@/devices/link-status';
import { sendPaced } from '@/plans/paced-commands';
import { keyOf, type DeviceAt } from '@/plans/place';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { BatchFields, ChainDataSet, ChainRow } from '@/protocol/records';
import { Lan, words } from '@/services/authentication';
import { gatewayTime } from '@/services/gateway-clock';
import { account, deviceOf, gatewayOf, gateways } from '@/services/nexora';
import { MINUTE, plus, type WallTime } from '@/services/wall-time';
import { pulsesIn, verifyChainInput } from './batch-check';
import { batchPage, batchRows } from './batch-page';
import { ALL_GATEWAYS, hasShortcut, holdsUpBatch, type BatchScope } from './batch-plans';
import { beginOf, chainRow, endOf, type BatchRow } from './batch-rows';

interface Batch {
  scope: BatchScope;
  number: number;
  names: string[];
  rows: BatchRow[];
}

/** A saved batch waters once, even if its answer comes after that of a second try. */
const state = mainState(() => ({ isAwaited: false }));

/** Saves the batch on the page; its devices then water one after the other. */
export function startChain(): void {
  startBatch({ ...batchPage, rows: batchRows.value }, [Lan.note, Lan.onePnManual]);
}

/** Saves a batch with the starts that its rows have from now on. `noDevice` tells the user that none takes part. */
export function startBatch({ scope, number, names, rows }: Batch, noDevice: [title: string, text: string]): void {
  const gateway = gatewayOf(scope);
  if (refused(phoneOffline) || (gateway && refused(gatewayNotReady(gateway)))) return;
  const begins = schedule(rows.filter(({ use }) => use));
  if (!begins || refused(stopIf(!begins.size, ...noDevice), checkContractorStatus)) return;

  const [first] = begins.keys();
  const inOrder = gateways.value.map(({ macaddr }) => rows.filter((row) => row.gateway === macaddr));
  const sets = inOrder.flatMap((own, gIndex): ChainDataSet[] => {
    const { macaddr, pendravel = [] } = gateways.value[gIndex];
    const chainMode = own.map((row) => chainRow(row, row === first, begins.get(row)));
    const pnIndex = own.map(({ device }) => pendravel.findIndex((one) => one.macaddr === device));
    return own.length ? [{ gIndex, gMacaddr: macaddr, chainMode, pnIndex }] : [];
  });
  const batch = { chainIdx: number, chainName: names, chainSCone: hasShortcut(scope, number), ...who() };
  const devices = inOrder.flat().map(({ device }) => device);
  state.isAwaited = true;
  if (scope === ALL_GATEWAYS) sendSocketCmd('saveAllChainMode', { dataSet: sets, ...batch }, { devices, units: 2 });
  else {
    const [{ gMacaddr, chainMode, pnIndex }] = sets;
    sendSocketCmd('saveChainMode', { gMacaddr, chainMode, pnIndex, ...batch }, { about: scope, devices });
  }
}

export function onSaveChainModeRes(reply: ServerEvents['saveChainMode-res'], sent?: Sent<'saveChainMode'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const own = takeOwn(sent);
  const saved = own?.payload ?? reply;
  const gateway = gatewayOf(saved.gMacaddr);
  if (!gateway) return;
  keepBatch(gateway, saved);
  gateway.chainSC = Object.assign([...(gateway.chainSC ?? [])], { [saved.chainIdx]: saved.chainSCone });
  finish(saved.chainIdx, [saved], own);
}

export function onSaveAllChainModeRes(
  reply: ServerEvents['saveAllChainMode-res'],
  sent?: Sent<'saveAllChainMode'>,
): void {
  if (reply.result !== 'Succeed') return void (sent && tellRefusal(reply));
  const own = takeOwn(sent);
  const saved = own?.payload ?? reply;
  if (!account.value || !saved.dataSet) return;
  keepBatch(account.value, saved);
  finish(saved.chainIdx, saved.dataSet, own);
}

/** When each row begins, on its own gateway's clock; nothing if the user was told what is wrong with one. */
function schedule(rows: BatchRow[]): Map<BatchRow, WallTime> | undefined {
  const begins = new Map<BatchRow, WallTime>();
  const moment = Date.now();
  let pulses = 0;
  let last: { end: WallTime; now: WallTime } | undefined;
  for (const row of rows) {
    const at = { gateway: gatewayOf(row.gateway)!, device: deviceOf(row.gateway, row.device)! };
    const now = gatewayTime(at.gateway, moment);
    if (refused(cantTakePart(at), holdsUpBatch(at.gateway), () => verifyChainInput(at, row, pulses))) return undefined;
    if (now === undefined) return void refused(stopIf(true, Lan.note, words.clockUnknown));
    const begin = beginOf(row, now, last && plus(last.end, zoneShift(last.now, now)));
    if (begin === undefined) {
      return void refused(stopIf(true, Lan.chainErr1, Lan.chainErr2 + Lan.chain6 + Lan.chainErr3));
    }
    begins.set(row, begin);
    pulses += pulsesIn(row);
    last = { end: endOf(row, begin), now };
  }
  return begins;
}

/** A device may have gone out of reach since it was chosen. */
function cantTakePart({ gateway, device }: DeviceAt): Guard {
  const isReached = linkStatus(device, gateway) === 'Connected';
  const reason = isReached ? Lan.testErr9 : Lan.testErr8;
  return stopIf(!isReached || device.currentMode === 'Z', Lan.errorTitle, `${device.name}: ${reason}`);
}

/** Between the clocks of two gateways; their seconds may differ a little without a meaning. */
const zoneShift = (from: WallTime, to: WallTime): number => Math.round((to - from) / MINUTE) * MINUTE;

function takeOwn<S extends Sent>(sent: S | undefined): S | undefined {
  if (!sent || !state.isAwaited) return undefined;
  state.isAwaited = false;
  return sent;
}

const keepBatch = (fields: BatchFields, { chainName, chainIdx }: BatchFields): void =>
  void Object.assign(fields, { chainName, chainIdx });

/** Keeps the rows of a batch with their devices, and has those water that this phone asked for. */
function finish(number: number, sets: Omit<ChainDataSet, 'gIndex'>[], own?: Sent): void {
  const ids = own?.devices ?? sets.flatMap(devicesOf);
  const rows = new Map(sets.flatMap(({ chainMode }) => chainMode).map((row, index) => [ids[index], row]));
  for (const device of gateways.value.flatMap(({ pendravel = [] }) => pendravel)) {
    const row = rows.get(device.macaddr);
    if (row) device.chainMode = Object.assign([...(device.chainMode ?? [])], { [number]: row });
  }
  if (!own) return;
  closePanel('chainWater');
  closePanel('allChainWater');
  const ticked = ids.filter((id) => id && rows.get(id)?.use) as string[];
  void sendPaced(ticked, (at, options) =>
    sendSocketCmd('activateManualMode', { ...keyOf(at), ...orderOf(rows.get(at.device.macaddr)!) }, options),
  );
}

/** Another phone's message names devices by their places. */
const devicesOf = ({ gMacaddr, pnIndex }: Omit<ChainDataSet, 'gIndex'>): (string | undefined)[] =>
  pnIndex.map((place) => gatewayOf(gMacaddr)?.pendravel?.[place]?.macaddr);

type Order = Omit<Extract<Commands['activateManualMode'], { Y: number }>, 'gId' | 'tId'>;

function orderOf({ dm = 0, ds = 0, eco, ecoOn, ecoOff, ecoOnS, ecoOffS, ...start }: ChainRow): Order {
  const { Y, X, Z, H, M } = start as Required<ChainRow>;
  return {
    ...{ action: true, duration: roundToTwo(dm + ds / 100), Y, X, Z, H, M },
    ...{ eco: !!eco, ecoOn, ecoOff, ecoOnS, ecoOffS },
    ...{ doBackSwitch: true, susFlag: false, wType: 'd' },
  };
}
