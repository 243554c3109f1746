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
    sent: [] as string[],
    on: (event: string, listener: Listener) => void listeners.set(event, listener),
    emit: (command: string) => void client.sent.push(command),
    connect() {
      if (!client.connected) setTimeout(client.comeUp, 100);
    },
    disconnect() {
      if (!client.connected) return;
      client.connected = false;
      tell('disconnect');
    },
    comeUp: () => {
      Object.assign(client, { connected: true, isDeaf: false });
      tell('connect');
    },
    io: { engine: { ping: () => void (client.isDeaf || setTimeout(() => tell('pong'), 100)) } },
  };
});

vi.mock('socket.io-client', () => ({ default: () => client }));

const heard: string[] = [];
const listener = { connected: () => heard.push('connected'), event: (name: string) => heard.push(name) };

beforeEach(() => {
  vi.useFakeTimers();
  openLink(['battery'], listener as unknown as LinkListener);
  connectLink();
  vi.advanceTimersByTime(100);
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
  expect([linked.value, client.sent.length, heard]).toEqual([true, 1, ['connected', 'battery']]);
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
