/*
 * Drives the link through loss, sleep, slow answers and changes of network, with a fake server and
 * a fake clock. The fake `WebSocket` records connections and orders and answers pings after
 * `server.delay`. Tests steer it by changing `server` or by calling the captured network handler,
 * then move the clock and compare what the server got with what the listener heard. The modules
 * are loaded afresh and a link is brought up before each test. The times used follow from the
 * constants in `socket.ts`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Commands } from '@/protocol/commands';

/** The server as the phone finds it, and the phone's connections to it, newest last. */
const server = vi.hoisted(() => {
  class WebSocket {
    onopen = (): void => {};
    onmessage = (_: { data: string }): void => {};
    onerror = (): void => {};
    onclose = (): void => {};
    isOpen = true;

    constructor() {
      server.connections.push(this);
      // The manner is read when this runs, so a test can still change how a pending connection
      // turns out.
      this.later(() => {
        if (server.manner === 'away') return void (this.onerror(), this.onclose());
        this.onopen();
        this.tell('0{"sid":"1","upgrades":[],"pingInterval":25000,"pingTimeout":5000}');
        if (server.manner === 'greets') this.tell('40');
        if (server.manner === 'refuses') this.tell('44"Too many connections"');
      });
    }

    tell = (data: string): void => void (this.isOpen && this.onmessage({ data }));

    /**
     * Only a ping, `2`, gets an answer, `3`; frames that begin with `42` are events and count as
     * orders.
     */
    send(text: string): void {
      if (server.isDeaf) return;
      if (text === '2') this.later(() => this.tell('3'));
      else if (text.startsWith('42')) server.orders.push(text);
    }

    close(): void {
      this.isOpen = false;
    }

    later = (happen: () => void): void => void setTimeout(() => this.isOpen && happen(), server.delay);
  }
  const server = {
    manner: 'greets' as 'greets' | 'refuses' | 'saysNothing' | 'away',
    /** Whether everything that the phone sends gets lost. */
    isDeaf: false,
    /** Milliseconds that an answer takes. */
    delay: 100,
    connections: [] as WebSocket[],
    orders: [] as string[],
    tell: (data: string) => server.connections.at(-1)!.tell(data),
  };
  // The client reads this name when its module is loaded.
  Object.assign(globalThis, { WebSocket });
  return server;
});

const phone = vi.hoisted(() => ({ changeNetwork: (_isSameAgain: boolean) => {} }));

vi.mock('@/phone/network', () => ({
  onOtherNetwork: (handler: typeof phone.changeNetwork) => void (phone.changeNetwork = handler),
}));

let link: typeof import('./socket');
let timeOuts: typeof import('./time-outs');
let heard: string[];
const note = (event: string): void => void heard.push(event);
let hear = note;

beforeEach(async () => {
  vi.useFakeTimers();
  // `openLink` does nothing once it has a listener, so each test needs modules with fresh state.
  vi.resetModules();
  link = await import('./socket');
  // Loaded after the same reset, this is the instance that `socket.ts` uses.
  timeOuts = await import('./time-outs');
  Object.assign(server, { manner: 'greets', isDeaf: false, delay: 100, connections: [], orders: [] });
  heard = [];
  link.openLink(['battery'], {
    connected: () => note('connected'),
    refused: () => note('refused'),
    // Looks `hear` up at each call, so that a test can replace it while the link is open.
    event: (name: string) => hear(name),
  });
  // The greeting comes after 100 ms and the first answer after 200, so a test starts with an
  // answer 100 ms old.
  vi.advanceTimersByTime(300);
  heard.splice(0);
});

afterEach(() => {
  // Must come before the real timers return, because it clears a timer of the fake clock.
  link.closeLink();
  vi.useRealTimers();
});

/**
 * `withdraw` finds a waiting command by the identity of its payload, so the tests share this one
 * object.
 */
const order = {} as Commands['resetManualMode'];

/**
 * The order of the calls matters: `connectLink` first puts a quiet link to the test, so that
 * `emit` queues the order instead of sending it into a dead connection.
 */
function giveOrder(): void {
  link.connectLink();
  link.emit('resetManualMode', order);
}

const tellBattery = () => server.tell('42["battery",{}]');

const wake = () => document.dispatchEvent(new Event('visibilitychange'));

