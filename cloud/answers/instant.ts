import type { Commands } from '../../src/protocol/commands.ts';
import { secondsCapable } from '../../src/protocol/device-types.ts';
import type { EndDeviceRecord, InstantModeRecord, InstantRun, PreviousMode } from '../../src/protocol/records.ts';
import { findDevice, needOnline, type DeviceAt } from '../find.ts';
import { unsharedPlans } from '../home-network/unshared-plans.ts';
import { toAll, type Caller } from '../server/phones.ts';
import { partsOf, timeOf } from '../simulation/gateway-time.ts';
import { instantPieces } from '../simulation/pieces.ts';
import { hasMode } from '../simulation/return-to-plan.ts';
import { endWatering, isInterrupted, startWatering, stopWatering } from '../simulation/watering.ts';
import { need, Refusal, type Answers } from './answer.ts';

type Order = Commands['activateManualMode'];

/** Watering at once by time, by volume or in several runs, and its end. */
export const instant = {
  activateManualMode(order, who) {
    const at = reachableDevice(who, order);
    need(!order.action || ('volExp' in order ? isVolume(order, at) : isDuration(order, at)));
    const mode = recordOf(order, at);
    if (!order.action) stopWatering(at);
    // Only an order that ends a pause from the home network leaves this out.
    const resumes = order.action && !('wType' in order) && at.device.susFlag;
    keepInstant(who, at, mode, { doBackSwitch: 'doBackSwitch' in order && order.doBackSwitch, resumes });
    // A paused device doesn't go back to its plan by itself.
    if ('susMode' in order) Object.assign(at.device, { susFlag: true, susMode: order.susMode, doBack: false });
    if (!order.action) return;
    const start = 'Y' in order ? timeOf(at.gateway, order) : 0;
    startWatering(at, instantPieces(mode, [], 'volU' in order ? order.volU : 'L'), 'app', start);
  },

  activateMultiInstant({ multiInst, duration, ...address }, who) {
    const at = reachableDevice(who, address);
    const last = multiInst.length - 1;
    need(last >= 1 && last < 6 && multiInst.every(({ dur, off = 0 }, i) => isTime(dur) && (i === last || isTime(off))));
    const now = partsOf(at.gateway, at.world.clock.now());
    const mode: InstantModeRecord = { ...now, action: true, duration, wType: 'd', multi: true };
    keepInstant(who, at, mode, { runs: multiInst });
    startWatering(at, instantPieces(mode, multiInst), 'app');
  },

  rmtManualOff({ gId, tId }, who) {
    endWatering(reachableDevice(who, { gId, tId }));
    toAll(who, 'rmtManualOff-res', { result: 'Succeed' });
  },
} satisfies Answers;

/** The device that a command is for, if it can hear it. */
export function reachableDevice(who: Caller, address: { gId: string; tId: string }): DeviceAt {
  const at = findDevice(who, address);
  needOnline(at.gateway);
  if (at.device.status !== 'Connected') throw new Refusal('tOffline', 'The device is not connected.');
  return at;
}

/** The new record of the instant watering. An order to stop keeps the settings of the last watering. */
function recordOf(order: Order, { world, gateway, device }: DeviceAt): InstantModeRecord {
  const before: Partial<InstantModeRecord> = order.action
    ? { wType: 'd', multi: false }
    : { ...device.manualMode[0], eco: false };
  const told = Object.entries(order).filter(([field]) => recorded.has(field));
  const now = partsOf(gateway, world.clock.now());
  return { ...before, action: order.action, duration: 0, ...now, ...Object.fromEntries(told) };
}

const recorded: ReadonlySet<string> = new Set<keyof InstantModeRecord>([
  ...(['duration', 'Y', 'X', 'Z', 'H', 'M', 'wType', 'volExp', 'fsDur'] as const),
  ...(['eco', 'ecoOn', 'ecoOff', 'ecoOnS', 'ecoOffS'] as const),
]);

/**
 * Puts the device into instant mode, and tells all phones. Afterwards the device returns to the mode that it has now.
 */
export function keepInstant(
  who: Caller,
  { gateway, device }: DeviceAt,
  mode: InstantModeRecord,
  { runs, doBackSwitch = true, resumes }: { runs?: InstantRun[]; doBackSwitch?: boolean; resumes?: boolean } = {},
): void {
  unsharedPlans.delete(device);
  // An order to stop may interrupt a plan, too: the device may have returned to it before the phone knew.
  const interrupts = hasMode(device) || (mode.action && !isInterrupted(device) && !resumes);
  if (interrupts) device.prevMode = modeToReturnTo(device);
  Object.assign(device, { currentMode: 'M', manualMode: [mode], ecoW: 0, susFlag: false });
  if (doBackSwitch) Object.assign(device, { doBack: true, doBackSwitch });
  if (runs) device.multiInst = runs;
  if (device.pausedMode !== 'I') for (const plan of device.intervalMode) plan.act = false;
  toAll(who, 'activateManualMode-res', {
    result: 'Succeed',
    gMacaddr: gateway.macaddr,
    tMacaddr: device.macaddr,
    manualMode: { ...mode, ...(doBackSwitch && { doBackSwitch }) },
    multiInst: runs,
  });
}

function modeToReturnTo({ currentMode, intervalMode }: EndDeviceRecord): PreviousMode {
  if (currentMode !== 'I') return currentMode;
  return ['I', ...intervalMode.flatMap(({ act }, index) => (act || intervalMode.length === 1 ? index : []))].join(
    ',',
  ) as PreviousMode;
}

function isDuration(order: Extract<Order, { duration: number }>, { device }: DeviceAt): boolean {
  const seconds = Math.round((order.duration % 1) * 100);
  const hasPulses = !('eco' in order && order.eco) || !!(order.ecoOn || order.ecoOnS);
  const fits = seconds === 0 || (seconds < 60 && secondsCapable.has(device.tType ?? 0));
  return order.duration > 0 && order.duration < 1440 && fits && hasPulses;
}

const isVolume = ({ volExp, fsDur }: Extract<Order, { volExp: number }>, { device }: DeviceAt): boolean =>
  volExp > 0 && isTime(fsDur) && device.fms === 'on';

/** Whole minutes within a day. */
const isTime = (minutes: number): boolean => Number.isInteger(minutes) && minutes >= 1 && minutes < 1440;
