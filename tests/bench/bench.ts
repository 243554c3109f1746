import { expect, test, type Browser, type Locator, type Page } from '@playwright/test';
import type { SignIn } from '../../cloud/demo/demo.ts';
import type { TemplateName } from '../../cloud/demo/templates.ts';
import type { SignInResponse } from '../../src/protocol/http.ts';
import { newAccount } from '../fixtures/browser/cloud.ts';
import { pressBack, signIn, signInByHand } from '../fixtures/browser/phone.ts';
import { heartbeat, median, timeHeartbeats } from './heartbeat.ts';
import { load, type Load } from './loading.ts';
import { workAfterTap, type Work } from './tapping.ts';

const CPU_THROTTLING = Number(process.env.CPU_THROTTLING ?? 4);
const LOADS = 9;
const TAPS = 3;
const MINUTE = 60_000;
const APP = `http://localhost:${process.env.APP_PORT}/`;
const EMPTY_PAGE = `http://localhost:${process.env.EMPTY_PORT}/`;

/** What was measured, the app's value, the value to compare it with, and the aim. */
type Row = [what: string, app: string, floor: string, aim?: string];

type Session = Record<string, string>;

measure('First card of an ordinary garden, against the empty page', async (browser) =>
  loading(browser, await sessionOf('garden', APP), {}, 2.5),
);

measure('First card of the largest account, against an empty page that reads the same list', async (browser) =>
  loading(browser, await sessionOf('largest', APP), await sessionOf('largest', EMPTY_PAGE), 1.3),
);
measure('Back to a list of 60 cards, against first drawing them', comingBack);
measure('A month plan of 1200 slots opens in its editor, against a plan of 100', openingPlans);
measure('Heartbeat with 60 outlets watering, against the empty page', watering);
measure('An hour of reports, against the empty page', anHour);

function measure(title: string, take: (browser: Browser) => Promise<Row[]>): void {
  test(title, async ({ browser }) => {
    const lines = [['', 'app', 'floor', 'aim'], ...(await take(browser))].map(
      ([what, app, floor, aim = '']) => what.padEnd(44) + app.padStart(18) + floor.padStart(16) + `   ${aim}`,
    );
    console.log(['', title, ...lines, ''].join('\n'));
  });
}

/** Signs in to a new account at the local cloud that serves this page. */
async function sessionOf(template: TemplateName, page: string): Promise<Session> {
  const post = async <Reply>(path: string, body: object) => {
    const init = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
    return (await (await fetch(page + path, init)).json()) as Reply;
  };
  const { name, password } = (await post<{ signIn: SignIn }>('control/newAccount', { template })).signIn;
  const { token, credential } = await post<SignInResponse>('auth/signin', { username: name, password });
  return { token, userId: credential._id, ownerId: credential._id, userName: name, inviteeLogin: 'false' };
}

/** From the navigation to the first device card, signed in; on the empty page to its line of text. */
async function loading(browser: Browser, inApp: Session, inEmptyPage: Session, aim: number): Promise<Row[]> {
  const app: Load[] = [];
  const empty: Load[] = [];
  for (let count = 0; count < LOADS; count++) {
    app.push(await load(browser, `${APP}#/get-gateways/0`, CPU_THROTTLING, inApp));
    empty.push(await load(browser, EMPTY_PAGE, CPU_THROTTLING, inEmptyPage));
  }
  const middle = (loads: Load[], time: 'ms' | 'busy') => median(loads.map((one) => one[time]));
  return [
    compared('Until it shows', middle(app, 'ms'), middle(empty, 'ms'), aim),
    compared('Main thread in that time', middle(app, 'busy'), middle(empty, 'busy'), aim),
    ['Code, styles and pictures loaded before', kB(app[0].files), kB(empty[0].files)],
    ['Device list loaded before', kB(app[0].list), kB(empty[0].list)],
  ];
}

