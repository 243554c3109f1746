import { computed, onBeforeUnmount, onMounted, ref, type ComputedRef, type Ref } from 'vue';
import { now } from '@/services/heartbeat';

/** One watch over everything that counts seconds. */
const seen = new Map<Element, Ref<boolean>>();
const observer = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) seen.get(target)!.value = isIntersecting;
});

/** The present second, as long as the element is on screen: what nobody sees stands still. */
export function useVisibleNow(element: Readonly<Ref<HTMLElement | null>>): ComputedRef<number> {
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
  return computed<number>((last) => (isVisible.value ? now.value : (last ?? now.value)));
}
