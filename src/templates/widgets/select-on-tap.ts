let hadFocus = false;

/** Listeners around an input: the first tap selects what is there, so that typing replaces it; a second sets the cursor. */
export const selectOnFirstTap = {
  mousedown({ currentTarget, target }: Event): void {
    hadFocus = (currentTarget as Element).contains(document.activeElement);
    // A phone that finds a selection under the finger would leave it as it is.
    if (hadFocus && target instanceof HTMLInputElement && hasSelection(target)) target.setSelectionRange(0, 0);
  },

  // A phone sets the cursor when the finger is lifted: only a click comes after that.
  click({ target }: Event): void {
    if (!hadFocus && target instanceof HTMLInputElement && !hasSelection(target)) target.select();
  },
};

const hasSelection = ({ selectionStart, selectionEnd }: HTMLInputElement): boolean => selectionStart !== selectionEnd;
