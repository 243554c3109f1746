let hadFocus = false;

/** Listeners around an input: the first tap selects what is there, so that typing replaces it; a second sets the cursor. */
export const selectOnFirstTap = {
  pointerdown({ currentTarget }: Event): void {
    hadFocus = (currentTarget as Element).contains(document.activeElement);
  },

  // A phone sets the cursor when the finger is lifted: only a click comes after that.
  click({ target }: Event): void {
    const isTap = target instanceof HTMLInputElement && target.selectionStart === target.selectionEnd;
    if (isTap && !hadFocus) target.select();
  },
};
