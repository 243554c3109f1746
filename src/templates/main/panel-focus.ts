import { watch, type Ref } from 'vue';
import { overlayText } from '@/app/screen/overlay';
import { focusStart } from '@/templates/asking-field';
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
      if (place?.isConnected) place.focus({ preventScroll: true });
      else focusStart(panel);
    },
    { flush: 'post' },
  );

  return ({ target }: Event): void => void (place = (target as Element).closest<HTMLElement>(CONTROLS) ?? place);
}
