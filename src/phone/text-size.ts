/** Pixels of Apple's text style, and of the root of the page, while the phone's text has its standard size. */
const STANDARD = { style: 17, root: 16 };

/** An iPhone enlarges the page for a field with text below 16 px. At the standard size fields have 17. */
const LEAST = 16 / 17;

/** The screens have no room for text that is larger still. */
const MOST = 2;

/** Other phones enlarge a page's text by themselves. An iPhone tells its text size only by the size of a text style. */
export function followTextSize(): void {
  if (!CSS.supports('(font: -apple-system-body) and (-webkit-touch-callout: none)')) return;
  const sample = document.body.appendChild(document.createElement('div'));
  sample.style.cssText = 'position: absolute; visibility: hidden; width: 1em; height: 1em; font: -apple-system-body';
  const follow = () => {
    const scale = parseFloat(getComputedStyle(sample).fontSize) / STANDARD.style;
    document.documentElement.style.fontSize = `${Math.min(Math.max(scale, LEAST), MOST) * STANDARD.root}px`;
  };
  new ResizeObserver(follow).observe(sample);
}
