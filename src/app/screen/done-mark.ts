import { watch } from 'vue';
import { isInSight, type Sent } from '@/app/link/commands';
import { mainState } from './main-state';

/** How long a button shows a tick in place of its icon, in ms. A pop-up that slides out may cover it for a part of that. */
const SHOWN = 1500;

/** The button that has just done its work, where nothing else on the screen need tell so. */
const mark = mainState(() => ({ button: '' }));
let timer: ReturnType<typeof setTimeout>;

export const isMarkedDone = (button: string): boolean => mark.button === button;

export const isAnyMarkedDone = (): boolean => mark.button !== '';

export function markDone(button: string): void {
  clearTimeout(timer);
  mark.button = button;
  timer = setTimeout(() => (mark.button = ''), SHOWN);
}

/** Its work is done when all these commands have succeeded, if the user has waited for them. */
export function markWhenDone(button: string, commands: Sent[]): void {
  const areDone = () => commands.length > 0 && commands.every((sent) => sent.outcome === 'done' && isInSight(sent));
  watch(areDone, (isDone) => isDone && markDone(button), { immediate: true });
}
