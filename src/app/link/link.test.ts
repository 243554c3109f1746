/*
 * Plays the server: the mocked `openLink` hands over the listener that `startLink` registers, so
 * that a test can call `connected` and `event` itself, while the promise in `https` decides when
 * the list over HTTPS arrives. The tests check when another device list is asked for, whether it
 * counts as news or as a correction, and what happens to messages that come in meanwhile. `https`
 * has to be set before `loadTree` is called, as the mock reads it at that moment.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { gateway, listOf } from '@fixtures/garden';
import { linked, sentCommands } from '@fixtures/socket';
import { settled, wait } from '@fixtures/time';
import type { LinkListener } from '@/services/socket';
import { areListsFresh, isCertain } from './commands';
import { changeByPosition, fetchTree, isCorrection, loadTree, startLink } from './link';

let link: LinkListener;

// Vitest moves this call above the imports. The factory can still assign `link`, because
// `openLink` runs only later, from `startLink`.
vi.mock('@/services/socket', async () => ({
  ...(await import('@fixtures/socket')),
  openLink: (_: string[], listener: LinkListener) => void (link = listener),
}));

/** The request for the device list over HTTPS. */
let https: Promise<void>;

vi.mock('@/services/account', async (original) => ({ ...(await original<object>()), loadDeviceList: () => https }));

/** Whether each list over the link was a correction or news. */
let lists: string[];

beforeEach(() => {
  lists = [];
  linked.value = false;
  const keep = (_: unknown, sent: never) => void lists.push(isCorrection(sent) ? 'correction' : 'news');
  startLink({ 'getAllDevices-res': keep, 'editPnp-res': () => {} } as never);
});

function connect(): void {
  linked.value = true;
  link.connected();
}

const testLink = (): void => void (linked.value = false);

/**
 * The name ends in `-res`, which is enough to make a list that is still under way over HTTPS
 * doubtful.
 */
const hearOtherPhone = (): void => link.event('editPnp-res', {} as never);

function answer(): string[] {
  while (lists.length < sentCommands().length) link.event('getAllDevices-res', listOf(gateway([])) as never);
  return lists;
}

// The numbers are seconds after `loadTree`. A list counts as fresh for 5 s from its request, so a
// link that comes up at 5 s asks for nothing, and one at 6 s does. A list that takes 20 s is over
// the limit of 15 s and is renewed even if the link was up after 1 s.
it.each<[what: string, listAfter: number, linkAfter: number, asked: string[], meanwhile?: () => void]>([
  ['within five seconds needs no other list', 1, 5, []],
  ['later asks for a newer one, which has nothing to tell again', 1, 6, ['correction']],
  ['before the list asks for none', 5, 1, []],
  ['long before the list asks for none either', 6, 1, []],
  ['late, but before the list, asks once that has come', 7, 6, ['correction']],
  ['before the list asks then if places have changed meanwhile', 5, 1, ['correction'], fetchTree],
  ['before the list asks then if another phone has changed anything', 5, 1, ['correction'], hearOtherPhone],
  ['before the list asks then if it was lost again meanwhile', 4, 1, ['correction'], connect],
  ['before a list that takes 20 seconds asks then', 20, 1, ['correction']],
  ['before it asks then even if the link is just being tested, as after a sleep', 20, 1, ['correction'], testLink],
  ['after such a list asks only once', 20, 21, ['correction']],
])('a first connection %s; every later one asks', async (_, listAfter, linkAfter, asked, meanwhile) => {
  https = new Promise((resolve) => setTimeout(resolve, listAfter * 1000));
  void loadTree();
  setTimeout(() => {
    connect();
    meanwhile?.();
    if (linkAfter < listAfter) expect(sentCommands()).toEqual([]);
  }, linkAfter * 1000);
  await wait(Math.max(listAfter, linkAfter) + 1);
  expect(answer()).toEqual(asked);
  connect();
  expect(answer()).toEqual([...asked, 'news']);
});

