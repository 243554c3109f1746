import { watch } from 'vue';
import { findDevice } from '@/app/garden/find-device';
import { coverScreen } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { connectLink, linked } from '@/services/socket';
import { Lan } from '@/services/texts';
import { askForTree, isAwaited, isCertain, isInDoubt, TimeOutPeriod } from './commands';

/**
 * Does something about a device once the records are certain, for what is to be sent depends on them: at once, or, after a
 * command without an answer or while the link is down, when the device list has come. After ten seconds it is done all the
 * same, but nothing is left waiting for a link: that may come up much later.
 */
export function onceKnown(device: string, act: () => void): void {
  // That an offline gateway can't be told the user hears at once.
  if (isCertain(device) || findDevice(device)?.gateway.status === 'Not connected') return act();
  if (!linked.value) connectLink();
  else if (isInDoubt(device) && !isAwaited('getAllDevices')) askForTree();
  const uncover = coverScreen();
  const patience = setTimeout(goOn, TimeOutPeriod);
  // What the app has to put right about the device by itself goes first.
  const stopWatching = watch(() => isCertain(device), goOn, { flush: 'post' });

  function goOn(): void {
    clearTimeout(patience);
    stopWatching();
    uncover();
    if (linked.value) act();
    else errorPopUp(Lan.errorTitle, Lan.timeout);
  }
}
