import type { Browser } from '@playwright/test';
import { busyTime, openTab, type Metrics } from './tab.ts';

export interface Load {
  /** Until the content is on the screen. */
  ms: number;
  /** The main thread's own time in that; a busy machine adds little to it. */
  busy: number;
  /** Code, styles and pictures; the device list for itself. */
  files: number;
  list: number;
}

type SeenInPage = Omit<Load, 'busy'>;

/** Loads a page as for the first time, until it shows an `article`. */
export async function load(
  browser: Browser,
  url: string,
  cpuThrottling: number,
  session: Record<string, string> = {},
): Promise<Load> {
  const tab = await openTab(browser);
  await tab.send('Emulation.setCPUThrottlingRate', { rate: cpuThrottling });
  await tab.send('Page.enable');
  await tab.send('Performance.enable', { timeDomain: 'threadTicks' });
  await tab.send('Page.addScriptToEvaluateOnNewDocument', {
    source: `Object.assign(sessionStorage, ${JSON.stringify(session)}); var load = (${String(awaitContent)})()`,
  });
  await tab.send('Page.navigate', { url });
  const answer = { expression: 'load', awaitPromise: true, returnByValue: true };
  const { result } = await tab.send<{ result: { value: SeenInPage } }>('Runtime.evaluate', answer);
  const busy = busyTime(await tab.send<Metrics>('Performance.getMetrics'));
  await tab.close();
  return { ...result.value, busy };
}

/** Runs in the page. */
function awaitContent(): Promise<SeenInPage> {
  return new Promise((resolve) => {
    function look(): void {
      const content = document.querySelector('article');
      const isVisible = content?.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      // The frame that shows it is drawn right after this.
      if (isVisible) setTimeout(tell);
      else requestAnimationFrame(look);
    }
    function tell(): void {
      const ms = performance.now();
      const sizes = { files: 0, list: 0 };
      for (const file of performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        sizes[file.name.includes('/get-gateways') ? 'list' : 'files'] += file.decodedBodySize;
      resolve({ ms, ...sizes });
    }
    look();
  });
}
