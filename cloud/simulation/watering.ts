import { msgFmt, valveController, wFlag } from '../../src/protocol/device-types.ts';
import { bareId } from '../../src/protocol/ids.ts';
import type { EndDeviceRecord, GatewayRecord, RunFields } from '../../src/protocol/records.ts';
import type { WateringReport } from '../../src/protocol/reports.ts';
import { isConnected, outletsOf, type DeviceAt } from '../find.ts';
import { onGateway } from '../home-network/unshared-plans.ts';
import { idle } from '../records.ts';
import { push } from '../server/phones.ts';
import type { World } from '../world.ts';
import { checkFlow } from './faults.ts';
import { gatewayStamp } from './gateway-time.ts';
import { logWatering, notify } from './logbook.ts';
import type { Piece } from './pieces.ts';
import { isInstantOn, returnToPlan } from './return-to-plan.ts';

/** mL/min through every flow meter. */
const FLOW = 3200;
const FLOW_MEASURED_AFTER = 5_000;
const FLOW_SETTLES_AFTER = 60_000;
const REPORT_EVERY = 60_000;

export interface Run {
  at: DeviceAt;
  by: 'app' | 'plan' | 'button';
  /** What is still to do, the open piece first. */
  pieces: Piece[];
  /** When the valve opened; none while it is closed. */
  opened?: number;
  /** Seconds and mL of the pieces that are over. */
  seconds: number;
  volume: number;
  /** Calls off the next step. */
  callOff: () => void;
}

const runs = new WeakMap<EndDeviceRecord, Run>();
/** What a sleeping device has yet to hear, to be called off by the next command. */
const unheard = new WeakMap<EndDeviceRecord, () => void>();
/** Those that are to return to their plan once they have heard of a stop. */
const stopping = new WeakSet<EndDeviceRecord>();
/** The orders of a start that is still to come. */
const orders = new WeakMap<EndDeviceRecord, object>();

/**
 * Waters in one or more pieces, with all reports that a real device sends. What the app asks for begins when the device
 * has heard it, or at the time `start` if that is later; plan and button open the valve at once.
 */
export function startWatering(at: DeviceAt, pieces: Piece[], by: Run['by'], start = 0): void {
  const begin = () => {
    if (by === 'app') orders.delete(at.device);
    // Between two pulses no valve closes, so nobody hears of it.
    if (runs.get(at.device)?.opened === undefined) runs.get(at.device)?.callOff();
    else endRun(at, by === 'app');
    const run: Run = { at, by, pieces: [...pieces], seconds: 0, volume: 0, callOff: () => undefined };
    runs.set(at.device, run);
    notify(at, '1', 'Watering started', `${at.device.name} started watering.`);
    openValve(run, true);
  };
  if (by !== 'app') return begin();
  onceHeard(at, begin, start);
  orders.set(at.device, pieces);
}

/** Stops the device once it has heard of it; after an instant watering it returns to its plan. */
export function stopWatering(at: DeviceAt, isInPlan = false): void {
  const wasInstant = isInPlan || isInstantOn(at.device) || stopping.has(at.device);
  onceHeard(at, () => {
    if (!endRun(at)) report(at, 'wateringOff', { ...idle, isFakeOff: 0 });
    stopping.delete(at.device);
    if (wasInstant) returnToPlan(at);
  });
  if (wasInstant) stopping.add(at.device);
}

/** Its instant watering goes on until it has heard of the stop. */
export const isStopping = (device: EndDeviceRecord): boolean => stopping.has(device);

/** A device has got a plan to keep to: what it was told to water by hand ends once it has heard of it. */
export function endInstantWatering(at: DeviceAt): void {
  onceHeard(at, () => {
    if (runs.get(at.device)?.by === 'app') endRun(at);
  });
}

/** Ends what the device's own button has started; what the device was told to do stays. */
export function stopButtonWatering(at: DeviceAt): void {
  at.world.clock.after(sleepTimeOf(at.world, at.gateway), () => {
    if (runs.get(at.device)?.by === 'button') endRun(at);
  });
}

/** Whether water flows, also where no server hears of it. */
export const isValveOpen = (device: EndDeviceRecord): boolean => runs.get(device)?.opened !== undefined;

/** The watering that a device is at, and the order of one that is still to begin. */
export const wateringOf = (device: EndDeviceRecord) => ({ run: runs.get(device), order: orders.get(device) });

