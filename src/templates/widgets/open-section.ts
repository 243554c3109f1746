import { watch, type Ref } from 'vue';

/**
 * Brings the head of a section into view when it opens: another section closes at the same time, and may move the head
 * off the screen.
 */
export function showOnceOpen(head: Readonly<Ref<HTMLElement | null>>, isOpen: Readonly<Ref<boolean>>): void {
  watch(isOpen, (open) => open && head.value && showSectionOf(head.value), { flush: 'post' });
}

/** Brings a part into view, with as much of the section around it as there is room for. */
export function showSectionOf(part: Element): void {
  for (const one of [part.closest('section')!, part]) one.scrollIntoView({ block: 'nearest' });
}