it('a link that is up already asks after a slow list, too, and once more if the answer gets lost', async () => {
  connect();
  answer();
  https = wait(20);
  await loadTree();
  await wait(1);
  // One request came from `connect`, the other from the slow list. The second stays unanswered: it
  // times out after 10 s and is repeated 60 s later, within the 71 s that pass here in all.
  expect(sentCommands()).toHaveLength(2);
  await wait(70);
  expect(sentCommands()).toHaveLength(3);
});

it('a first connection brings the news where HTTPS has failed', async () => {
  https = Promise.reject(new Error('No network'));
  await expect(loadTree()).rejects.toThrow();
  connect();
  expect(answer()).toEqual(['news']);
});

it.each([
  ['long after a list is only applied', 3, false, 0],
  ['just after a list may be in there already', 1, false, 1],
  ['while a list is under way may get lost', 3, true, 1],
])('what another phone has inserted or removed %s', async (_, seconds, isUnderWay, asked) => {
  const apply = vi.fn();
  connect();
  answer();
  await wait(seconds);
  if (isUnderWay) fetchTree();
  const before = sentCommands().length;
  // Without a sent command the change counts as another phone's. It is applied in any case; a list
  // that came less than 2 s ago, or is still awaited, only adds a request for a new one.
  changeByPosition(undefined, apply);
  expect([apply.mock.calls.length, sentCommands().length - before]).toEqual([1, asked]);
});

it('a reply without the list itself is no answer, and the news comes with the next one', async () => {
  connect();
  link.event('getAllDevices-res', { GTimeStamps: [], dT: 0 });
  expect([areListsFresh(), lists]).toEqual([false, []]);
  await wait(70);
  expect(sentCommands()).toHaveLength(2);
  link.event('getAllDevices-res', listOf(gateway([])) as never);
  expect(lists).toEqual(['news']);
});

it('reports that come in while HTTPS brings the first list are handled after it, in their order', async () => {
  const heard: string[] = [];
  const hear = (name: string) => () => void heard.push(name);
  const names = ['serverUTCOffset', 'battery', 'pendravelOffline', 'wateringOff'] as const;
  startLink(Object.fromEntries(names.map((name) => [name, hear(name)])) as never);
  https = wait(1);
  const loading = loadTree().then(hear('the list stands'));
  for (const name of ['battery', 'pendravelOffline', 'serverUTCOffset'] as const) link.event(name, {} as never);
  expect(heard).toEqual(['serverUTCOffset']);
  await loading;
  // The list is here, but `hearEarly` hasn't run yet, so this message joins the queue too. Handled
  // at once, it would overtake the two that wait.
  link.event('wateringOff', {} as never);
  await wait(1);
  expect(heard).toEqual(['serverUTCOffset', 'the list stands', 'battery', 'pendravelOffline', 'wateringOff']);
  expect(sentCommands()).toEqual([]);
});

it('what another phone changes while HTTPS brings the list makes the records uncertain until a newer one is here', async () => {
  const apply = vi.fn();
  startLink({ 'getAllDevices-res': () => {}, 'addOrEditTimer-res': () => changeByPosition(undefined, apply) } as never);
  https = wait(1);
  const loading = loadTree();
  connect();
  link.event('addOrEditTimer-res', {} as never);
  await loading;
  // `hearEarly` is still to come: until it has handled the waiting message, the records stay
  // uncertain and nothing is sent.
  expect([isCertain('lawn'), sentCommands()]).toEqual([false, []]);
  await settled();
  expect([isCertain('lawn'), sentCommands()]).toEqual([false, ['getAllDevices']]);
  expect(apply).toHaveBeenCalledOnce();
  link.event('getAllDevices-res', listOf(gateway([])) as never);
  expect(isCertain('lawn')).toBe(true);
});

it('a list that was asked for on a broken link is not awaited on the next one', () => {
  connect();
  fetchTree();
  // The new connection forgets both earlier requests and sends one of its own. Were they still
  // awaited, the single answer below would end just one of three waits, and the lists wouldn't
  // count as fresh.
  connect();
  expect(areListsFresh()).toBe(false);
  link.event('getAllDevices-res', listOf(gateway([])) as never);
  expect(areListsFresh()).toBe(true);
});
