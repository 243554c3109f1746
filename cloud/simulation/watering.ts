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
import { hasMode, isInstantOn, returnToPlan } from './return-to-plan.ts';

/** mL/min through every flow meter. */
const FLOW = 3200;
const FLOW_MEASURED_AFTER = 5_000;
const FLOW_SETTLES_AFTER = 60_000;
const REPORT_EVERY = 60_000;

interface Run {
  at: DeviceAt;
  by: 'app' | 'plan' | 'button' | 'zone valve';
  /** The pieces that are not over yet, the present one first. */
  pieces: Piece[];
  /** When the valve opened; undefined while it is closed. */
  opened?: number;
  /** Seconds and mL of the pieces that are over. */
  seconds: number;
  volume: number;
  /** Cancels the next step. */
  callOff: () => void;
}

/**
 * The last order to a device, until it is carried out: a device hears it only when it wakes up, and a start may be
 * later still.
 */
interface Order {
  /** 'return' leads back to the plan that the watering has interrupted, 'stop' doesn't. */
  to: 'start' | 'return' | 'stop';
  callOff: () => void;
}

/** What a device is doing, as far as its record doesn't tell. */
interface Activity {
  run?: Run;
  order?: Order;
}

const activities = new WeakMap<EndDeviceRecord, Activity>();

function activityOf(device: EndDeviceRecord): Activity {
  const activity = activities.get(device) ?? {};
  activities.set(device, activity);
  return activity;
}

/**
 * Waters in one or more pieces, with all reports that a real device sends. A watering from the app begins when the
 * device has heard of it, or at the time `start` if that is later. A plan or the button open the valve at once.
 */
export function startWatering(at: DeviceAt, pieces: Piece[], by: Run['by'], start = 0): void {
  const begin = () => {
    // If the old watering is in a pause, its valve is closed already, and no end is reported.
    endRun(at, isValveOpen(at.device));
    const run: Run = { at, by, pieces: [...pieces], seconds: 0, volume: 0, callOff: () => undefined };
    activityOf(at.device).run = run;
    notify(at, '1', 'Watering started', `${at.device.name} started watering.`);
    openValve(run, true);
  };
  if (by === 'app') give(at, 'start', begin, start);
  else begin();
}

/**
 * Turns the device off. If an instant watering had interrupted a plan, or the device has just returned to its plan, it
 * keeps to that afterwards.
 */
export function stopWatering(at: DeviceAt): void {
  const leadsBack = isInterrupted(at.device) || hasMode(at.device);
  give(at, leadsBack ? 'return' : 'stop', () => {
    if (!endRun(at)) report(at, 'wateringOff', { ...idle, isFakeOff: 0 });
    if (leadsBack) returnToPlan(at);
  });
}

/**
 * Ends an instant watering, also one that has yet to begin, because the device gets a plan or another mode to keep to.
 */
export function endInstantWatering(at: DeviceAt): void {
  const { run, order } = activityOf(at.device);
  order?.callOff();
  if (run?.by === 'app' || isStop(order)) endWatering(at);
}

/** Ends the present watering once the device has heard of it. Other orders stay. */
export function endWatering(at: DeviceAt): void {
  const { run } = activityOf(at.device);
  if (!run) return;
  at.world.clock.after(sleepTimeOf(at.world, at.gateway), () => {
    if (activityOf(at.device).run === run) finish(run);
  });
}

/** Whether an instant watering keeps the device from its plan. It does so until the device has heard of the stop. */
export const isInterrupted = (device: EndDeviceRecord): boolean =>
  isInstantOn(device) || activityOf(device).order?.to === 'return';

/** Whether water flows, even if the server doesn't know it. */
export const isValveOpen = (device: EndDeviceRecord): boolean => activityOf(device).run?.opened !== undefined;

/** The watering that a device is at, and the order of one that is still to begin. */
export function wateringOf(device: EndDeviceRecord): { run?: Run; order?: object } {
  const { run, order } = activityOf(device);
  return { run, order: order?.to === 'start' ? order : undefined };
}

/** A device that waters has gone to this gateway, which reports it from now on. */
export function followDevice(gateway: GatewayRecord, device: object): void {
  const run = activities.get(device as EndDeviceRecord)?.run;
  if (run) run.at = { ...run.at, gateway };
}

/** Milliseconds until a sleeping device hears a command. */
export const sleepTimeOf = ({ sleepTime }: World, { tsd }: GatewayRecord): number =>
  sleepTime ?? (tsd === 'P' ? 5_000 : 15_000);

