import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { prepareLink, TimeOutPeriod } from '@/app/link/commands';
import { coverForOrder } from '@/app/link/order-waits';
import { errorPopUp } from '@/app/screen/pop-ups';
import { systemParameters } from '@/services/account';
import { linked } from '@/services/socket';
import { Lan } from '@/services/texts';

/** What each command of a series is sent with. All share `whenTimedOut`: the user reads of a time-out only once. */
export interface PacedOptions {
  about: string;
  isOneOfMany: true;
  periods: number;
  whenTimedOut: () => 'nothing' | void;
}

/**
 * If the link wasn't ready, the next try comes after so many ms. After a longer gap the link would count as silent, and
 * have to be tested again.
 */
const NEXT_TRY = 400;

/**
 * Sends one command for each device, with a gap between them: a gateway can't take them all at once. If `send` answers
 * false, the same device is tried again a little later. Answers false if the series broke off; the user has read why.
 */
export async function sendPaced(
  devices: string[],
  send: (at: DeviceAt, options: PacedOptions) => unknown,
): Promise<boolean> {
  const patience = Math.min(devices.length, MOST_PERIODS) * TimeOutPeriod;
  // Even the last command of a very long series needs time for its answer.
  const untilLast = devices.length * systemParameters.value.suspendAllGap + TimeOutPeriod;
  const deadline = Date.now() + Math.max(patience, untilLast);
  let isTold = false;
  const whenTimedOut = () => {
    if (isTold) return 'nothing';
    isTold = true;
  };
  const wait = coverForOrder();
  const waiting = [...devices];
  let hasGone = true;
  while (waiting.length) {
    const pause = hasGone ? systemParameters.value.suspendAllGap : NEXT_TRY;
    await new Promise((resolve) => setTimeout(resolve, pause));
    // The session has ended, and the user knows that the series broke off.
    if (wait.isOver) return false;
    // The phone may have slept meanwhile: the rest of the series must not be sent much later.
    if (Date.now() >= deadline && whenTimedOut() !== 'nothing') errorPopUp(Lan.errorTitle, Lan.timeout);
    if (isTold) break;
    const [about] = waiting;
    const at = findDevice(about);
    const periods = (deadline - Date.now()) / TimeOutPeriod;
    prepareLink();
    // Nothing is sent while the link is down: the commands would wait together, and then all leave at once.
    hasGone = !at || (linked.value && send(at, { about, isOneOfMany: true, periods, whenTimedOut }) !== false);
    if (hasGone) waiting.shift();
  }
  wait.end();
  return !isTold;
}

/** The time-out grows with the number of devices, but only up to so many. */
const MOST_PERIODS = 6;
