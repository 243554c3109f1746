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

/** Does something about a device once the records say for sure what that does. The promise ends with the wait. */
export async function onceKnown(device: string, act: () => void): Promise<void> {
  // That an offline gateway can't be told the user hears at once.
  const isCutOff = () => findDevice(device)?.gateway.status === 'Not connected';
  await once(() => isCutOff() || (isListed() && isCertain(device)), act);
}

/** Does something that goes by the places of gateways and devices. */
export const onceListed = (act: () => void): void => void once(isListed, act);

/** After ten seconds nothing is done any more, and the user knows. */
async function once(isTime: () => boolean, act: () => void): Promise<void> {
  if (refused(phoneOffline)) return;
  if (isTime()) return act();
  if (!linked.value) connectLink();
  else if (!isAwaited('getAllDevices')) askForTree();
  const uncover = coverScreen();
  await new Promise<void>((resolve) => {
    const patience = setTimeout(() => end(() => errorPopUp(Lan.errorTitle, Lan.timeout)), TimeOutPeriod);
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