/** Gives an order to a device, in place of the one before. But if that was a stop, the watering ends all the same. */
function give(at: DeviceAt, to: Order['to'], action: () => void, start = 0): void {
  const { world, gateway, device } = at;
  const activity = activityOf(device);
  const before = activity.order;
  before?.callOff();
  const forget = () => (activity.order = undefined);
  const cancel = world.clock.at(Math.max(start, world.clock.now() + sleepTimeOf(world, gateway)), () => {
    forget();
    action();
  });
  activity.order = { to, callOff: () => (cancel(), forget()) };
  if (isStop(before)) endWatering(at);
}

const isStop = (order: Order | undefined): boolean => !!order && order.to !== 'start';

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
    if (run.opened === opened && flowOf(at.device)) checkFlow(at, flowOf(at.device), () => endWatering(at));
  });
  openMasters(run);
  awaitNext(run);
}

/** Waits for the next report, or for the end of the piece. */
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
  if (run.pieces.length) rest(run, pause, eco);
  else finish(run);
}

/** After an instant watering the device returns to its plan, unless it has an order that says what comes next. */
function finish({ at, by }: Run): void {
  endRun(at);
  if (by === 'app' && !activityOf(at.device).order) returnToPlan(at);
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

/** Ends the present watering. False if there is none. */
function endRun(at: DeviceAt, isReported = true): boolean {
  const { device } = at;
  const activity = activityOf(device);
  const { run, order } = activity;
  if (!run) return false;
  run.callOff();
  addUp(run);
  activity.run = undefined;
  if (isReported) {
    if (run.by === 'app') onGateway(device).manualMode[0].action = order?.to === 'start';
    // With this report the server loses the duration, also that of a new order that still waits: the phones send it
    // again.
    if (run.by === 'app' && isConnected(at)) device.manualMode[0].duration = 0;
    reportRun(run, 'wateringOff', { ...idle, isFakeOff: 0 }, { vol: run.volume });
  }
  logWatering(at, run.seconds, run.volume);
  notify(at, '2', 'Watering ended', `${device.name} stopped watering.`);
  useBattery(at);
  return true;
}

/**
 * Opens the master valves of a zone valve, with their delay, and lets them close by themselves. Here none opens before
 * its zone valve.
 */
function openMasters({ at, pieces: [piece], opened }: Run): void {
  for (const master of mastersOf(at)) {
    const { opGap = 0, clGap = 0 } = master.device;
    const delay = Math.max(0, opGap);
    const seconds = lengthOf(piece, flowOf(at.device)) + clGap - delay;
    at.world.clock.after(delay * 1000, () => {
      const { currentMode, slaveV } = master.device;
      const isStillMaster = currentMode === 'Z' && slaveV?.includes(at.device.macaddr);
      const isDue = isStillMaster && activityOf(at.device).run?.opened === opened;
      if (isDue && seconds > secondsLeft(master)) startWatering(master, [{ seconds, openEnded: true }], 'zone valve');
    });
  }
}

/**
 * Shuts a master valve that a zone valve has opened, once no zone valve of it is open, whatever it was told meanwhile.
 */
export function closeIdleMaster(at: DeviceAt): void {
  const { gateway, device, world } = at;
  world.clock.after(Math.max(0, device.clGap ?? 0) * 1000, () => {
    const zoneValves = gateway.pendravel!.filter(({ macaddr }) => device.slaveV?.includes(macaddr));
    if (activityOf(device).run?.by === 'zone valve' && !zoneValves.some(isValveOpen)) endRun(at);
  });
}

/** The master valves of a device, also those that have another mode at present. */
const mastersOf = ({ device: { macaddr }, ...at }: DeviceAt): DeviceAt[] =>
  (at.gateway.pendravel ?? []).filter(({ slaveV }) => slaveV?.includes(macaddr)).map((device) => ({ ...at, device }));

function secondsLeft({ device }: DeviceAt): number {
  const { run } = activityOf(device);
  return run?.opened === undefined ? 0 : run.pieces[0].seconds - secondsOpen(run);
}

/** Counts the open piece, and closes it. */
function addUp(run: Run): void {
  if (run.opened === undefined) return;
  const seconds = secondsOpen(run);
  run.seconds += seconds;
  run.volume += volumeIn(seconds, flowOf(run.at.device));
  run.opened = undefined;
  mastersOf(run.at).forEach(closeIdleMaster);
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

/** The length of a piece in seconds. Without a flow meter only the fail-safe time ends a watering by volume. */
const lengthOf = ({ seconds, volume }: Piece, flow: number): number =>
  volume && flow ? Math.min(seconds, Math.ceil((volume / flow) * 60)) : seconds;

const reportRun = (
  { at, by }: Run,
  event: 'wateringOn' | 'wateringOff',
  state: Partial<RunFields>,
  more: Partial<WateringReport> = {},
): void => report(at, event, state, { trig: by === 'button' ? 1 : 0, ...more });

/** Stores the live fields and tells the phones, but only if the gateway is in contact with the device. */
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