it.each([
  ['at once on a link that has just answered', 4, false, [1, 1]],
  ['as soon as a quiet link has answered', 6, false, [0, 1]],
  ['on a new link if the old one is dead', 6, true, [0, 0]],
])('an order goes out %s', (_, seconds, isDeaf, sentByThen) => {
  // The last answer is then 4.1 or 6.1 s old, on either side of the 5 s of `JUST_NOW`.
  vi.advanceTimersByTime(seconds * 1000);
  server.isDeaf = isDeaf;
  giveOrder();
  const sent = [server.orders.length];
  vi.advanceTimersByTime(100);
  sent.push(server.orders.length);
  expect(sent).toEqual(sentByThen);
  // This completes the 3000 ms of patience. The dead link is replaced 10 ms later and greeted
  // after another 100, within the 200 ms below.
  vi.advanceTimersByTime(2900);
  server.isDeaf = false;
  vi.advanceTimersByTime(200);
  expect([server.orders.length, heard]).toEqual([1, isDeaf ? ['connected'] : []]);
});

it.each<[what: string, happen: () => void]>([
  ['isn’t there', () => ((server.manner = 'away'), server.connections[0].onclose())],
  ['refuses connections for a while', () => ((server.manner = 'refuses'), server.connections[0].onclose())],
  ['closes the link in due form', () => server.tell('41')],
])('a server that %s is tried again after a second or two, and at once for an order', (_, happen) => {
  happen();
  vi.advanceTimersByTime(2000);
  const tries = server.connections.length;
  expect(tries).toBeGreaterThan(1);
  vi.advanceTimersByTime(60_000);
  const isBack = server.manner === 'greets';
  // A failed try takes 100 ms and the random pause after it at most 2000, so at least 28 tries fit
  // into the minute.
  expect(server.connections.length - tries > 20, 'it goes on').toBe(!isBack);

  server.manner = 'greets';
  if (isBack) server.tell('41');
  giveOrder();
  // A closed link opens after 10 ms and is greeted 100 ms later; without the order the pause alone
  // would last at least 500.
  vi.advanceTimersByTime(250);
  expect(server.orders).toHaveLength(1);
});

it('a server that takes a connection but never greets the phone gets half a minute', () => {
  server.manner = 'saysNothing';
  server.tell('41');
  giveOrder();
  // After 25 s the client sends a ping by itself, and gets an answer.
  vi.advanceTimersByTime(29_000);
  // `takeAnswer` ignores that answer while the link is opening, so it neither brings the link up
  // nor extends the half minute.
  expect([link.linked.value, server.connections.length]).toEqual([false, 2]);
  server.manner = 'greets';
  // The silent try began at 10 ms and ends at 30,010. With a pause of at most 2000 and 100 for the
  // greeting, the order is out by 32,110 of 32,200 ms.
  vi.advanceTimersByTime(3200);
  expect([link.linked.value, server.connections.length, server.orders.length]).toEqual([true, 3, 1]);
});

it.each([
  ['another network gets a new connection', false, 2],
  ['back on the same network the old connection is asked', true, 1],
])('%s', (_, isSameAgain, connections) => {
  phone.changeNetwork(isSameAgain);
  giveOrder();
  // The order waits in both cases: for a new connection, or for the old one's answer.
  expect(server.orders).toHaveLength(0);
  vi.advanceTimersByTime(250);
  expect([server.connections.length, server.orders.length]).toEqual([connections, 1]);
});

it('a phone that wakes up trusts no link before it has answered, and only then handles what came in meanwhile', () => {
  server.isDeaf = true;
  wake();
  tellBattery();
  giveOrder();
  expect([link.linked.value, server.orders, heard]).toEqual([false, [], []]);
  // Patience ends at 3000 ms, and `closeFor` then hands over the held message, which is why
  // `battery` precedes `connected`. The new connection opens at 3010.
  vi.advanceTimersByTime(3005);
  server.isDeaf = false;
  vi.advanceTimersByTime(200);
  expect([link.linked.value, server.orders.length, heard]).toEqual([true, 1, ['battery', 'connected']]);
});

it('a slow link is known by its first answer, and gets more time', () => {
  server.delay = 4000;
  server.tell('41');
  vi.advanceTimersByTime(20_000);
  heard.splice(0);
  giveOrder();
  // The first answer took 4000 ms, more than `SLOW_ANSWER`, so the link now waits 6000. With the
  // usual 3000 it would have been replaced, and `connected` heard again.
  vi.advanceTimersByTime(4000);
  expect([server.orders.length, heard]).toEqual([1, []]);
});

