import { expect, vi } from 'vitest';
import { signIn } from '@fixtures/sign-in';
import { startAnew } from '@fixtures/start-anew';
import { wait } from '@fixtures/time';
import { noteFreshTree, startLink } from '@/app/link/link';
import { overlayText } from '@/app/screen/overlay';
import { popUps, type PopUp, type PopUpText } from '@/app/screen/pop-ups';
import { prepareMainScreen } from '@/devices/list/main-screen';
import { serverEvents } from '@/server-events';
import { account, gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { deviceList } from '../../cloud/device-list.ts';
import { wallTime } from '../../cloud/simulation/gateway-time.ts';
import { devicesInCloud, garden, newPhone, plantGarden } from './garden.ts';
import { planFaults } from './gateway-plans.ts';
import { calm, connectLink, network, renewNetwork, untilHeard } from './network.ts';
import { below, chance, pick, record, say, throwDice } from './record.ts';
import './order-faults.ts';

// Chains of events that nobody would think of: what the user taps, what another phone does, what the network loses.
// Once all has come to rest, the app must agree with the cloud.

/** A Wednesday in June, ten o'clock in the garden. */
const START = Date.UTC(2026, 5, 10, 10);

/** One thing that may happen. What isn't possible at that moment does nothing, and says nothing. */
export type Happening = () => unknown;

export interface Story {
  /** What may happen, and how often each of these happens in comparison with the others. */
  happenings: [times: number, Happening][];
  /** How many things happen in a chain, and how long it may take until the next, in seconds. */
  length: number;
  waits: number[];
  /** In a new garden, before the first thing happens. */
  begin?: () => unknown;
  /** What others may do while the user thinks about an answer. */
  meanwhile?: Happening;
  /** Sees each pop-up that the user reads. */
  reads?: (popUp: PopUp) => void;
  /** Ends what would keep app and cloud from agreeing, such as a pause. */
  settle?: () => unknown;
  /** Returns what else is wrong at the end, each as "what is wrong: where". */
  faults?: () => string[];
  /** The last thing that happens in a chain without a fault. Returns what is wrong then. */
  finish?: () => Promise<string[]>;
}

/** Plays the chains that `CHAINS` names, such as "17" or "1-500"; tells each kind of fault once, by a short chain. */
export async function playChains(story: Story): Promise<void> {
  const [first, last = first] = (process.env.CHAINS ?? '1-100').split('-').map(Number);
  const kinds = new Map<string, number[]>();
  for (let chain = first; chain <= last; chain++) {
    const faults = await play(story, chain, stepsOf(story, chain));
    for (const kind of new Set(faults.map(kindOf))) kinds.set(kind, [...(kinds.get(kind) ?? []), chain]);
    if (first === last) console.log(record.lines.join('\n'));
  }
  const tales: string[] = [];
  for (const [kind, [chain, ...others]] of kinds) {
    const steps = await shorten(story, chain, kind);
    const faults = await play(story, chain, steps);
    const title = `Chain ${chain}${others.length ? `, and ${others.length} more` : ''}:`;
    tales.push([title, ...record.lines, ...faults.map((fault) => `WRONG: ${fault}`)].join('\n'));
  }
  if (tales.length) expect.fail(`\n\n${tales.join('\n\n')}\n`);
}

/** For long runs, and for shortening what they find. */
export const patience = { timeout: 3_600_000 };

/** What the user does, unless something covers the screen. */
export const tap =
  (act: () => unknown): Happening =>
  async () => {
    if (popUps.length || overlayText.value !== undefined) return;
    network.tappedAt = Date.now();
    await asUser(act);
  };

export async function asUser(act: () => unknown): Promise<void> {
  network.isTapped = true;
  act();
  await wait(0);
  network.isTapped = false;
}

/** Time runs, and the app's heartbeat with it. */
export async function pass(seconds: number): Promise<void> {
  for (let left = seconds; left > 0; left--) await wait(Math.min(1, left));
}

/** Each step is a number, which decides what happens in it. */
const stepsOf = ({ length }: Story, chain: number): number[] =>
  Array.from({ length }, (_, index) => chain * 1000 + index);

/** What is wrong, without the place and the values. */
const kindOf = (fault: string): string => fault.split(':')[0];

/** Leaves out steps for as long as the same kind of fault stays. */
async function shorten(story: Story, chain: number, kind: string): Promise<number[]> {
  let steps = stepsOf(story, chain);
  for (let size = Math.ceil(steps.length / 2); size >= 1; size = Math.floor(size / 2)) {
    for (let at = 0; at < steps.length;) {
      const fewer = steps.toSpliced(at, size);
      if ((await play(story, chain, fewer)).map(kindOf).includes(kind)) steps = fewer;
      else at += size;
    }
  }
  return steps;
}

/** Plays one chain in a new garden, and tells what is wrong once all has come to rest. */
async function play(story: Story, chain: number, steps: number[]): Promise<string[]> {
  throwDice(chain);
  // Each chain has only some of all that may happen, so that these meet more often.
  const happenings = story.happenings
    .filter(() => chance(0.35))
    .flatMap(([times, happening]) => Array<Happening>(times).fill(happening));
  openGarden();
  await story.begin?.();
  await pass(1);
  for (const step of steps) {
    throwDice(step);
    await pick(happenings)?.();
    await pass(pick(story.waits));
    await closePopUps(story, false);
    const faults = chance(0.1) ? await judge(story) : [];
    if (faults.length) return faults;
  }
  const faults = await judge(story);
  return faults.length ? faults : ((await story.finish?.()) ?? []);
}

/** Lets all come to rest, and tells what is wrong then. */
async function judge(story: Story): Promise<string[]> {
  calm();
  await story.settle?.();
  for (let round = 0; round < 3; round++) {
    await pass(30);
    await closePopUps(story, true);
  }
  // A moved device has to find its new gateway, and to report there.
  while (Date.now() < garden.movedAt + 100_000) await pass(10);
  while (untilHeard() > 1) await pass(untilHeard() / 1000);
  return [
    ...record.faults,
    ...differences(account.value, deviceList(newPhone().phone).device),
    ...devicesInCloud().flatMap(({ device }) => planFaults(device)),
    ...clockFaults(),
    ...(overlayText.value === undefined ? [] : ['the screen stays covered']),
    ...(story.faults?.() ?? []),
  ];
}

/** Where the app takes it to be another time in the garden. */
const clockFaults = (): string[] =>
  gateways.value.flatMap((gateway) => {
    const seconds = Math.abs(gatewayTime(gateway)! - wallTime(gateway, garden.world.clock.now()).getTime()) / 1000;
    return seconds < 20 ? [] : [`a gateway's clock is wrong: ${gateway.name}, by ${seconds} s`];
  });

function openGarden(): void {
  vi.clearAllTimers();
  vi.setSystemTime(START);
  startAnew();
  plantGarden();
  renewNetwork();
  network.cutShortAt = 0;
  Object.assign(record, { start: START, lines: [], faults: [] });
  signIn(newPhone().phone);
  noteFreshTree();
  network.comesUpAt = START + (chance(0.1) ? 7 + below(54) : 0) * 1000;
  if (isOpen) return connectLink();
  isOpen = true;
  prepareMainScreen();
  startLink(serverEvents);
}

/** The app is loaded once, for all chains. */
let isOpen = false;

/** Closes the newest pop-up first, as it lies over the others. */
async function closePopUps(story: Story, isEnd: boolean): Promise<void> {
  for (let popUp = popUps.at(-1); popUp; popUp = popUps.at(-1)) {
    if (!isEnd && chance(0.1)) await story.meanwhile?.();
    if (popUps.at(-1) !== popUp) continue;
    story.reads?.(popUp);
    const result = answerTo(popUp, isEnd);
    say(`pop-up "${textOf(popUp)}": ${JSON.stringify(result) ?? 'no'}`);
    if (result) network.tappedAt = Date.now();
    if (result && endsDuty(popUp)) network.agreedAt = Date.now();
    const { close } = popUp;
    await asUser(() => close(result));
  }
}

function answerTo(popUp: PopUp, isEnd: boolean): unknown {
  const { page, props } = popUp;
  if (textOf(popUp).startsWith(words.lastStartGoesOn.split('{')[0])) return true;
  // An interval plan in force has to go on from some day.
  if (page === 'interval-start' && props.occasion === 'changed') return props.start;
  if (isEnd || chance(0.5)) return undefined;
  if (page === 'move-device') return gateways.value.find(({ macaddr }) => macaddr !== props.gMacaddr)?.macaddr;
  return page === 'interval-start' ? { Y: 2026, X: 6, Z: pick([11, 12, 13]) } : true;
}

/** Whether the user reads that a valve stops being a master valve. A form tells it for as long as it is open. */
const endsDuty = (popUp: PopUp): boolean =>
  popUp.page === 'move-device' || [Lan.setMaster18, Lan.setMaster4].some((text) => textOf(popUp).includes(text));

function textOf({ page, props }: PopUp): string {
  const text = props.text as PopUpText | undefined;
  return typeof text === 'object' ? text.markup : (text ?? page);
}

/** Fields that only reports and instant waterings change. */
const liveFields =
  /\.(status|topo|manualMode|prevMode|battery|on(Duration|DurSec|Stamp)|total|totalSec|vel|vol|volExp|wFlag|isFakeOff|ecoW)$/;

/** If an older gateway doesn't keep to a plan, the app may remember a first day that the server has dropped. */
const firstDay = /intervalMode\.\d+\.[YXZ]$/;

/** Where the app's records are unlike the cloud's. A field that is off, empty or missing says the same. */
function differences(app: unknown, cloud: unknown, path = ''): string[] {
  if (app === cloud || (isOff(app) && isOff(cloud)) || liveFields.test(path)) return [];
  if (cloud === undefined && firstDay.test(path)) return [];
  if (!isTree(app) || !isTree(cloud)) {
    const field = path.replace(/^.*\.(?=[a-z])/i, '');
    return [
      `the app holds another ${field} than the cloud: ${path}, ${JSON.stringify(app)} and ${JSON.stringify(cloud)}`,
    ];
  }
  const fields = new Set([...Object.keys(app), ...Object.keys(cloud)]);
  return [...fields].flatMap((field) => differences(app[field], cloud[field], `${path}.${field}`));
}

const isOff = (value: unknown): boolean => !value || (Array.isArray(value) && !value.length);

const isTree = (value: unknown): value is Record<string, unknown> => !!value && typeof value === 'object';
