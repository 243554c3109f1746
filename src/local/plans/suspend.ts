import type { DeviceAt } from '@/app/garden/find-device';
import { followedPositions } from '@/app/garden/interval-plans';
import type { Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { ifListed, type ListedDevice } from '@/app/link/once-known';
import { ask, okPopUp } from '@/app/screen/pop-ups';
import { sentence } from '@/app/values/sentence';
import { isMasterValve } from '@/devices/list/master-valves';
import { divideForOrder, textNaming } from '@/devices/list/orders-to-many';
import { isInstantOn, isPlanMode } from '@/devices/list/work-mode';
import { localGateway } from '@/local/link/gateway';
import { wateringFault } from '@/plans/checks/device-fault';
import { refusesToOpen } from '@/plans/checks/valve-opening';
import { sendActivation } from '@/plans/modes/mode-commands';
import { chosenPositions, planAt, planLists } from '@/plans/rules/slot-lists';
import { type PacedOptions } from '@/plans/stored/paced-commands';
import { ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord, InstantModeRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import type { DateTimeParts } from '@/services/wall-time';
import { sendInstant, startNow } from '@/watering/instant/instant-order';
import { directPlans } from './direct-plans';
import { sendToAll } from './suspend-answers';

/**
 * Asks, then pauses the gateway's devices: each is turned off, and the server keeps the mode to come back to. A device
 * goes on if the server couldn't bring back what it does.
 */
export async function suspendAll(): Promise<void> {
  // By now the server may know the direct plans. It can bring back only what it knows.
  if (localGateway.value?.status === 'Connected' && devices().some(isDirect)) fetchTree();
  const isSure = hasSeveral() ? ask(Lan.pauseTitle, words.pausePre) : ask(Lan.pauseTitle2, words.pausePre2);
  if (!(await isSure) || refusesOffline()) return;
  const { taking, leftOut } = divideForOrder(devices(), willWater, canPause);
  const goOnText = textNaming(leftOut, words.goOnWatering);
  if (!taking.length) return void okPopUp(Lan.note, goOnText || Lan.pauseAll);
  const start = startNow(localGateway.value);
  if (!(await sendToAll(taking, (at, options) => suspend(at, start, options)))) return;
  const all = hasSeveral() ? words.pausedAll : words.pausedOne;
  okPopUp(Lan.successTile, goOnText ? sentence(goOnText, words.pausedOthers) : all);
}

/**
 * Asks, then brings every paused device back to the mode that it had; an instant watering starts from its beginning.
 */
export async function resumeAll(): Promise<void> {
  const isSure = hasSeveral() ? ask(Lan.resumeTitle, Lan.resumePre) : ask(Lan.resumeTitle2, Lan.resumePre2);
  if (!(await isSure) || refusesOffline()) return;
  const resuming = devices().filter((device) => isPausedHere(device) && device.status === 'Connected');
  const start = startNow(localGateway.value);
  const isDone = await sendToAll(resuming, (at, options) =>
    ifListed((place) => (isPausedHere(at.device) ? resume({ ...at, place }, start, options) : [])),
  );
  const leftOut = devices().filter((device) => isPausedHere(device) || device.pausedMode);
  const stayText = textNaming(leftOut, words.stayPaused);
  const all = hasSeveral() ? words.resumedAll : words.resumedOne;
  if (isDone === undefined) okPopUp(Lan.note, stayText || Lan.resumeAll);
  else if (isDone) okPopUp(Lan.successTile, stayText ? sentence(stayText, words.resumedOthers) : all);
}

const devices = (): EndDeviceRecord[] => localGateway.value?.pendravel ?? [];

const hasSeveral = (): boolean => devices().length > 1;

const isDirect = ({ macaddr }: EndDeviceRecord): boolean => directPlans.has(macaddr);

/** A plan that has come into force since has ended the pause, but an instant watering hasn't. */
const isPausedHere = ({ susFlag, currentMode }: EndDeviceRecord): boolean =>
  susFlag && ['M', 'N'].includes(currentMode);

/** Whether a device waters by itself unless it is paused. A pause of the app's own page may end by itself. */
const willWater = (device: EndDeviceRecord): boolean =>
  isWorking(device) || (!!device.pausedMode && device.pauseDur !== ENDLESS_PAUSE);

const canPause = (device: EndDeviceRecord): boolean =>
  device.status === 'Connected' && isWorking(device) && !isPausedHere(device) && canComeBack(device);

/**
 * Whether the server can bring back what a device does. In place of a direct plan it would bring back a stored one, and
 * of an instant watering it keeps only one duration. A plan that the app's own page has paused would come back too soon,
 * and a master valve wouldn't open for its zone valves meanwhile.
 */
const canComeBack = (device: EndDeviceRecord): boolean =>
  !isDirect(device) &&
  !device.pausedMode &&
  !isMasterValve(device) &&
  (device.currentMode !== 'M' || isOneRun(device.manualMode[0]));

const isOneRun = ({ wType, multi, duration }: InstantModeRecord): boolean => wType !== 'v' && !multi && duration > 0;

/** Whether the server can't pass the user's commands on to the gateway now. If so, the user has read why. */
const refusesOffline = (): boolean =>
  refused(phoneOffline, gatewayOfflineOrUnsynced(localGateway.value, Lan.gOfflineMsg, Lan.note), ownerNotFollowed);

/** Whether a device has a plan or an instant watering. A master valve has neither, and only follows its zone valves. */
const isWorking = (device: EndDeviceRecord): boolean => isPlanMode(device.currentMode) || isInstantOn(device);

/** Looks again what the device does: that may have ended or changed before its turn came. */
function suspend(at: DeviceAt, start: DateTimeParts, options: PacedOptions): Sent[] {
  if (!isWorking(at.device) || !canComeBack(at.device)) return [];
  const off = { action: false, duration: 0, ...start, eco: false, ecoOn: 1, ecoOff: 1 } as const;
  return [sendInstant(at, { ...off, susFlag: true, susMode: savedMode(at.device) }, options)];
}

/**
 * The mode's letter, with the settings of an instant watering, or with the positions of interval plans unless just 0.
 */
function savedMode(device: EndDeviceRecord): string {
  if (device.currentMode === 'I') return ['I', ...followedPositions(device)].join().replace(/^I,0$/, 'I');
  if (device.currentMode !== 'M') return device.currentMode;
  const [{ duration, eco, ecoOn, ecoOff }] = device.manualMode;
  return ['M', duration, !!eco, ecoOn || 1, ecoOff || 1, !!device.doBackSwitch].join();
}

/** Sends nothing if the plan is gone, has nothing left to water, or asks for more than the device can do. */
function resume(at: ListedDevice, start: DateTimeParts, options: PacedOptions): Sent[] {
  const { susMode = '', delayMode } = at.device;
  const [mode, ...saved] = susMode.split(',');
  if (mode === 'M') return restart(at, saved, start, options);
  if (!isPlanMode(mode)) return [];
  const positions = mode === 'I' ? (saved.length ? saved.map(Number) : [0]) : chosenPositions(at.device, mode);
  const plans = positions.flatMap((index) => {
    const plan = planAt(at.device, mode, index);
    return plan ? { index, plan } : [];
  });
  if (plans.some(({ plan }) => wateringFault(at, planLists(mode, plan)))) return [];
  if (mode === 'I') {
    return plans.map(({ index, plan: { Y, X, Z } }) =>
      sendActivation(mode, at, { planIndex: at.place(index), Y, X, Z }, options),
    );
  }
  const firstSlot = mode === 'D' ? delayMode.findIndex(({ e }) => !e) : 0;
  return firstSlot < 0 ? [] : [sendActivation(mode, at, { delayModeIndex: at.place(firstSlot) }, options)];
}

function restart(at: DeviceAt, saved: string[], start: DateTimeParts, options: PacedOptions): Sent[] {
  const [duration, , ecoOn, ecoOff] = saved.map(Number);
  const [, eco, , , doBackSwitch] = saved.map((text) => text === 'true');
  // A watering by volume has no duration.
  if (!(duration > 0) || refusesToOpen(at, { isOneOfMany: true })) return [];
  const on = { action: true, duration, ...start, eco, ecoOn, ecoOff, doBackSwitch, susFlag: false } as const;
  return [sendInstant(at, on, options)];
}
