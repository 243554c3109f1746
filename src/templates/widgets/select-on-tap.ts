let hadFocus = false;

/**
 * Listeners around an input: the first tap selects the text, so that typing replaces it; a second one sets the cursor.
 */
export const selectOnFirstTap = {
  mousedown({ currentTarget, target }: Event): void {
    hadFocus = (currentTarget as Element).contains(document.activeElement);
    // A phone doesn't set the cursor where the finger meets a selection: so the selection is taken off first.
    if (hadFocus && target instanceof HTMLInputElement && hasSelection(target)) target.setSelectionRange(0, 0);
  },

  // A phone sets the cursor when the finger is lifted. Only a click comes later, and can select the text.
  click({ target }: Event): void {
    if (!hadFocus && target instanceof HTMLInputElement && !hasSelection(target)) target.select();
  },
};

const hasSelection = ({ selectionStart, selectionEnd }: HTMLInputElement): boolean => selectionStart !== selectionEnd;