async function comingBack(browser: Browser): Promise<Row[]> {
  const page = await openLargest(browser);
  const allShow = "document.querySelectorAll('article.card')[59]?.checkVisibility({ visibilityProperty: true })";
  const first = await workAfterTap(button(page, 'Show all'), allShow, CPU_THROTTLING);
  const returns: number[] = [];
  while (returns.length < TAPS) {
    await button(page, /^Create \/ Edit/).tap();
    returns.push((await workAfterTap(button(page, 'Back'), allShow, CPU_THROTTLING)).all);
  }
  await page.close();
  return [compared('Main thread', median(returns), first.all, 0.1)];
}

async function openingPlans(browser: Browser): Promise<Row[]> {
  const page = await openLargest(browser);
  await button(page, /^Create \/ Edit/).tap();
  const small = await openEditor(page, '#oddEvenMode', 100);
  const large = await openEditor(page, '#monthMode', 1200);
  await page.close();
  return [
    ['Longest task', ms(large.longestTask), ms(small.longestTask), 'under 200 ms'],
    ['Main thread until the last row is there', ms(large.all), ms(small.all)],
  ];
}

async function openEditor(page: Page, mode: string, slots: number): Promise<Work> {
  const isComplete = `document.querySelectorAll('.editor tbody tr').length === ${slots}`;
  const section = page.locator(mode);
  const head = section.locator('h2 button');
  if ((await head.getAttribute('aria-expanded')) === 'false') await head.tap();
  const openings: Work[] = [];
  while (openings.length < TAPS) {
    openings.push(await workAfterTap(button(section, 'Edit'), isComplete, CPU_THROTTLING));
    await pressBack(page);
  }
  const middle = (time: keyof Work) => median(openings.map((one) => one[time]));
  return { all: middle('all'), longestTask: middle('longestTask') };
}

async function openLargest(browser: Browser): Promise<Page> {
  const page = await browser.newPage();
  await signInByHand(page, (await newAccount('largest', { now: Date.now() })).signIn);
  await page.getByRole('article').first().waitFor();
  return page;
}

/** An ordinary second, while all outlets of the shown gateway water and stand in the list. */
async function watering(browser: Browser): Promise<Row[]> {
  const account = await newAccount('largest', { now: Date.now(), sleepTime: 0 });
  const page = await browser.newPage();
  await timeHeartbeats(page);
  await signInByHand(page, account.signIn);
  await page.getByRole('button', { name: 'Show all' }).tap();
  await waterAll(account);
  await expect(page.getByRole('progressbar')).toHaveCount(60);
  const app = await heartbeat(page, CPU_THROTTLING);
  await page.goto(EMPTY_PAGE);
  const empty = await heartbeat(page, CPU_THROTTLING);
  await page.close();
  return [
    ['Computing', ms(app.computing), ms(empty.computing), 'under 4 ms'],
    ['Main thread in that second, with drawing', ms(app.all), ms(empty.all)],
  ];
}

/** The heap after an hour of reports, against the first minute. */
async function anHour(browser: Browser): Promise<Row[]> {
  const account = await newAccount('largest', { sleepTime: 0 });
  const page = await browser.newPage();
  await signIn(page, account.signIn);
  await page.getByRole('article').first().waitFor();
  await waterAll(account);
  const pass = (minutes: number) => account.advance(page, minutes * MINUTE);
  const app = await growth(page, pass);
  await page.goto(EMPTY_PAGE);
  const empty = await growth(page, (minutes) => page.clock.runFor(minutes * MINUTE));
  await page.close();
  return [['Heap after a minute and after an hour', app, empty, 'no growth']];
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

function button(within: Page | Locator, name: string | RegExp): Locator {
  return within.getByRole('button', { name }).first();
}

function compared(what: string, app: number, floor: number, aim: number): Row {
  return [what, ms(app), ms(floor), `at most ${aim} times; is ${(app / floor).toFixed(2)}`];
}