it('an answer that has waited in the sleeping phone says nothing about the link', () => {
  server.isDeaf = true;
  vi.advanceTimersByTime(25_000);
  // Moving the clock without running timers is how these tests imitate sleep.
  vi.setSystemTime(Date.now() + 20_000);
  wake();
  // This answers the client's own ping from before the sleep, asked earlier than the state's
  // `since`, so it is ignored.
  server.tell('3');
  expect(link.linked.value).toBe(false);
  server.tell('3');
  expect(link.linked.value, 'after the answer to what it was asked since').toBe(true);
});

it('an order sends its own question if an answer has waited in the sleeping phone', () => {
  server.isDeaf = true;
  vi.advanceTimersByTime(25_000);
  vi.setSystemTime(Date.now() + 20_000);
  // It is handled before the page learns that the phone is awake.
  server.tell('3');
  // The late answer took some 20 s, over the limit of 6000 ms, so it did not refresh `answeredAt`,
  // and the order makes the link ask again.
  giveOrder();
  expect(link.linked.value).toBe(false);
});

it('an answer on a connection that is being given up sends no order', () => {
  server.isDeaf = true;
  wake();
  giveOrder();
  server.manner = 'away';
  vi.advanceTimersByTime(3000);
  // The next connection opens only 10 ms after the patience ends, so the newest one is still the
  // old one.
  server.tell('3');
  expect(link.linked.value).toBe(false);
  link.withdraw('resetManualMode', order);
  Object.assign(server, { manner: 'greets', isDeaf: false });
  vi.advanceTimersByTime(5000);
  expect([link.linked.value, server.orders]).toEqual([true, []]);
});

it.each([
  [9, 0],
  [11, 1],
])('a connection that has been coming up for %d s when the phone wakes is followed by %d others', (seconds, others) => {
  server.manner = 'saysNothing';
  phone.changeNetwork(false);
  // The connection opens after 10 ms, so on waking it is 8.99 or 10.99 s old, around the limit of
  // 10 s.
  vi.advanceTimersByTime(seconds * 1000);
  const before = server.connections.length;
  wake();
  vi.advanceTimersByTime(20);
  expect(server.connections.length - before).toBe(others);
});

it.each([
  ['on a living link', false],
  ['on a dead one', true],
])('messages that came in while the phone slept are handled before any time-out ends, %s', async (_, isDeaf) => {
  timeOuts.startTimeOut(50, () => heard.push('overdue'));
  // The timer finds itself about 40 s late, beyond `PUNCTUAL`, and so tries again after 1000 ms
  // instead of ending.
  vi.setSystemTime(Date.now() + 40_000);
  // The timer may go off before the page learns that the phone is awake.
  vi.advanceTimersByTime(50);
  server.isDeaf = isDeaf;
  wake();
  tellBattery();
  await vi.advanceTimersByTimeAsync(10_000);
  // The dead link is replaced, which adds a `connected` that doesn't matter here.
  expect(heard.filter((one) => one !== 'connected')).toEqual(['battery', 'overdue']);
});

it('a message that can’t be dealt with holds up neither the others nor an order', () => {
  // Fails once and puts `note` back first, so only the second message is noted.
  hear = () => {
    hear = note;
    throw new Error('a fault of the handler');
  };
  wake();
  tellBattery();
  tellBattery();
  giveOrder();
  expect(() => vi.advanceTimersByTime(200)).toThrow('a fault of the handler');
  expect([heard, server.orders.length]).toEqual([['battery'], 1]);
});

it('an order that has timed out while the phone slept is not sent any more', () => {
  server.manner = 'away';
  server.connections[0].onclose();
  link.emit('resetManualMode', order);
  timeOuts.startTimeOut(10_000, () => link.withdraw('resetManualMode', order));
  vi.setSystemTime(Date.now() + 3 * 3_600_000);
  server.manner = 'greets';
  // The link is up after at most 1600 ms. `takeUp` ends overdue time-outs before it sends, so the
  // order is withdrawn in time.
  vi.advanceTimersByTime(3000);
  expect([link.linked.value, server.orders]).toEqual([true, []]);
});

it('after the session the link stays closed, unless the sign-out fails', async () => {
  let failSignOut = () => {};
  link.closeLink(new Promise((_, reject) => (failSignOut = reject)));
  giveOrder();
  wake();
  phone.changeNetwork(false);
  vi.advanceTimersByTime(5000);
  expect(link.linked.value).toBe(false);
  failSignOut();
  // The rejection reaches `open` through a microtask, which needs the async variant to run.
  await vi.advanceTimersByTimeAsync(300);
  expect(link.linked.value).toBe(true);
});
