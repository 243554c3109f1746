import { ref, watchPostEffect, type Ref } from 'vue';

/** How much of a long list is drawn: at first one step, which fills the screen; the rest while the user looks at it. */
export function useStepwise(length: () => number, step: number): Ref<number> {
  const drawn = ref(step);
  watchPostEffect((onCleanup) => {
    if (drawn.value >= length()) return;
    const timer = setTimeout(() => (drawn.value += step));
    onCleanup(() => clearTimeout(timer));
  });
  return drawn;
}
