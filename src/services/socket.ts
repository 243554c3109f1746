import io from 'socket.io-client';
import { ref } from 'vue';
import { onResume } from '@/phone/app';
import { onOtherNetwork } from '@/phone/network';
import type { Command, Commands } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { baseUrl } from './authentication';
import { session } from './session';
import { endOverdue } from './time-outs';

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

/** How long it may take to answer, or to come up after the phone has slept, in ms. */
const LONGEST_ANSWER = 3000;

let socket: SocketIOClient.Socket | undefined;
let answeredAt = 0;
let patience: ReturnType<typeof setTimeout> | undefined;
let reopening: ReturnType<typeof setTimeout> | undefined;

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
  socket.on('connect', () => takeUp(listener.connected));
  socket.on('pong', () => takeUp());
  socket.on('disconnect', () => (linked.value = false));
  socket.on('error', listener.refused);
  for (const name of events) {
    socket.on(name, (message: ServerEvents[typeof name]) => {
      // After a sleep it may be the first to come.
      endOverdue();
      const hear = () => listener.event(name, message);
      if (linked.value) hear();
      else incoming.push(hear);
    });
  }
  onOtherNetwork(askLink);
  onResume(() => {
    askLink();
    endOverdue();
  });
}

/** The link works: what has waited for it goes on, unless its time is over. */
function takeUp(first?: () => void): void {
  clearTimeout(patience);
  answeredAt = Date.now();
  endOverdue();
  // That may have closed it.
  if (!socket!.connected) return;
  linked.value = true;
  first?.();
  for (const { command, payload } of outgoing.splice(0)) send(command, payload);
  for (const hear of incoming.splice(0)) hear();
}

/**
 * A phone that sleeps, or changes its network, loses its connections without a word, and what is sent goes nowhere. So the
 * link must answer, or come up, or else is opened anew.
 */
function askLink(): void {
  if (isOver) return;
  linked.value = false;
  clearTimeout(patience);
  patience = setTimeout(renewLink, LONGEST_ANSWER);
  if (socket!.connected) engineOf(socket)!.ping();
  else reopen();
}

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
  if (!socket.connected) socket.connect();
  else if (linked.value && Math.abs(Date.now() - answeredAt) > JUST_NOW) askLink();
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