/** Milliseconds until a sleeping device hears a command. */
export const sleepTimeOf = ({ sleepTime }: World, { tsd }: GatewayRecord): number =>
  sleepTime ?? (tsd === 'P' ? 5_000 : 15_000);

function onceHeard({ world, gateway, device }: DeviceAt, action: () => void, start = 0): void {
  unheard.get(device)?.();
  stopping.delete(device);
  orders.delete(device);
  unheard.set(device, world.clock.at(Math.max(start, world.clock.now() + sleepTimeOf(world, gateway)), action));
}

function openValve(run: Run, first = false): void {
  const { at, by } = run;
  const opened = (run.opened = at.world.clock.now());
  if (by === 'app') onGateway(at.device).manualMode[0].action = true;
  const rpt1 = first && valveController.has(at.device.tType ?? 0);
  reportRun(run, 'wateringOn', { ...progress(run), isFakeOff: 0, ecoW: 0 }, { rpt1 });
  at.world.clock.after(FLOW_MEASURED_AFTER, () => {
    if (run.opened === opened && flowOf(at.device)) report(at, 'flowMeterValue', { vel: flowOf(at.device) });
  });
  at.world.clock.after(at.device.pDelay || FLOW_SETTLES_AFTER, () => {
    if (run.opened === opened && flowOf(at.device)) checkFlow(at, flowOf(at.device), () => stopWatering(at));
  });
  openMasters(run);
  awaitNext(run);
}

/** The next report, or the end of the piece. */
function awaitNext(run: Run): void {
  const { clock } = run.at.world;
  const end = run.opened! + lengthOf(run.pieces[0], flowOf(run.at.device)) * 1000;
  const next = Math.min(end, clock.now() + REPORT_EVERY);
  run.callOff = clock.at(next, () => {
    if (next === end) return closeValve(run);
    reportRun(run, 'wateringOn', { ...progress(run), isFakeOff: 0 });
    awaitNext(run);
  });
}

function closeValve(run: Run): void {
  addUp(run);
  const { pause = 0, eco = false } = run.pieces.shift()!;
  if (run.pieces.length) return rest(run, pause, eco);
  endRun(run.at);
  // Another order may wait for its start.
  if (run.by === 'app' && !orders.has(run.at.device)) returnToPlan(run.at);
}

function rest(run: Run, pause: number, eco: boolean): void {
  const { world, gateway } = run.at;
  const end = world.clock.now() + pause * 1000;
  const ecoW = eco ? gatewayStamp(world, gateway, end) : 0;
  const length = eco ? { ecoFlag: 1, ecoSuspend: Math.floor(pause / 60), ecoSuspendS: pause % 60 } : { ecoFlag: 0 };
  reportRun(run, 'wateringOff', { ...idle, isFakeOff: run.by === 'app' ? 1 : 0 }, length);
  if (eco) report(run.at, 'ecoWaitTimeStamp', { ecoW });
  run.callOff = world.clock.at(end, () => openValve(run));
}

/** Ends what the device does; tells whether it did anything. Its record may be that of the next watering already. */
function endRun(at: DeviceAt, isReplaced = false): boolean {
  const { device } = at;
  const run = runs.get(device);
  if (!run) return false;
  run.callOff();
  addUp(run);
  runs.delete(device);
  if (run.by === 'app' && !isReplaced)
    Object.assign(onGateway(device).manualMode[0], { action: orders.has(device), duration: 0 });
  reportRun(run, 'wateringOff', { ...idle, isFakeOff: 0 }, { vol: run.volume });
  logWatering(at, run.seconds, run.volume);
  notify(at, '2', 'Watering ended', `${device.name} stopped watering.`);
  useBattery(at);
  closeMasters(at);
  return true;
}

/** Master valves open and close by themselves, so long before or after their zone valve; none opens before it here. */
function openMasters({ at, pieces: [piece], opened }: Run): void {
  for (const master of mastersOf(at)) {
    const { opGap = 0, clGap = 0 } = master.device;
    const delay = Math.max(0, opGap);
    const seconds = lengthOf(piece, flowOf(at.device)) + clGap - delay;
    at.world.clock.after(delay * 1000, () => {
      const isStillOpen = runs.get(at.device)?.opened === opened;
      if (isStillOpen && seconds > secondsLeft(master)) startWatering(master, [{ seconds, openEnded: true }], 'plan');
    });
  }
}

