import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { TimeOutPeriod, useLink } from '@/app/link/commands';
import { waitForOrder } from '@/app/link/order-waits';
import { errorPopUp } from '@/app/screen/pop-ups';
import { systemParameters } from '@/services/nexora';
import { linked } from '@/services/socket';
import { Lan } from '@/services/texts';

/** What each command of a series is sent with: they share one time-out, of which the user hears once. */
export interface PacedOptions {
  about: string;
  isOneOfMany: true;
  units: number;
  timedOut: () => 'nothing' | void;
}

/** A command that had to wait for the link is tried again so soon, in ms: after a long gap the link would be quiet anew. */
const NEXT_TRY = 400;

/**
 * Sends one command for each device, with a gap between them: a gateway can't take them all at once. Where `send` answers
 * false, it is tried again a little later. False when the series broke off, of which the user hears.
 */
export async function sendPaced(
  devices: string[],
  send: (at: DeviceAt, options: PacedOptions) => unknown,
): Promise<boolean> {
  const patience = Math.min(devices.length, MOST_UNITS) * TimeOutPeriod;
  // The last of very many must still have time for its answer.
  const untilLast = devices.length * systemParameters.value.suspendAllGap + TimeOutPeriod;
  const deadline = Date.now() + Math.max(patience, untilLast);
  let isTold = false;
  const timedOut = () => {
    if (isTold) return 'nothing';
    isTold = true;
  };
  const wait = waitForOrder();
  const waiting = [...devices];
  let hasGone = true;
  while (waiting.length) {
    const pause = hasGone ? systemParameters.value.suspendAllGap : NEXT_TRY;
    await new Promise((resolve) => setTimeout(resolve, pause));
    // The session has ended, and the user knows that the series broke off.
    if (wait.isOver) return false;
    // A phone that has slept meanwhile must not go on.
    if (Date.now() >= deadline && timedOut() !== 'nothing') errorPopUp(Lan.errorTitle, Lan.timeout);
    if (isTold) break;
    const [about] = waiting;
    const at = findDevice(about);
    const units = (deadline - Date.now()) / TimeOutPeriod;
    useLink();
    // What waits for the link goes out all at once.
    hasGone = !at || (linked.value && send(at, { about, isOneOfMany: true, units, timedOut }) !== false);
    if (hasGone) waiting.shift();
  }
  wait.end();
  return !isTold;
}

/** However many devices there are, the user waits no longer than for this many. */
const MOST_UNITS = 6;
