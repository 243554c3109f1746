import type { Locator } from '@playwright/test';

/** Milliseconds of the main thread's own time, so that a busy machine adds little to them. */
export interface Work {
  all: number;
  longestTask: number;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds of the thread's own time. */
  tdur?: number;
  args?: { name?: string };
}

/** What a tap leads to, until the expression `isDone` holds in the page and that is drawn. */
export async function workAfterTap(target: Locator, isDone: string, cpuThrottling: number): Promise<Work> {
  const page = target.page();
  const browser = page.context().browser()!;
  // Found beforehand: the search would count as work of the page.
  const element = await target.elementHandle();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: cpuThrottling });
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline'] });
  await element.evaluate((button: HTMLElement) => button.click());
  await page.evaluate(`(${String(drawn)})(() => ${isDone})`);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await session.detach();

  const mainThreads = traceEvents.filter(({ args }) => args?.name === 'CrRendererMain');
  const tasks = traceEvents
    .filter(({ name, pid, tid }) => name === 'RunTask' && mainThreads.some((one) => one.pid === pid && one.tid === tid))
    .map(({ tdur = 0 }) => tdur / 1000);
  return { all: tasks.reduce((sum, task) => sum + task, 0), longestTask: Math.max(...tasks) };
}

/** Runs in the page. */
async function drawn(isDone: () => boolean): Promise<void> {
  const frame = () => new Promise(requestAnimationFrame);
  while (!isDone()) await frame();
  await frame();
  await frame();
}
