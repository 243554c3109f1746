import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { closeLink, connectLink, emit, linked, openLink, withdraw, type LinkListener } from './socket';
import { startTimeOut } from './time-outs';

/** The client, over a network that answers or swallows what it gets. */
const client = vi.hoisted(() => {
  type Listener = (message?: unknown) => void;
  const listeners = new Map<string, Listener>();
  const tell = (event: string, message?: unknown) => listeners.get(event)?.(message);
  return {
    tell,
    connected: false,
    isDeaf: false,
    /** Milliseconds that an answer takes, or coming up. */
    delay: 100,
    /** The present attempt to connect, or what has come of it. */
    attempt: 0,
    sent: [] as string[],
    on: (event: string, listener: Listener) => void listeners.set(event, listener),
    emit: (command: string) => void client.sent.push(command),
    connect() {
      if (client.io.readyState !== 'closed') return;
      client.io.readyState = 'opening';
      client.attempt++;
      client.later(client.comeUp);
    },
    disconnect() {
      client.io.readyState = 'closed';
      if (!client.connected) return;
      client.connected = false;
      tell('disconnect');
    },
    comeUp: () => {
      Object.assign(client, { connected: true, isDeaf: false });
      tell('connect');
    },
    ping() {
      tell('ping');
      if (!client.isDeaf) client.later(() => tell('pong'));
    },
    /** Unless the connection is gone by then. */
    later(happen: () => void) {
      const { attempt } = client;
      setTimeout(() => client.io.readyState !== 'closed' && attempt === client.attempt && happen(), client.delay);
    },
    io: { readyState: 'closed', engine: { ping: () => client.ping() } },
  };
});

vi.mock('socket.io-client', () => ({ default: () => client }));

const heard: string[] = [];
const listener = { connected: () => heard.push('connected'), event: (name: string) => heard.push(name) };

beforeEach(() => {
  vi.useFakeTimers();
  openLink(['battery'], listener as unknown as LinkListener);
  client.delay = 100;
  connectLink();
  vi.advanceTimersByTime(200);
  heard.splice(0);
  client.sent = [];
});

afterEach(() => {
  client.disconnect();
  vi.useRealTimers();
});

function order(): void {
  connectLink();
  emit('resetManualMode', {} as never);
}

const wake = () => document.dispatchEvent(new Event('visibilitychange'));

it.each([
  ['at once on a link that has just answered', 4, false, [1, 1]],
  ['as soon as a quiet link has answered', 6, false, [0, 1]],
  ['on a new link if the old one is dead', 6, true, [0, 0]],
])('an order goes out %s', (_, seconds, isDeaf, sentByThen) => {
  vi.advanceTimersByTime(seconds * 1000);
  client.isDeaf = isDeaf;
  order();
  const sent = [client.sent.length];
  vi.advanceTimersByTime(100);
  sent.push(client.sent.length);
  expect(sent).toEqual(sentByThen);
  vi.advanceTimersByTime(3100);
  expect([client.sent.length, heard]).toEqual([1, isDeaf ? ['connected'] : []]);
});

it('a phone that wakes up believes no link before it has answered, and hears what came meanwhile then', () => {
  client.isDeaf = true;
  wake();
  client.tell('battery');
  order();
  expect([linked.value, client.sent, heard]).toEqual([false, [], []]);
  vi.advanceTimersByTime(3200);
  expect([linked.value, client.sent.length, heard]).toEqual([true, 1, ['battery', 'connected']]);
});

it('a slow link is known by its first answer, and gets more time', () => {
  client.disconnect();
  client.delay = 4000;
  connectLink();
  vi.advanceTimersByTime(15_000);
  heard.splice(0);
  order();
  vi.advanceTimersByTime(4000);
  expect([client.sent.length, heard]).toEqual([1, []]);
});

it('an answer that has waited in the sleeping phone says nothing about the link', () => {
  client.isDeaf = true;
  client.ping();
  vi.setSystemTime(Date.now() + 20_000);
  wake();
  client.tell('pong');
  expect(linked.value).toBe(false);
  client.ping();
  client.tell('pong');
  expect(linked.value, 'whatever else it is asked since').toBe(true);
});

it.each([
  [9, 1],
  [11, 2],
])('an attempt to connect that is %d s old when the phone wakes makes %d', (seconds, attempts) => {
  client.disconnect();
  client.delay = 60_000;
  const before = client.attempt;
  connectLink();
  vi.advanceTimersByTime(seconds * 1000);
  wake();
  vi.advanceTimersByTime(1);
  expect(client.attempt - before).toBe(attempts);
});

it.each([
  ['on a living link', () => {}],
  ['on a dead one', () => (client.isDeaf = true)],
])('what has come in during a sleep is heard before anything counts as unanswered, %s', async (_, happen) => {
  startTimeOut(50, () => heard.push('overdue'));
  vi.setSystemTime(Date.now() + 40_000);
  // Its timer may go off before the page hears of anything.
  vi.advanceTimersByTime(50);
  happen();
  wake();
  client.tell('battery');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(heard.filter((one) => one !== 'connected')).toEqual(['battery', 'overdue']);
});

it('what has timed out in a sleep doesn’t go out any more', () => {
  client.disconnect();
  const payload = {} as never;
  emit('resetManualMode', payload);
  startTimeOut(10_000, () => withdraw('resetManualMode', payload));
  vi.setSystemTime(Date.now() + 3 * 3_600_000);
  client.comeUp();
  expect(client.sent).toEqual([]);
});

it('a link that is closed comes up again when the page is shown, unless the session has ended', () => {
  const isUpAgain = () => {
    wake();
    vi.advanceTimersByTime(200);
    return linked.value;
  };
  client.disconnect();
  expect([linked.value, isUpAgain()]).toEqual([false, true]);
  closeLink();
  expect([linked.value, isUpAgain()]).toEqual([false, false]);
});
