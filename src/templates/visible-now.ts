import {
  computed,
  inject,
  onBeforeUnmount,
  onMounted,
  provide,
  ref,
  type ComputedRef,
  type InjectionKey,
  type Ref,
} from 'vue';
import { now } from '@/services/heartbeat';

const panelNow: InjectionKey<Readonly<Ref<number>>> = Symbol();

/** Stops the time for all that this component holds. */
export function holdNowWhile(isHeld: () => boolean): void {
  provide(
    panelNow,
    computed<number>((last) => (isHeld() ? (last ?? now.value) : now.value)),
  );
}

/** The present second, as long as no other panel covers this one. */
export const usePanelNow = (): Readonly<Ref<number>> => inject(panelNow, now);

/** One watch over everything that counts seconds. */
const seen = new Map<Element, Ref<boolean>>();
const observer = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) seen.get(target)!.value = isIntersecting;
});

/** The present second, as long as the element is on screen: what nobody sees stands still. */
export function useVisibleNow(element: Readonly<Ref<HTMLElement | null>>): ComputedRef<number> {
  const moment = usePanelNow();
  const isVisible = ref(false);
  let watched: HTMLElement;
  onMounted(() => {
    watched = element.value!;
    seen.set(watched, isVisible);
    observer.observe(watched);
  });
  onBeforeUnmount(() => {
    observer.unobserve(watched);
    seen.delete(watched);
  });
  return computed<number>((last) => (isVisible.value ? moment.value : (last ?? moment.value)));
}
