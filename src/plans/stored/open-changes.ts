import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { isCertain, type SendOptions, type Sent } from '@/app/link/commands';
import { requestTree } from '@/app/link/link';
import { ifListed, onceKnown, type Placing } from '@/app/link/once-known';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp } from '@/app/screen/pop-ups';
import { unsettledDates } from '@/devices/list/interval-dates';
import type { Command } from '@/protocol/commands';
import { Lan } from '@/services/texts';
import { isInterrupted } from './standing';

// The server only stores a change of the plan that a device keeps to: the gateway waters on as before until it is told.
// Messages get lost, devices are out of reach, and other phones do something else meanwhile. So a change stays open until
// a command that told the gateway has succeeded, or until it is certain that the device does something else.

export interface Change {
  /** Whether the device does by now what the gateway is to be told. So this phone can only repeat what is so already. */
  isInForce: () => boolean;
  /** Tells the gateway. Nothing is sent where the user hears why not. */
  tell: (place: Placing, options?: SendOptions<Command>) => Sent | undefined;
}

interface OpenChange extends Change {
  /** The command that has the server store it. */
  sent: Sent;
  /** The command that has told the gateway. */
  told?: Sent;
  /** The user is asked from which day on. */
  isAsking?: boolean;
  failures: number;
  /** The user has read that something didn't get through: one word is enough. */
  isFailureKnown?: boolean;
}

const MOST_TRIES = 3;

const open = mainState(() => ({ changes: [] as OpenChange[] }));

// Until its gateway has been told, a changed interval plan may lack its first day.
unsettledDates.of = (device) => open.changes.some(({ sent }) => sent.about === device);

/** A change of the plan in force is on its way to the server; saying so twice makes no difference. */
export function openChange(sent: Sent, change: Change): void {
  open.changes = [...open.changes.filter((one) => one.sent !== sent), { ...change, sent, failures: 0 }];
}

/**
 * A change has its answer: a user who still waits for it sees the gateway being told, and may be asked before. False when
 * there is no such change, or the device does something else by now.
 */
export function followAnswer(sent: Sent, ask?: () => Promise<Sent | undefined>): boolean {
  const change = open.changes.find((one) => one.sent === sent);
  if (!change) return false;
  if (!isCertain(sent.about)) return true;
  if (!change.isInForce()) return false;
  if (!sent.late) void tellInSight(change, ask);
  return true;
}

async function tellInSight(change: OpenChange, ask?: () => Promise<Sent | undefined>): Promise<void> {
  change.isAsking = true;
  change.isFailureKnown = true;
  if (ask) change.told = await ask();
  else await onceKnown(change.sent.about, tell);
  change.isAsking = false;
  // It could be told now: the user has read why it can't be, or said no.
  if (nextStep(change) === 'tell') close(change);

  function tell(place: Placing): void {
    if (change.isInForce()) change.told = change.tell(place);
  }
}

const steps = { tell: tellQuietly, fail, close };

watch(
  () => open.changes.map((change) => ({ change, step: nextStep(change) })),
  (all) => {
    // One step may change what is next for another change.
    for (const { change, step } of all) if (step && step === nextStep(change)) steps[step](change);
  },
);

function nextStep({ sent, told, isAsking, isInForce }: OpenChange): keyof typeof steps | undefined {
  if (sent.outcome === 'refused' || told?.outcome === 'done') return 'close';
  if (isAsking) return undefined;
  if (told) return told.outcome || told.late ? 'fail' : undefined;
  const at = findDevice(sent.about);
  if (!at) return 'close';
  if (!isCertain(sent.about) || isAway(at)) return undefined;
  if (isInForce()) return 'tell';
  // The server may still be about to store it.
  return sent.outcome && 'close';
}

/** It can't hear of a plan now, or comes back to it only later. */
const isAway = ({ gateway, device }: DeviceAt): boolean =>
  gateway.status === 'Not connected' || device.status !== 'Connected' || !!device.pausedMode || isInterrupted(device);

function tellQuietly(change: OpenChange): void {
  ifListed((place) => {
    change.told = change.tell(place, { about: change.sent.about, units: 2, quiet: true });
    if (!change.told) close(change);
  });
}

/** The next try waits for a newer device list, which a time-out has asked for already. */
function fail(change: OpenChange): void {
  if (!change.told!.late) requestTree();
  change.told = undefined;
  if (++change.failures < MOST_TRIES) return;
  close(change);
  const name = findDevice(change.sent.about)?.device.name;
  if (!change.isFailureKnown && !change.sent.late) errorPopUp(Lan.errorTitle, `${name}: ${Lan.timeout}`);
}

function close(change: OpenChange): void {
  open.changes = open.changes.filter((one) => one !== change);
}
