import { watch, type Ref } from 'vue';

/** Of several sections one is open at a time: as one opens, another closes, and may take its head out of view. */
export function showOnceOpen(head: Readonly<Ref<HTMLElement | null>>, isOpen: Readonly<Ref<boolean>>): void {
  watch(isOpen, (open) => open && head.value && showSectionOf(head.value), { flush: 'post' });
}

/** Brings into view the section that a part belongs to, as far as the part itself leaves it room. */
export function showSectionOf(part: Element): void {
  for (const one of [part.closest('section')!, part]) one.scrollIntoView({ block: 'nearest' });
}
