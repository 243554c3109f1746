import { inTime } from './in-time';
import { isAndroid } from './platform';

/** Pixels of Apple's text style, and of the root of the page, while the phone's text has its standard size. */
const STANDARD = { style: 17, root: 16 };

/** An iPhone enlarges the page for a field with text below 16 px. At the standard size fields have 17. */
const LEAST = 16 / 17;

/** The screens have no room for text that is larger still. */
const MOST = 2;

/**
 * Milliseconds that the page waits for its text size. One second later the start picture leaves, and would show a white
 * page.
 */
const PATIENCE = 2000;

/**
 * Gives the page the text size that the user has set on the phone; lengths in `rem` grow with it. A phone that is slow
 * to tell the size changes a page that already stands.
 */
export async function followTextSize(): Promise<void> {
  if (isAndroid) await inTime(takeTextSizeOver(), PATIENCE);
  else if (CSS.supports('(font: -apple-system-body) and (-webkit-touch-callout: none)')) followTextStyle();
}

/** Android's web view enlarges letters and lines, but no lengths. A new size in the settings loads the page anew. */
async function takeTextSizeOver(): Promise<void> {
  const { TextZoom } = await import('@capacitor/text-zoom');
  const { value } = await TextZoom.getPreferred();
  await TextZoom.set({ value: 1 });
  scaleText(value);
}

/** An iPhone tells its text size only by the size of a text style. */
function followTextStyle(): void {
  const sample = document.body.appendChild(document.createElement('div'));
  sample.style.cssText = 'position: absolute; visibility: hidden; width: 1em; height: 1em; font: -apple-system-body';
  const follow = () => scaleText(parseFloat(getComputedStyle(sample).fontSize) / STANDARD.style);
  new ResizeObserver(follow).observe(sample);
}

function scaleText(scale: number): void {
  document.documentElement.style.fontSize = `${Math.min(Math.max(scale, LEAST), MOST) * STANDARD.root}px`;
}
