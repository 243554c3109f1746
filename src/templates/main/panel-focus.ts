import { watch, type Ref } from 'vue';
import { overlayText } from '@/app/overlay';
import { askingField } from '@/templates/asking-field';
import { popUpsInView } from '@/templates/present-pop-up';

const CONTROLS = 'button, a, input, select, textarea, [tabindex]';

/**
 * Gives a panel the focus whenever nothing lies over it any more: at first on its title, later where the user was.
 * Returns the listener that notes that place; it needs the taps as well, since an iPhone focuses no tapped button.
 */
export function usePanelFocus(frame: Readonly<Ref<HTMLElement | null>>, isShown: () => boolean) {
  let place: HTMLElement | null = null;

  watch(
    () => isShown() && !popUpsInView.value && overlayText.value === undefined,
    (isFree) => {
      const panel = frame.value;
      if (!isFree || !panel || panel.contains(document.activeElement)) return;
      (place?.isConnected ? place : startOf(panel))?.focus({ preventScroll: true });
    },
    { flush: 'post' },
  );

  return ({ target }: Event): void => void (place = (target as Element).closest<HTMLElement>(CONTROLS) ?? place);
}

/** A screen reader says the title that has the focus; a field that takes its place must bring the title along. */
function startOf(panel: HTMLElement): HTMLElement | null {
  const [title, field] = [panel.querySelector('h1'), askingField(panel)];
  field?.setAttribute('aria-description', title?.textContent ?? '');
  return field ?? title;
}
