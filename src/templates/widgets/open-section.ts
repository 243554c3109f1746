import { watch, type Ref } from 'vue';

/**
 * Of several sections one is open at a time: as one opens, another closes, and may take its head out of view. What opens
 * below the screen comes into view as well, as far as the head leaves it room.
 */
export function showOnceOpen(head: Readonly<Ref<HTMLElement | null>>, isOpen: Readonly<Ref<boolean>>): void {
  const show = (part?: Element | null) => part?.scrollIntoView({ block: 'nearest' });
  watch(isOpen, (open) => open && [head.value?.parentElement, head.value].forEach(show), { flush: 'post' });
}
