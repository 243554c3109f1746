import { computed, shallowRef } from 'vue';
import { onResume } from '@/phone/app';
import { onOtherNetwork } from '@/phone/network';
import type { Command, Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { attempt } from './attempt';
import { connect, type Connection, type Handshake, type Refusal } from './connection';
import { session } from './session';
import { endOverdue, holdTimeOuts } from './time-outs';

/** Callbacks for what happens on the link. */
export interface LinkListener {
  connected: () => void;
  refused: (reason: Refusal) => void;
  event: <E extends ServerEvent>(name: E, message: ServerEvents[E]) => void;
}

/** What the link is at the moment. The timer ends with this state; the connection may pass on to the next one. */
type State =
  /** Nobody wants a link: before the main screen, and after the session. */
  | { is: 'off'; connection?: undefined; timer?: undefined }
  /** There is no connection. The timer opens the next one. */
  | { is: 'closed'; connection?: undefined; timer: Timer }
  /** A connection is coming up. The timer ends one that the server never greets. */
  | { is: 'opening'; connection: Connection; timer: Timer; since: number }
  /** The connection works: only now orders go out. */
  | { is: 'up'; connection: Connection; timer?: undefined; answeredAt: number }
  /**
   * The connection may have died unnoticed, as happens when a phone sleeps or changes its network. So the server was
   * asked for an answer, and the timer ends a connection that brings none. Orders wait meanwhile, and so does what
   * comes in.
   */
  | { is: 'asked'; connection: Connection; timer: Timer; since: number };

type Timer = ReturnType<typeof setTimeout>;

/** A connection that has answered within so many ms works. */
const JUST_NOW = 5000;

/** For how many ms the server may owe an answer: longer where the last one took more than `SLOW_ANSWER`. */
const PATIENCE = 3000;
const PATIENCE_IF_SLOW = 6000;
const SLOW_ANSWER = 1500;

/** For how many ms the server may leave a new connection ungreeted: it may be busy, and the line slow. */
const LONGEST_OPENING = 30_000;

/** When the phone wakes, a connection that has been coming up for more ms than this may hang since before the sleep. */
const LONGEST_OPENING_ON_WAKING = 10_000;

/** The shortest pause before a new connection, in ms. In it the old one still sends what it was given. */
const AT_ONCE = 10;

/** The least and the longest pause, in ms. Each phone takes another one, so that they don't all come back together. */
const AFTER_LOSS = [500, 1500];
const AFTER_FAILURE = [1000, 2000];

const state = shallowRef<State>({ is: 'off' });

/** Whether orders reach the server now. While the connection is asked whether it still works, they don't. */
export const linked = computed(() => state.value.is === 'up');

let handshake: Handshake;
let events: ServerEvent[];
let listener: LinkListener | undefined;

/** Whether the line was slow when it last answered. */
let isSlow = false;

/** What waits for the link: the user's orders, and what came in while the server was asked. */
const outgoing: { command: Command; payload: unknown }[] = [];
const incoming: (() => void)[] = [];

/** Opens the one link of this page, which hears these events. It comes back by itself after each loss. */
export function openLink(itsEvents: ServerEvent[], itsListener: LinkListener): void {
  if (listener) return;
  events = itsEvents;
  listener = itsListener;
  renewHandshake();
  onOtherNetwork(renewOrTestLink);
  onResume(wake);
  open();
}

/**
 * To be called when the main screen opens: from now on each connection names the present session, and whose garden it
 * shows.
 */
export function renewHandshake(): void {
  handshake = {
    token: session.get('token'),
    inviteeLog: session.is('inviteeLogin') ? 'true' : 'false',
    ownerId: session.get('ownerId'),
  };
}

/** Closes the link at the end of a session. If `ending` fails, the session goes on, and the link comes back. */
export function closeLink(ending?: Promise<unknown>): void {
  outgoing.splice(0);
  incoming.splice(0);
  become({ is: 'off' });
  endOverdue();
  void ending?.catch(open);
}

/** Sends a command at once, or as soon as the link is up. */
export function emit<C extends Command>(command: C, payload: Commands[C]): void {
  const link = state.value;
  if (link.is === 'up') link.connection.send(command, payload);
  else outgoing.push({ command, payload });
}

/** Takes back a command that waits for the link; what has already left can't be called back. */
export function withdraw(command: Command, payload: unknown): void {
  const index = outgoing.findIndex((one) => one.command === command && one.payload === payload);
  if (index >= 0) outgoing.splice(index, 1);
}

/** To be called before an order: opens a closed link at once, and tests a connection that hasn't answered just now. */
export function connectLink(): void {
  const link = state.value;
  if (link.is === 'closed') closeFor(AT_ONCE);
  else if (link.is === 'up' && Math.abs(Date.now() - link.answeredAt) > JUST_NOW) ask(link.connection);
}

/** Gives the link a new connection, unless one is coming up already. */
export function renewLink(): void {
  const link = state.value;
  if (link.is !== 'off' && link.is !== 'opening') closeFor(AT_ONCE);
}

function wake(): void {
  const link = state.value;
  if (link.is === 'up' || link.is === 'asked') return ask(link.connection);
  endOverdue();
  const hangs = link.is === 'opening' && Date.now() - link.since > LONGEST_OPENING_ON_WAKING;
  if (link.is === 'closed' || hangs) closeFor(AT_ONCE);
}

/** Another network needs a new connection. Back on the same one, the old connection may still work. */
function renewOrTestLink(isSameAgain?: boolean): void {
  const link = state.value;
  isSlow = false;
  if (isSameAgain && (link.is === 'up' || link.is === 'asked')) ask(link.connection);
  else if (link.is !== 'off') closeFor(AT_ONCE);
}

/** The only place that changes the state. */
function become(next: State): void {
  const last = state.value;
  clearTimeout(last.timer);
  state.value = next;
  if (last.connection !== next.connection) last.connection?.close();
}

function open(): void {
  const connection = connect(handshake, events, {
    greeted: () => takeUp(connection),
    answered: (askedAt) => takeAnswer(connection, askedAt),
    refused: listener!.refused,
    lost: () => closeFor(pauseAfterLoss()),
    event(name, message) {
      const hear = () => listener!.event(name, message);
      if (linked.value) hear();
      else incoming.push(hear);
    },
  });
  const timer = setTimeout(() => closeFor(between(AFTER_FAILURE)), LONGEST_OPENING);
  become({ is: 'opening', connection, timer, since: Date.now() });
}

function closeFor(pause: number): void {
  become({ is: 'closed', timer: setTimeout(open, pause) });
  catchUp();
}

/** After a failed attempt the server gets some time. After the loss of a link that was up, an order need not wait. */
function pauseAfterLoss(): number {
  if (state.value.is === 'opening') return between(AFTER_FAILURE);
  return outgoing.length ? AT_ONCE : between(AFTER_LOSS);
}

const between = ([least, longest]: number[]): number => least + Math.random() * (longest - least);

function takeUp(connection: Connection): void {
  catchUp();
  // A message that had waited may have ended the session.
  if (state.value.connection !== connection) return;
  become({ is: 'up', connection, answeredAt: Date.now() });
  // The answer tells how slow the line is.
  connection.ask();
  attempt(listener!.connected);
  sendWaiting();
}

function ask(connection: Connection): void {
  const timer = setTimeout(() => closeFor(AT_ONCE), isSlow ? PATIENCE_IF_SLOW : PATIENCE);
  become({ is: 'asked', connection, timer, since: Date.now() });
  holdTimeOuts();
  connection.ask();
}

/**
 * An answer to an earlier question proves nothing, nor does one that took too long: it may have waited in the sleeping
 * phone.
 */
function takeAnswer(connection: Connection, askedAt: number): void {
  const link = state.value;
  // The server also answers on a connection that it hasn't greeted, and takes no orders there.
  if (link.is === 'opening' || (link.is === 'asked' && askedAt < link.since)) return;
  const took = Date.now() - askedAt;
  if (took > PATIENCE_IF_SLOW) return;
  isSlow = took > SLOW_ANSWER;
  become({ is: 'up', connection, answeredAt: Date.now() });
  if (link.is === 'up') return;
  catchUp();
  sendWaiting();
}

/** Handles the messages that had to wait, and only then ends overdue time-outs: an answer may be among the messages. */
function catchUp(): void {
  for (let hear = incoming.shift(); hear; hear = incoming.shift()) attempt(hear);
  endOverdue();
}

/** Sends the commands that have waited for the link, until something closes it again. */
function sendWaiting(): void {
  while (linked.value && outgoing.length) {
    const { command, payload } = outgoing.shift()!;
    emit(command, payload as Commands[Command]);
  }
}
