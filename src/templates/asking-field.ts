/** The field that a page or pop-up begins with, marked `autofocus`: browsers heed the mark only once for a document. */
export const askingField = (page: Element): HTMLElement | null => page.querySelector('[autofocus]');
