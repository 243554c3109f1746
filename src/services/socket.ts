import io from 'socket.io-client';
import { ref } from 'vue';
import { onResume } from '@/phone/app';
import { onOtherNetwork } from '@/phone/network';
import type { Command, Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { baseUrl } from './authentication';
import { session } from './session';
import { endOverdue, holdTimeOuts } from './time-outs';

/** Who hears what comes on the link. */
export interface LinkListener {
  connected: () => void;
  refused: (error: { type?: string; code?: string; message?: string }) => void;
  event: <E extends ServerEvent>(name: E, message: ServerEvents[E]) => void;
}

/** Whether the link is up. While it is asked whether it still works, it counts as down. */
export const linked = ref(false);

/** A link that has answered this recently works, in ms. */
const JUST_NOW = 5000;

/** One whose last answer took longer than this is slow, in ms. */
const SLOW_ANSWER = 1500;

/** How long it may take to answer, in ms. */
const PATIENCE = 3000;
const PATIENCE_IF_SLOW = 6000;

/** An attempt to connect that is older than this when the phone wakes may hang since before the sleep, in ms. */
const LONGEST_ATTEMPT = 10_000;

let socket: SocketIOClient.Socket | undefined;
let patience: ReturnType<typeof setTimeout> | undefined;
let reopening: ReturnType<typeof setTimeout> | undefined;

/** When the present link was asked what it has still to answer. */
let questions: number[] = [];
let doubtedAt = 0;
let answeredAt = 0;
let isSlow = false;

/** When the last attempt to connect began. */
let attemptedAt = 0;

/** The session has ended, and nothing brings the link up again. */
let isOver = false;

/** What waits for the link: the user's orders, and what came in while the link was asked. */
const outgoing: { command: Command; payload: unknown }[] = [];
const incoming: (() => void)[] = [];

/** Opens the one connection of this page, which hears these events; it comes back by itself after a loss. */
export function openLink(events: ServerEvent[], listener: LinkListener): void {
  if (socket) return;
  socket = io(baseUrl() || location.origin, {
    forceNew: true,
    reconnectionDelay: 1000,
    reconnectionDelayMax: 2000,
    randomizationFactor: 0.5,
    transports: ['websocket'],
    query: handshakeQuery(),
  });
  attemptedAt = Date.now();
  socket.on('reconnecting', () => (attemptedAt = Date.now()));
  socket.on('connect', () => takeUp(listener.connected));
  socket.on('ping', () => questions.push(Date.now()));
  socket.on('pong', takeAnswer);
  socket.on('disconnect', () => {
    clearTimeout(patience);
    linked.value = false;
    // Not in this turn: the client still has to arrange how it comes back, and what is heard may use the link.
    queueMicrotask(catchUp);
  });
  socket.on('error', listener.refused);
  for (const name of events) {
    socket.on(name, (message: ServerEvents[typeof name]) => {
      const hear = () => listener.event(name, message);
      if (linked.value) hear();
      else incoming.push(hear);
    });
  }
  onOtherNetwork(() => {
    isSlow = false;
    if (socket!.connected) askLink();
    else renewLink();
  });
  onResume(() => {
    if (socket!.connected) return askLink();
    endOverdue();
    if (!isComingUp()) renewLink();
  });
}

/** A new link, of which nobody knows yet how fast it answers. */
function takeUp(tellConnected: () => void): void {
  questions = [];
  engineOf(socket)!.ping();
  answeredAt = Date.now();
  catchUp();
  // That may have closed it.
  if (!socket!.connected) return;
  linked.value = true;
  tellConnected();
  sendWaiting();
}

/** The link works, unless this answers an earlier question: it may have waited in the sleeping phone. */
function takeAnswer(): void {
  const askedAt = questions.shift() ?? Date.now();
  if (askedAt < doubtedAt) return;
  clearTimeout(patience);
  answeredAt = Date.now();
  const took = answeredAt - askedAt;
  // One that took longer still has waited in the sleeping phone, too.
  isSlow = took > SLOW_ANSWER && took < PATIENCE_IF_SLOW;
  linked.value = true;
  catchUp();
  sendWaiting();
}

/** What has come in is heard before anything counts as unanswered. */
function catchUp(): void {
  for (const hear of incoming.splice(0)) hear();
  endOverdue();
}

/** What has waited for the link goes out, unless something has closed it again. */
function sendWaiting(): void {
  if (linked.value) for (const { command, payload } of outgoing.splice(0)) send(command, payload);
}

/**
 * A phone that sleeps, or changes its network, loses its connections without a word, and what is sent goes nowhere. So the
 * link must answer, or else is opened anew.
 */
function askLink(): void {
  if (isOver) return;
  linked.value = false;
  doubtedAt = Date.now();
  holdTimeOuts();
  clearTimeout(patience);
  patience = setTimeout(renewLink, isSlow ? PATIENCE_IF_SLOW : PATIENCE);
  engineOf(socket)!.ping();
}

/** Opening takes several round trips, so a young attempt goes on. */
const isComingUp = (): boolean => socket!.io.readyState !== 'closed' && Date.now() - attemptedAt < LONGEST_ATTEMPT;

/** Sends a command at once, or as soon as the link is up. */
export function emit<C extends Command>(command: C, payload: Commands[C]): void {
  if (linked.value) send(command, payload);
  else outgoing.push({ command, payload });
}

function send(command: Command, payload: unknown): void {
  if (payload === undefined) socket!.emit(command);
  else socket!.emit(command, payload);
}

/** Takes back a command that waits for the link; what has already left can't be called back. */
export function withdraw(command: Command, payload: unknown): void {
  const index = outgoing.findIndex((one) => one.command === command && one.payload === payload);
  if (index >= 0) outgoing.splice(index, 1);
}

/** Brings a link that was closed up again, and asks one that hasn't answered just now whether it still works. */
export function connectLink(): void {
  if (!socket || isOver || reopening) return;
  if (!socket.connected) connect(socket);
  else if (linked.value && Math.abs(Date.now() - answeredAt) > JUST_NOW) askLink();
}

function connect(client: SocketIOClient.Socket): void {
  if (client.io.readyState === 'closed') attemptedAt = Date.now();
  client.connect();
}

/** Closes the link and opens it again. */
export function renewLink(): void {
  if (isOver) return;
  clearTimeout(patience);
  socket?.disconnect();
  reopen();
}

/** In a later turn: connecting in the one that has closed it would leave a second, deaf connection at the server. */
function reopen(): void {
  reopening ??= setTimeout(() => {
    reopening = undefined;
    // What was sent just before goes out first, which takes a turn more.
    if (engineOf(socket)?.readyState === 'closing') reopen();
    else connectLink();
  });
}

/** Ends the link with the session. */
export function closeLink(): void {
  isOver = true;
  clearTimeout(patience);
  clearTimeout(reopening);
  reopening = undefined;
  incoming.splice(0);
  socket?.disconnect();
}

/** The next handshake names the inviter or client that was chosen since. */
export function renewHandshake(): void {
  if (socket) socket.io.opts.query = handshakeQuery();
}

/** The server finds the token by its position: the order is part of the protocol. */
function handshakeQuery(): Record<string, string> {
  return {
    token: session.get('token'),
    inviteeLog: session.is('inviteeLogin') ? 'true' : 'false',
    ownerId: session.get('ownerId'),
  };
}

/** Its types leave out the connection below the client, which alone can send a ping. */
const engineOf = (client: SocketIOClient.Socket | undefined) =>
  (client?.io as unknown as { engine: { readyState: string; ping: () => void } } | undefined)?.engine;