/** A zone valve that was stopped takes its master valves with it, unless they serve another one. */
function closeMasters(at: DeviceAt): void {
  for (const master of mastersOf(at)) {
    at.world.clock.after(Math.max(0, master.device.clGap ?? 0) * 1000, () => {
      const zoneValves = at.gateway.pendravel!.filter(({ macaddr }) => master.device.slaveV?.includes(macaddr));
      if (!zoneValves.some((device) => runs.get(device)?.opened)) endRun(master);
    });
  }
}

const mastersOf = ({ device: { macaddr }, ...at }: DeviceAt): DeviceAt[] =>
  (at.gateway.pendravel ?? [])
    .filter(({ currentMode, slaveV }) => currentMode === 'Z' && slaveV?.includes(macaddr))
    .map((device) => ({ ...at, device }));

function secondsLeft({ device }: DeviceAt): number {
  const run = runs.get(device);
  return run?.opened === undefined ? 0 : run.pieces[0].seconds - secondsOpen(run);
}

/** Counts the open piece, and closes it. */
function addUp(run: Run): void {
  if (run.opened === undefined) return;
  const seconds = secondsOpen(run);
  run.seconds += seconds;
  run.volume += volumeIn(seconds, flowOf(run.at.device));
  run.opened = undefined;
}

/** The live fields while the valve is open. */
function progress(run: Run): Partial<RunFields> {
  const [{ seconds, volume, openEnded }] = run.pieces;
  const passed = secondsOpen(run);
  const vel = flowOf(run.at.device);
  const flow = { vel, vol: volumeIn(passed, vel), volExp: volume ?? 0 };
  if (openEnded || volume) {
    const count = volume ? wFlag.WATERING_VOL : wFlag.WATERING_DUR;
    return { ...minutes('onDuration', 'onDurSec', passed), total: -1, totalSec: 0, wFlag: count, ...flow };
  }
  const left = minutes('onDuration', 'onDurSec', seconds - passed);
  return { ...left, ...minutes('total', 'totalSec', seconds), wFlag: wFlag.WATERING_DUR, ...flow };
}

const minutes = (minuteField: string, secondField: string, seconds: number): Partial<RunFields> => ({
  [minuteField]: Math.floor(seconds / 60),
  [secondField]: seconds % 60,
});

const secondsOpen = ({ at, opened }: Run): number => Math.round((at.world.clock.now() - opened!) / 1000);
const flowOf = ({ fms }: EndDeviceRecord): number => (fms === 'on' ? FLOW : 0);
const volumeIn = (seconds: number, flow: number): number => Math.round((seconds * flow) / 60);

/** Without a flow meter only the fail-safe time ends a watering by volume. */
const lengthOf = ({ seconds, volume }: Piece, flow: number): number =>
  volume && flow ? Math.min(seconds, Math.ceil((volume / flow) * 60)) : seconds;

const reportRun = (
  { at, by }: Run,
  event: 'wateringOn' | 'wateringOff',
  state: Partial<RunFields>,
  more: Partial<WateringReport> = {},
): void => report(at, event, state, { trig: by === 'button' ? 1 : 0, ...more });

/** Keeps the live fields and tells the phones; nobody hears of a device without contact. */
function report(
  at: DeviceAt,
  event: 'wateringOn' | 'wateringOff' | 'flowMeterValue' | 'ecoWaitTimeStamp',
  state: Partial<RunFields>,
  more: Partial<WateringReport> = {},
): void {
  if (!isConnected(at)) return;
  const { world, owner, gateway, device } = at;
  const isOfRun = event === 'wateringOn' || event === 'wateringOff';
  Object.assign(device, state, isOfRun && { onStamp: world.clock.now() });
  const msgF = msgFmt.FMT_2;
  push(owner, event, { gId: gateway.macaddr, tId: device.macaddr, msgF, ...state, ...more });
}

function useBattery(at: DeviceAt): void {
  const { owner, gateway, device } = at;
  const battery = device.battery - 1;
  for (const outlet of outletsOf(gateway, device.macaddr)) outlet.battery = battery;
  const tId = bareId(device.macaddr);
  if (isConnected(at)) push(owner, 'battery', { gId: gateway.macaddr, tId, t: device.tType ?? 0, battery });
}
