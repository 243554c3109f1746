import { watch, type Ref } from 'vue';

/** Of several sections one is open at a time: as one opens, another closes, and may take its head out of view. */
export function showHeadOnceOpen(head: Readonly<Ref<HTMLElement | null>>, isOpen: Readonly<Ref<boolean>>): void {
  watch(isOpen, (open) => open && head.value?.scrollIntoView({ block: 'nearest' }), { flush: 'post' });
}
