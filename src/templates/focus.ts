import { watch } from 'vue';
import { laidOut } from './laid-out';

const CONTROLS = 'button, a, input, select, textarea, [tabindex]';
const PARTS = 'tr, section, article';
const GO_ON = 'go-on';

/** A control that disappears within so many ms of the user's last act counts as removed by it: answers take a while. */
const RECENT = 30_000;
let lastAct = 0;
for (const type of ['click', 'keydown']) addEventListener(type, () => (lastAct = Date.now()), true);

/**
 * Gives a screen, a panel or a pop-up the focus whenever nothing lies over it any more: at first on its title or the
 * field that asks, later where the user was. If the control there has gone, or goes by what the user does, the nearest
 * title around it gets the focus. Nothing scrolls: a pop-up may have come by itself.
 */
export function useFocus(frame: () => HTMLElement | null | undefined, isInFront: () => boolean): void {
  let place: HTMLElement | null = null;
  /** The parts of the screen around `place`, the innermost first. */
  let parts: HTMLElement[] = [];
  /** A finger has led to `place`, so it has no focus ring. It must not get one either when a key closes a pop-up. */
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
      // Without a recent act of the user, another phone has caused the change, and must not take him from what he
      // reads.
      if (goesNow && Date.now() - lastAct < RECENT) focusPlace(element);
    });
    observer.observe(element, { childList: true, subtree: true });
    onCleanup(() => observer.disconnect());
  });
  watch(
    () => isInFront() && frame(),
    (element) => {
      if (!element || element.contains(document.activeElement)) return;
      if (place) focusPlace(element);
      else focusStart(element, isInFront);
    },
    { flush: 'post' },
  );

  function notePlace(event: Event): void {
    const control = (event.target as Element).closest<HTMLElement>(CONTROLS);
    if (!control) return;
    place = control;
    parts = partsAround(control);
    // No finger is behind a click with a `detail` of 0, which comes from a key, nor behind GO_ON, which the app sends.
    const mayBeFinger = event.type === 'focusin' || (event as UIEvent).detail > 0;
    isByFinger = mayBeFinger && !control.matches(':focus-visible');
  }

  /** Gives the focus to `place`, or to the nearest title that is left: an element that has gone doesn't take it. */
  function focusPlace(element: HTMLElement): void {
    // An iPhone would open a list of choices that gets the focus: its title gets it instead.
    const control = place!.matches('select') ? null : place;
    const focusVisible = isByFinger ? false : undefined;
    for (const target of [control, ...parts.map(titleOfPart), titleOf(element)]) {
      if (element.contains(document.activeElement)) return;
      target?.focus({ preventScroll: true, focusVisible });
    }
  }
}

/** Gives the focus to a field: at once, or when nothing lies over it any more. */
export function goOnAt(field: HTMLElement): void {
  field.scrollIntoView({ block: 'nearest' });
  field.dispatchEvent(new Event(GO_ON, { bubbles: true }));
}

/** Gives the focus to the title of what has just opened, so that screen readers say it; then to the field that asks. */
export function focusStart(frame: HTMLElement, isInFront = () => true): void {
  titleOf(frame).focus({ preventScroll: true });
  void focusAskingField(frame, isInFront);
}

function partsAround(element: HTMLElement): HTMLElement[] {
  const part = element.parentElement?.closest<HTMLElement>(PARTS);
  return part ? [part, ...partsAround(part)] : [];
}

/** The title of a part, or the button in it if the title opens something. */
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
  // Meanwhile the user may have chosen another field, or a pop-up may have opened.
  const isTaken = !isInFront() || !!frame.querySelector(':is(button, input, select, textarea):focus');
  if (isTaken) return;
  field.focus({ preventScroll: true });
  field.select();
}
