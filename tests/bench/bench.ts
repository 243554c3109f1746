import { expect, test, type Browser, type Page } from '@playwright/test';
import { newAccount } from '../cloud.ts';
import { signIn } from '../phone.ts';
import { heartbeat, median, timeHeartbeats } from './heartbeat.ts';
import { load, type Load } from './loading.ts';

const CPU_THROTTLING = 4;
const LOADS = 9;
const MINUTE = 60_000;
const EMPTY_PAGE = `http://localhost:${process.env.EMPTY_PORT}/`;

/** What was measured, for the app and for the empty page, and what is aimed at. */
type Row = [what: string, app: string, empty: string, aim?: string];

test('speed', async ({ browser }) => {
  const rows = [...(await loading(browser)), ...(await watering(browser)), await anHour(browser)];
  const lines = [['', 'app', 'empty page', 'aim'], ...rows].map(
    ([what, app, empty, aim = '']) => what.padEnd(44) + app.padStart(18) + empty.padStart(16) + `   ${aim}`,
  );
  console.log(['', ...lines, ''].join('\n'));
});

/** From the navigation to the first device card, signed in; on the empty page to its line of text. */
async function loading(browser: Browser): Promise<Row[]> {
  const page = await browser.newPage();
  await signIn(page, (await newAccount('largest')).signIn);
  await page.getByRole('article').first().waitFor();
  const address = page.url();
  const session = await page.evaluate(() => ({ ...sessionStorage }));
  await page.close();

  const app: Load[] = [];
  const empty: Load[] = [];
  for (let count = 0; count < LOADS; count++) {
    app.push(await load(browser, address, CPU_THROTTLING, session));
    empty.push(await load(browser, EMPTY_PAGE, CPU_THROTTLING));
  }
  const [appTime, emptyTime] = [app, empty].map((loads) => median(loads.map(({ ms }) => ms)));
  const times = (appTime / emptyTime).toFixed(1);
  return [
    [
      'First device card',
      `${appTime.toFixed()} ms`,
      `${emptyTime.toFixed()} ms`,
      `at most 2.5 times as long; is ${times}`,
    ],
    ['Code, styles and pictures loaded before', kB(app[0].files), kB(empty[0].files)],
    ['Device list loaded before', kB(app[0].list), '-'],
  ];
}

/** An ordinary second, while all outlets of the shown gateway water and stand in the list. */
async function watering(browser: Browser): Promise<Row[]> {
  const account = await newAccount('largest', { sleepTime: 0 });
  const page = await browser.newPage();
  await timeHeartbeats(page);
  await signIn(page, account.signIn);
  await page.getByRole('button', { name: 'Show all' }).tap();
  await waterAll(account);
  await expect(page.getByRole('progressbar')).toHaveCount(60);
  const app = await heartbeat(page, CPU_THROTTLING);
  await page.goto(EMPTY_PAGE);
  const empty = await heartbeat(page, CPU_THROTTLING);
  await page.close();
  return [
    ['Heartbeat, 60 outlets watering', ms(app.computing), ms(empty.computing), 'under 4 ms'],
    ['Main thread in that second, with drawing', ms(app.all), ms(empty.all)],
  ];
}

/** The heap after an hour of reports, against the first minute. */
async function anHour(browser: Browser): Promise<Row> {
  const account = await newAccount('largest', { sleepTime: 0 });
  const page = await browser.newPage();
  await page.clock.install();
  await signIn(page, account.signIn);
  await page.getByRole('article').first().waitFor();
  await waterAll(account);
  const pass = (minutes: number) => account.advance(page, minutes * MINUTE);
  const app = await growth(page, pass);
  await page.goto(EMPTY_PAGE);
  const empty = await growth(page, (minutes) => page.clock.runFor(minutes * MINUTE));
  await page.close();
  return ['Heap after a minute and after an hour', app, empty, 'no growth'];
}

async function growth(page: Page, pass: (minutes: number) => Promise<void>): Promise<string> {
  await pass(1);
  const first = await heapSize(page);
  await pass(59);
  return `${first.toFixed(1)} -> ${(await heapSize(page)).toFixed(1)} MB`;
}

async function heapSize(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 1e6;
}

/** Every outlet of the first gateway waters for ten hours. */
async function waterAll({ tree, send }: Awaited<ReturnType<typeof newAccount>>): Promise<void> {
  const [{ macaddr: gId, pendravel = [] }] = (await tree()).nexora;
  const pulses = { eco: false, ecoOn: 0, ecoOff: 0, ecoOnS: 0, ecoOffS: 0 };
  const order = { ...pulses, action: true, duration: 600, doBackSwitch: true, susFlag: false } as const;
  await Promise.all(pendravel.map(({ macaddr: tId }) => send('activateManualMode', { gId, tId, ...order })));
}

const ms = (value: number): string => `${value.toFixed(1)} ms`;
const kB = (bytes: number): string => `${Math.round(bytes / 1000)} kB`;
