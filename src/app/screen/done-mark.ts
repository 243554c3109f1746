import { watch } from 'vue';
import { hasUserWaited, type Sent } from '@/app/link/commands';
import { mainState } from './main-state';

/** How long a button shows a tick in place of its icon, in ms. A closing pop-up may cover it for a part of that. */
const SHOWN = 1500;

/** The button that shows that its work is done, if nothing else on the screen does. */
const mark = mainState(() => ({ button: '' }));
let timer: ReturnType<typeof setTimeout>;

export const isMarkedDone = (button: string): boolean => mark.button === button;

export const isAnyMarkedDone = (): boolean => mark.button !== '';

export function markDone(button: string): void {
  clearTimeout(timer);
  mark.button = button;
  timer = setTimeout(() => (mark.button = ''), SHOWN);
}

/** Marks a button when all its commands have succeeded, if the user has waited for them. */
export function markWhenDone(button: string, commands: Sent[]): void {
  const areDone = () => commands.length > 0 && commands.every((sent) => sent.outcome === 'done' && hasUserWaited(sent));
  watch(areDone, (isDone) => isDone && markDone(button), { immediate: true });
}
