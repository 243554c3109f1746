import { watch } from 'vue';
import { coverScreen } from '@/app/screen/overlay';
import { isInDoubt, TimeOutPeriod } from './commands';

/**
 * Does something about a device at once, or, after a command without an answer, when the device list has told what came
 * of that: what is to be sent depends on it. After ten seconds it is done all the same.
 */
export function onceKnown(device: string, act: () => void): void {
  if (!isInDoubt(device)) return act();
  const uncover = coverScreen();
  const patience = setTimeout(goOn, TimeOutPeriod);
  const stopWatching = watch(() => isInDoubt(device), goOn);

  function goOn(): void {
    clearTimeout(patience);
    stopWatching();
    uncover();
    act();
  }
}
