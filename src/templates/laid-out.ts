/**
 * Waits until an element has a size. Ionic shows the content of a page a little after it is mounted: until then nothing
 * in it has a size or takes the focus.
 */
export function laidOut(element: Element): Promise<void> {
  return new Promise((resolve) => {
    const observer = new ResizeObserver(() => {
      if (!element.clientWidth) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(element);
  });
}
