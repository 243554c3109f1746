import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import type { PickedDate } from '@/app/input/date-picker';
import { isCertain, type SendOptions, type Sent } from '@/app/link/commands';
import { mayCommand } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { ifListed, onceKnown, type Placing } from '@/app/link/once-known';
import { errorPopUp } from '@/app/screen/pop-ups';
import { chosenPositions, planAt, startDateOf, type AnyPlan } from '@/plans/rules/slot-lists';
import type { Command } from '@/protocol/commands';
import { now } from '@/services/heartbeat';
import { Lan } from '@/services/texts';
import { changeBy, changes, closeChange, isAltered, type OpenChange } from './open-changes';
import { areAlike } from './plan-handle';
import { activatePlan } from './plan-orders';
import { isBusyWithInstantWatering } from './standing';
import { stopOnGateway } from './stop-on-gateway';

// Tells the gateways of open changes, each as soon as its device can hear of it.

const MOST_TRIES = 3;

/** How long a change may take to the server, in ms: it may arrive after the app was closed and started again. */
const LONGEST_WAY = 80_000;

/**
 * Goes on with a change that the server has answered. If the user still waits, the gateway is told while the screen is
 * covered, after the question in `ask`. False when there is no such change, or the device does something else by now.
 */
export function goOnWithChange(sent: Sent, ask?: () => Promise<Sent | undefined>): boolean {
  const change = changeBy(sent);
  if (!change) return false;
  if (!isCertain(change.device)) return true;
  if (!isInForce(change)) return false;
  if (!sent.late) void tellGatewayInSight(change, ask);
  return true;
}

async function tellGatewayInSight(change: OpenChange, ask?: () => Promise<Sent | undefined>): Promise<void> {
  change.isAsking = true;
  change.isFailureKnown = true;
  if (ask) change.told = await ask();
  else await onceKnown(change.device, (place) => void (change.told = tellGateway(change, place)));
  change.isAsking = false;
  // Nothing stands in the way, and still nothing was sent: the user said no, or has read why the app refused.
  if (nextStep(change) === 'tell') closeChange(change);
}

const steps = { tell: tellGatewayQuietly, fail, close: closeChange };

watch(
  () => changes.open.map((change) => ({ change, step: nextStep(change) })),
  (all) => {
    // One step may change what is next for another change.
    for (const { change, step } of all) if (step && step === nextStep(change)) steps[step](change);
  },
);

function nextStep(change: OpenChange): keyof typeof steps | undefined {
  const { device, sent, told, isAsking, openedAt } = change;
  if (sent?.outcome === 'refused' || told?.outcome === 'done') return 'close';
  if (isAsking) return undefined;
  if (told) return told.outcome || told.late ? 'fail' : undefined;
  const at = findDevice(device);
  // The device may be in a garden that isn't shown now.
  if (!at || !isCertain(device) || isBusyOrAway(at) || !mayCommand()) return undefined;
  if (isInForce(change)) return 'tell';
  // The server may still be about to store it.
  const isSettled = sent ? !!sent.outcome : now.value - openedAt > LONGEST_WAY;
  return isSettled ? 'close' : undefined;
}

/** Whether a device can't take a plan now: it is out of reach, paused, or busy with an instant watering. */
const isBusyOrAway = ({ gateway, device }: DeviceAt): boolean =>
  gateway.status === 'Not connected' ||
  device.status !== 'Connected' ||
  !!device.pausedMode ||
  isBusyWithInstantWatering(device);

/**
 * Whether the device's record already says what the gateway is to be told. So the app only repeats what is in force,
 * and never undoes another phone's choice.
 */
const isInForce = (change: OpenChange): boolean =>
  change.plan
    ? !!findInForce(change, change.plan)
    : ['N', 'M'].includes(findDevice(change.device)?.device.currentMode ?? '');

/** The changed plan, wherever it stands by now, if the device keeps to it. */
function findInForce(change: OpenChange, asSent: AnyPlan) {
  const at = findDevice(change.device);
  if (at?.device.currentMode !== change.mode) return undefined;
  for (const index of chosenPositions(at.device, change.mode)) {
    const plan = planAt(at.device, change.mode, index);
    // If the server has stored other values than were sent, the plan can't be recognised by them: the one in force
    // counts as the changed one.
    if (plan && (isAltered(change) || areAlike(plan, asSent))) return { at, index, plan };
  }
  return undefined;
}

/**
 * Tells the gateway to keep to the changed plan, or to drop the deleted one. Undefined if the app refused and told why.
 */
function tellGateway(change: OpenChange, place: Placing, options?: SendOptions<Command>): Sent | undefined {
  const { device, mode, plan: asSent, start } = change;
  if (!isInForce(change)) return undefined;
  if (!asSent) return stopOnGateway(findDevice(device)!, options);
  const { at, index, plan } = findInForce(change, asSent)!;
  return activatePlan(mode, { ...at, place }, index, firstDay(plan, asSent, start), options);
}

/**
 * The first day that the user has chosen, unless another phone has moved it since. For an older gateway the server
 * stores a plan without it.
 */
function firstDay(plan: AnyPlan, asSent: AnyPlan, chosen?: PickedDate): PickedDate | undefined {
  const [present, before] = [startDateOf(plan), startDateOf(asSent)];
  const wasMoved = present && JSON.stringify(present) !== JSON.stringify(before);
  return wasMoved ? present : (chosen ?? before);
}

function tellGatewayQuietly(change: OpenChange): void {
  ifListed((place) => {
    change.told = tellGateway(change, place, { about: change.device, periods: 2, quiet: true });
    if (!change.told) closeChange(change);
  });
}

/** Ends a failed try. The next one waits for a newer device list, which a time-out has asked for already. */
function fail(change: OpenChange): void {
  if (!change.told!.late) fetchTree();
  change.told = undefined;
  if (++change.failures < MOST_TRIES) return;
  closeChange(change);
  const device = findDevice(change.device)?.device;
  if (!device || change.isFailureKnown || change.sent?.late) return;
  errorPopUp(Lan.errorTitle, `${device.name}: ${Lan.timeout}`);
}
