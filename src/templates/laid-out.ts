/** Ionic's content shows what it holds a little after it is mounted; until then nothing in it has a size or takes the focus. */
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
