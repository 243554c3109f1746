import type { Browser } from '@playwright/test';

/**
 * A new tab that Playwright doesn't watch. Otherwise Playwright would have the page copy each answer of the server,
 * which takes longer than reading a large device list.
 */
export async function openTab(browser: Browser) {
  const session = await browser.newBrowserCDPSession();
  const { browserContextId } = await session.send('Target.createBrowserContext');
  const { targetId } = await session.send('Target.createTarget', { url: 'about:blank', browserContextId });
  const { sessionId } = await session.send('Target.attachToTarget', { targetId });

  const waiting: ((result: unknown) => void)[] = [];
  session.on('Target.receivedMessageFromTarget', ({ message }) => {
    const { id, result } = JSON.parse(message) as { id?: number; result: unknown };
    if (id !== undefined) waiting[id](result);
  });

  return {
    /** A command of the DevTools protocol. */
    send<Result>(method: string, params = {}): Promise<Result> {
      const result = new Promise((resolve) => waiting.push(resolve));
      const message = JSON.stringify({ id: waiting.length - 1, method, params });
      void session.send('Target.sendMessageToTarget', { sessionId, message });
      return result as Promise<Result>;
    },
    async close(): Promise<void> {
      await session.send('Target.disposeBrowserContext', { browserContextId });
      await session.detach();
    },
  };
}

export interface Metrics {
  metrics: { name: string; value: number }[];
}

/** Milliseconds that a tab's main thread has worked so far. */
export const busyTime = ({ metrics }: Metrics): number =>
  metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
