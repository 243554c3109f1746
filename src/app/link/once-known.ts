import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { Place } from '@/protocol/place';
import { serverUTCOffset } from '@/services/nexora';
import { linked } from '@/services/socket';
import { Lan } from '@/services/texts';
import { callOff, startTimeOut } from '@/services/time-outs';
import { askForTree, isAwaited, isCertain, isListed, TimeOutPeriod, useLink } from './commands';
import { phoneOffline, refused } from './guards';
import { waitForOrder } from './order-waits';

// Commands name gateways, devices and plans by their places in the lists. Those of an old list would hit a neighbour: after
// a command without an answer, or while the link is down, what the user asks for waits for the new one. Only here a position
// becomes a place.

/** The place by which a command names what stands at a position now. */
export type Placing = (position: number) => Place;

/** A device with its gateway, whose commands may name places. */
export interface ListedDevice extends DeviceAt {
  place: Placing;
}

type Act<Result = void> = (place: Placing) => Result;

export interface Wait {
  /**
   * It ends something, and is done after ten seconds all the same if the link is up: a list that stays away mustn't keep the
   * user from getting rid of a plan, or from stopping the water.
   */
  ends?: boolean;
}

/** Does something about a device once the records say for sure what that does. The promise ends with the wait. */
export async function onceKnown(device: string, act: Act, wait?: Wait): Promise<void> {
  // That an offline gateway can't be told the user hears at once.
  const isCutOff = () => findDevice(device)?.gateway.status === 'Not connected';
  await once(() => isCutOff() || (isListed() && isClockTold() && isCertain(device)), act, wait);
}

/** Does something that goes by the places of gateways and devices. */
export const onceListed = (act: Act, wait?: Wait): void => void once(() => isListed() && isClockTold(), act, wait);

/** Does it now, or answers false: for what the app tries again by itself. What `ends` something waits for no lost list. */
export function ifListed<Result>(act: Act<Result>, { ends = false }: Wait = {}): Result | false {
  useLink();
  if (ends ? isQuiet() : isListed()) return act(place);
  if (isQuiet()) askForTree();
  return false;
}

/** Whether the link works, or does so within ten seconds. */
export function isLinkUp(): Promise<boolean> {
  useLink();
  return comes(() => linked.value);
}

/** Without the server's time zone, its first word on a new link, no gateway has a clock. */
const isClockTold = (): boolean => serverUTCOffset.value !== undefined;

/** What can't be done within ten seconds is not done any more, and the user knows. */
async function once(isTime: () => boolean, act: Act, { ends = false }: Wait = {}): Promise<void> {
  if (refused(phoneOffline)) return;
  useLink();
  if (isTime()) return act(place);
  const wait = waitForOrder();
  const latest = Date.now() + 2 * TimeOutPeriod;
  // A link that has only just come up is about to tell the clock. Not once the phone has slept meanwhile.
  const isWorthMore = () => (ends || !isClockTold()) && linked.value && Date.now() < latest;
  const hasCome = (await comes(isTime)) || (isWorthMore() && (await comes(ends ? isQuiet : isListed)));
  // The session has ended meanwhile, and the user knows that nothing came of it.
  if (wait.isOver) return;
  if (hasCome) act(place);
  else errorPopUp(Lan.errorTitle, Lan.timeout);
  wait.end();
}

const place: Placing = (position) => position as Place;

/** No list is under way, although an old one may be all there is. */
const isQuiet = (): boolean => linked.value && !isAwaited('getAllDevices');

/** Whether it is time for something within ten seconds, on a link that has just answered. */
function comes(isTime: () => boolean): Promise<boolean> {
  return new Promise((resolve) => {
    const patience = startTimeOut(TimeOutPeriod, () => end(false));
    // What the app has to put right about the device by itself goes first.
    const stopWatching = watch([() => linked.value, isClockTold, isTime], proceed, { flush: 'post' });
    proceed();

    function proceed(): void {
      if (isTime()) useLink();
      if (isTime()) end(true);
      else if (isQuiet() && isClockTold()) askForTree();
    }

    function end(hasCome: boolean): void {
      callOff(patience);
      stopWatching();
      resolve(hasCome);
    }
  });
}
