import { watch } from 'vue';
import { coverScreen } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { connectLink, linked } from '@/services/socket';
import { Lan } from '@/services/texts';
import { isUpToDate, TimeOutPeriod } from './commands';

/**
 * Does something about a device at once, or, after a command without an answer or while the link is down, when the device
 * list has told what has changed: what is to be sent depends on it. After ten seconds it is done all the same, unless it
 * would only wait for the link.
 */
export function onceKnown(device: string, act: () => void): void {
  if (isUpToDate(device)) return act();
  connectLink();
  const uncover = coverScreen();
  const patience = setTimeout(goOn, TimeOutPeriod);
  const stopWatching = watch(() => isUpToDate(device), goOn);

  function goOn(): void {
    clearTimeout(patience);
    stopWatching();
    uncover();
    if (linked.value) act();
    else errorPopUp(Lan.errorTitle, Lan.timeout);
  }
}
