import { watch } from 'vue';
import { laidOut } from './laid-out';

const CONTROLS = 'button, a, input, select, textarea, [tabindex]';
const PARTS = 'tr, section, article';
const GO_ON = 'go-on';

/** What goes within so many ms of the user's last act counts as his doing: an answer takes a while. */
const RECENT = 30_000;
let lastAct = 0;
for (const type of ['click', 'keydown']) addEventListener(type, () => (lastAct = Date.now()), true);

/**
 * Gives a screen, a panel or a pop-up the focus whenever nothing lies over it any more: at first on its title or the
 * field that asks, later where the user was. If that place has gone, or goes by what he does, the nearest title around it
 * takes over. Nothing scrolls: a pop-up may have come by itself.
 */
export function useFocus(frame: () => HTMLElement | null | undefined, isInFront: () => boolean): void {
  let place: HTMLElement | null = null;
  /** The parts of the screen that the place is in, the innermost first. */
  let parts: HTMLElement[] = [];
  /** A finger has led there, so that it has no ring: none shall come from a key that closes a pop-up. */
  let isByFinger = false;

  watch(frame, (element, _, onCleanup) => {
    if (!element) return;
    element.addEventListener('focusin', notePlace);
    // An iPhone gives a tapped button no focus.
    element.addEventListener('click', notePlace, true);
    element.addEventListener(GO_ON, (event) => {
      notePlace(event);
      if (isInFront()) place?.focus();
    });
    const observer = new MutationObserver((changes) => {
      if (!place || place.isConnected || !isInFront()) return;
      const goesNow = changes.some(({ removedNodes }) => [...removedNodes].some((node) => node.contains(place)));
      // What another phone does must not take the user away from where he reads by now.
      if (goesNow && Date.now() - lastAct < RECENT) goBack(element);
    });
    observer.observe(element, { childList: true, subtree: true });
    onCleanup(() => observer.disconnect());
  });
  watch(
    () => isInFront() && frame(),
    (element) => {
      if (!element || element.contains(document.activeElement)) return;
      if (place) goBack(element);
      else focusStart(element, isInFront);
    },
    { flush: 'post' },
  );

  function notePlace(event: Event): void {
    const control = (event.target as Element).closest<HTMLElement>(CONTROLS);
    if (!control) return;
    place = control;
    parts = partsAround(control);
    // A click that comes from a key counts no taps. To a field the app may lead by itself.
    const mayBeFinger = event.type === 'focusin' || (event as UIEvent).detail > 0;
    isByFinger = mayBeFinger && !control.matches(':focus-visible');
  }

  /** To the place, or to the nearest title that is left: what has gone takes no focus. */
  function goBack(element: HTMLElement): void {
    // An iPhone opens a list of choices that gets the focus.
    const control = place!.matches('select') ? null : place;
    const focusVisible = isByFinger ? false : undefined;
    for (const target of [control, ...parts.map(titleOfPart), titleOf(element)]) {
      if (element.contains(document.activeElement)) return;
      target?.focus({ preventScroll: true, focusVisible });
    }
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

function partsAround(element: HTMLElement): HTMLElement[] {
  const part = element.parentElement?.closest<HTMLElement>(PARTS);
  return part ? [part, ...partsAround(part)] : [];
}

/** A title that opens something is a button. */
function titleOfPart(part: HTMLElement): HTMLElement | null {
  const title = part.querySelector<HTMLElement>('h2, h3, th');
  const control = title?.querySelector<HTMLElement>(CONTROLS);
  if (title && !control) title.tabIndex = -1;
  return control ?? title;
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
