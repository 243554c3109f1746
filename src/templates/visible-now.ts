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

const shownNow: InjectionKey<Readonly<Ref<number>>> = Symbol();

/**
 * The present second, or the last one if a component around this one stops the time. Only what shows a running figure
 * should read it.
 */
export const useShownNow = (): Readonly<Ref<number>> => inject(shownNow, now);

/** Stops the time for all that this component holds, and returns that time. */
export function holdNowWhile(isHeld: () => boolean): ComputedRef<number> {
  const outer = useShownNow();
  const moment = computed<number>((last) => (isHeld() ? (last ?? outer.value) : outer.value));
  provide(shownNow, moment);
  return moment;
}

/** A single observer serves all elements that count seconds. */
const seen = new Map<Element, Ref<boolean>>();
const observer = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) seen.get(target)!.value = isIntersecting;
});

/** Stops the time while the element is off the screen: what nobody sees stands still. */
export function holdNowWhileUnseen(element: Readonly<Ref<HTMLElement | null>>): ComputedRef<number> {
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
  return holdNowWhile(() => !isVisible.value);
}
