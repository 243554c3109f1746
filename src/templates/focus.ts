import { watch } from 'vue';
import { laidOut } from './laid-out';

const CONTROLS = 'button, a, input, select, textarea, [tabindex]';
const GO_ON = 'go-on';

/**
 * Gives a screen, a panel or a pop-up the focus whenever nothing lies over it any more: at first on its title or the
 * field that asks, later where the user was, or on the title if that place has gone. Nothing scrolls: a pop-up may have
 * come by itself.
 */
export function useFocus(frame: () => HTMLElement | null | undefined, isInFront: () => boolean): void {
  let place: HTMLElement | null = null;

  watch(frame, (element) => {
    element?.addEventListener('focusin', notePlace);
    // An iPhone gives a tapped button no focus.
    element?.addEventListener('click', notePlace, true);
    element?.addEventListener(GO_ON, (event) => {
      notePlace(event);
      if (isInFront()) place?.focus();
    });
  });
  watch(
    () => isInFront() && frame(),
    (element) => {
      if (!element || element.contains(document.activeElement)) return;
      if (!place) return focusStart(element, isInFront);
      // An iPhone opens a list of choices that gets the focus.
      if (!place.matches('select')) place.focus({ preventScroll: true });
      if (!element.contains(document.activeElement)) titleOf(element).focus({ preventScroll: true });
    },
    { flush: 'post' },
  );

  function notePlace({ target }: Event): void {
    place = (target as Element).closest<HTMLElement>(CONTROLS) ?? place;
  }
}

/** Has the user go on at a field: at once, or when nothing lies over it any more. */
export function goOnAt(field: HTMLElement): void {
  field.scrollIntoView({ block: 'nearest' });
  field.dispatchEvent(new Event(GO_ON, { bubbles: true }));
}

/** For what has just opened: a screen reader says the title that has the focus. */
export function focusStart(frame: HTMLElement, isInFront = () => true): void {
  titleOf(frame).focus({ preventScroll: true });
  void focusAskingField(frame, isInFront);
}

const titleOf = (frame: HTMLElement): HTMLElement => frame.querySelector<HTMLElement>('h1[tabindex]') ?? frame;

/**
 * Gives the focus to the field that is marked with `autofocus`; browsers heed that mark only once for a document. What
 * is typed replaces what is there. A screen reader says the title with it.
 */
async function focusAskingField(frame: HTMLElement, isInFront: () => boolean): Promise<void> {
  const field = frame.querySelector<HTMLInputElement>('input[autofocus]');
  if (!field) return;
  field.setAttribute('aria-description', frame.querySelector('h1')?.textContent ?? '');
  await laidOut(field);
  // The user may have been quicker, or a pop-up.
  const isTaken = !isInFront() || !!frame.querySelector(':is(button, input, select, textarea):focus');
  if (isTaken) return;
  field.focus({ preventScroll: true });
  field.select();
}
