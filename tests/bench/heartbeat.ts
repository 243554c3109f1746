import type { Page } from '@playwright/test';
import { busyTime } from './tab.ts';

const SECONDS = 20;

export interface Second {
  /** What the app computes in its heartbeat. */
  computing: number;
  /** All that the main thread does in that second, drawing above all. */
  all: number;
}

/** Takes the time of every heartbeat of the pages that are opened from now on. */
export async function timeHeartbeats(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const times: number[] = [];
    const start = window.setInterval.bind(window) as (beat: () => void, ms?: number) => number;
    const timed = (beat: () => void, ms?: number) =>
      start(() => {
        const begun = performance.now();
        beat();
        // A microtask runs after the updates that the beat has caused.
        queueMicrotask(() => times.push(performance.now() - begun));
      }, ms);
    Object.assign(window, { times, setInterval: timed });
  });
}

/** Milliseconds on the main thread in an ordinary second. */
export async function heartbeat(page: Page, cpuThrottling: number): Promise<Second> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: cpuThrottling });
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busy = async () => busyTime(await session.send('Performance.getMetrics'));

  await page.evaluate('times.length = 0');
  const seconds: number[] = [];
  for (let before = await busy(); seconds.length < SECONDS;) {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const now = await busy();
    seconds.push(now - before);
    before = now;
  }
  const beats = await page.evaluate<number[]>('times');
  await session.detach();
  return { computing: beats.length ? median(beats) : 0, all: median(seconds) };
}

export const median = (values: number[]): number => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];
