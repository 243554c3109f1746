import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { Place } from '@/protocol/place';
import { serverUTCOffset } from '@/services/account';
import { linked } from '@/services/socket';
import { Lan } from '@/services/texts';
import { callOff, startTimeOut } from '@/services/time-outs';
import { areListsFresh, askForTree, isAwaited, isCertain, prepareLink, TimeOutPeriod } from './commands';
import { phoneOffline, refused } from './guards';
import { coverForOrder } from './order-waits';

// Commands name gateways, devices and plans by their places in the lists. A place from an old list may belong to
// another one by now. So after a command without an answer, or while the link is down, the user's order waits for the
// newest list. Only here does a position become a place.

/** Turns the present position of a gateway, device or plan into the `Place` that commands need. */
export type Placing = (position: number) => Place;

/** A device with its gateway, whose commands may name places. */
export interface ListedDevice extends DeviceAt {
  place: Placing;
}

type Act<Result = void> = (place: Placing) => Result;

export interface Wait {
  /**
   * Whether the order ends a plan or a watering. If the newest list doesn't come within ten seconds, such an order goes
   * out all the same, provided that the link is up: the user must be able to stop the water.
   */
  stopsWatering?: boolean;
}

/** Runs `act` as soon as the records say for sure what the device does now. The promise ends with the wait. */
export async function onceKnown(deviceId: string, act: Act, wait?: Wait): Promise<void> {
  // If the gateway is offline there is nothing to wait for: `act` tells the user so at once.
  const isCutOff = () => findDevice(deviceId)?.gateway.status === 'Not connected';
  await once(() => isCutOff() || (areListsFresh() && isClockTold() && isCertain(deviceId)), act, wait);
}

/** Runs `act` as soon as the places of gateways and devices are known for sure. */
export const onceListed = (act: Act, wait?: Wait): void => void once(() => areListsFresh() && isClockTold(), act, wait);

/**
 * Runs `act` at once, or answers false if the places aren't known: for orders that the app tries again by itself. One
 * that `stopsWatering` doesn't wait for a list that got lost.
 */
export function ifListed<Result>(act: Act<Result>, { stopsWatering = false }: Wait = {}): Result | false {
  prepareLink();
  if (stopsWatering ? isLinkFree() : areListsFresh()) return act(place);
  if (isLinkFree()) askForTree();
  return false;
}

/** Whether the link is up now, or comes up within ten seconds. */
export function bringLinkUp(): Promise<boolean> {
  prepareLink();
  return comes(() => linked.value);
}

/** Whether the server's time zone is known, and so the gateways' clocks. The server tells it first on a new link. */
const isClockTold = (): boolean => serverUTCOffset.value !== undefined;

/** Runs `act` as soon as `isTime` answers true. If that takes too long `act` doesn't run, and the user is told. */
async function once(isTime: () => boolean, act: Act, { stopsWatering = false }: Wait = {}): Promise<void> {
  if (refused(phoneOffline)) return;
  prepareLink();
  if (isTime()) return act(place);
  const wait = coverForOrder();
  const latest = Date.now() + 2 * TimeOutPeriod;
  // Ten more seconds for an order that stops water, and for a new link that hasn't told the server's time zone yet;
  // but none if the phone has slept meanwhile.
  const isWorthMore = () => (stopsWatering || !isClockTold()) && linked.value && Date.now() < latest;
  const hasCome = (await comes(isTime)) || (isWorthMore() && (await comes(stopsWatering ? isLinkFree : areListsFresh)));
  // The session has ended meanwhile, and the user was told that the order failed.
  if (wait.isOver) return;
  if (hasCome) act(place);
  else errorPopUp(Lan.errorTitle, Lan.timeout);
  wait.end();
}

const place: Placing = (position) => position as Place;

/** Whether the link is up and no device list is awaited. The present list may still be an old one. */
const isLinkFree = (): boolean => linked.value && !isAwaited('getAllDevices');

/** Whether `isTime` answers true within ten seconds, on a link that has just been tested. */
function comes(isTime: () => boolean): Promise<boolean> {
  return new Promise((resolve) => {
    const patience = startTimeOut(TimeOutPeriod, () => end(false));
    // With 'post', other watchers run first: what they still send about the device goes out before this order.
    const stopWatching = watch([() => linked.value, isClockTold, isTime], proceed, { flush: 'post' });
    proceed();

    function proceed(): void {
      if (isTime()) prepareLink();
      if (isTime()) end(true);
      else if (isLinkFree() && isClockTold()) askForTree();
    }

    function end(hasCome: boolean): void {
      callOff(patience);
      stopWatching();
      resolve(hasCome);
    }
  });
}
