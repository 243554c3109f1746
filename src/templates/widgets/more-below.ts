import { ref, watch, type Ref } from 'vue';

/**
 * Whether the last part of a strip that scrolls is out of sight: its lower edge then fades (class "more-below"). If that
 * part can be replaced by another one, `last` tells which it is.
 */
export function useMoreBelow(strip: Readonly<Ref<HTMLElement | null>>, last?: () => unknown): Ref<boolean> {
  const isMore = ref(false);
  watch(
    [strip, () => last?.()],
    ([root], _, onCleanup) => {
      if (!root?.lastElementChild) return;
      const tell = (entries: IntersectionObserverEntry[]) => (isMore.value = entries.at(-1)!.intersectionRatio < 0.9);
      const observer = new IntersectionObserver(tell, { root, threshold: 0.9 });
      observer.observe(root.lastElementChild);
      onCleanup(() => observer.disconnect());
    },
    { flush: 'post' },
  );
  return isMore;
}
