import { ref, watch } from 'vue';
import { isInSight, type Sent } from '@/app/link/commands';

/** How long a button shows a tick in place of its icon, in ms. A pop-up that slides out may cover it for a part of that. */
const SHOWN = 800;

/** The button that has just done its work, where nothing else on the screen need tell so. */
const marked = ref<string>();
let timer: ReturnType<typeof setTimeout>;

export const isMarkedDone = (button: string): boolean => marked.value === button;

export function markDone(button: string): void {
  clearTimeout(timer);
  marked.value = button;
  timer = setTimeout(() => (marked.value = undefined), SHOWN);
}

/** Its work is done when all these commands have succeeded, if the user has waited for them. */
export function markWhenDone(button: string, commands: Sent[]): void {
  const areDone = () => commands.length > 0 && commands.every((sent) => sent.outcome === 'done' && isInSight(sent));
  watch(areDone, (isDone) => isDone && markDone(button), { immediate: true });
}
