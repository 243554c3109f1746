import { watch } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { coverScreen } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { serverUTCOffset } from '@/services/nexora';
import { connectLink, linked } from '@/services/socket';
import { Lan } from '@/services/texts';
import { callOff, startTimeOut } from '@/services/time-outs';
import { askForTree, isAwaited, isCertain, isListed, TimeOutPeriod } from './commands';
import { phoneOffline, refused } from './guards';

// Commands name gateways, devices and plans by their places in the lists. Those of an old list would hit a neighbour: after
// a command without an answer, or while the link is down, what the user asks for waits for the new one.

interface Wait {
  /**
   * It ends something, and is done after ten seconds all the same if the link is up: a list that stays away mustn't keep the
   * user from getting rid of a plan, or from stopping the water.
   */
  ends?: boolean;
}

/** Does something about a device once the records say for sure what that does. The promise ends with the wait. */
export async function onceKnown(device: string, act: () => void, wait?: Wait): Promise<void> {
  // That an offline gateway can't be told the user hears at once.
  const isCutOff = () => findDevice(device)?.gateway.status === 'Not connected';
  await once(() => isCutOff() || (isListed() && isClockTold() && isCertain(device)), act, wait);
}

/** Does something that goes by the places of gateways and devices. */
export const onceListed = (act: () => void, wait?: Wait): void =>
  void once(() => isListed() && isClockTold(), act, wait);

/** Without the server's time zone, its first word on a new link, no gateway has a clock. */
const isClockTold = (): boolean => serverUTCOffset.value !== undefined;

/** What can't be done within ten seconds is not done any more, and the user knows. */
async function once(isTime: () => boolean, act: () => void, { ends = false }: Wait = {}): Promise<void> {
  if (refused(phoneOffline)) return;
  connectLink();
  if (isTime()) return act();
  const uncover = coverScreen();
  const hasCome = (await comes(isTime)) || ((ends || !isClockTold()) && linked.value && (await comes(isQuiet)));
  if (hasCome) act();
  else errorPopUp(Lan.errorTitle, Lan.timeout);
  uncover();
}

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
      if (isTime()) connectLink();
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
