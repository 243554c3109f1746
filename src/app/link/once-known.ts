import { watch } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { coverScreen } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { connectLink, linked } from '@/services/socket';
import { Lan } from '@/services/texts';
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
  await once(() => isCutOff() || (isListed() && isCertain(device)), act, wait);
}

/** Does something that goes by the places of gateways and devices. */
export const onceListed = (act: () => void, wait?: Wait): void => void once(isListed, act, wait);

/** Unless it ends something, nothing is done any more after ten seconds, and the user knows. */
async function once(isTime: () => boolean, act: () => void, { ends = false }: Wait = {}): Promise<void> {
  if (refused(phoneOffline)) return;
  if (isTime()) return act();
  if (!linked.value) connectLink();
  else if (!isAwaited('getAllDevices')) askForTree();
  const uncover = coverScreen();
  await new Promise<void>((resolve) => {
    const patience = setTimeout(() => end(ends && linked.value ? act : tellFailure), TimeOutPeriod);
    // What the app has to put right about the device by itself goes first.
    const stopWatching = watch(isTime, () => end(act), { flush: 'post' });

    function end(last: () => void): void {
      clearTimeout(patience);
      stopWatching();
      uncover();
      last();
      resolve();
    }
  });
}

const tellFailure = (): void => void errorPopUp(Lan.errorTitle, Lan.timeout);
