import io from 'socket.io-client';
import { ref } from 'vue';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { Command, Commands } from '@/protocol/commands';
import { baseUrl } from './authentication';
import { session } from './session';

/** Who hears what comes on the link. */
export interface LinkListener {
  connected: () => void;
  refused: (error: { type?: string; code?: string; message?: string }) => void;
  event: <E extends ServerEvent>(name: E, message: ServerEvents[E]) => void;
}

/** Whether the link is up right now. */
export const linked = ref(false);

let socket: SocketIOClient.Socket | undefined;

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
  socket.on('connect', () => {
    linked.value = true;
    listener.connected();
  });
  socket.on('disconnect', () => (linked.value = false));
  socket.on('error', listener.refused);
  for (const name of events) {
    socket.on(name, (message: ServerEvents[typeof name]) => listener.event(name, message));
  }
}

export function emit<C extends Command>(command: C, payload: Commands[C]): void {
  if (payload === undefined) socket?.emit(command);
  else socket?.emit(command, payload);
}

/** Takes back a command that waits for the link; what has already left can't be called back. */
export function withdraw(command: Command, payload: unknown): void {
  const waiting = queueOf(socket);
  const index = waiting.findIndex(({ data }) => data?.[0] === command && data[1] === payload);
  if (index >= 0) waiting.splice(index, 1);
}

/** Brings a link that was closed up again. */
export function connectLink(): void {
  if (socket && !socket.connected) socket.connect();
}

/**
 * Closes the link and opens it again in a later turn: connecting in the same one would leave a second, deaf connection
 * at the server.
 */
export function renewLink(): void {
  socket?.disconnect();
  setTimeout(connectLink);
}

export const closeLink = (): void => void socket?.disconnect();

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

/** The client's own list of what was emitted while it was offline; its types leave it out. */
function queueOf(client: SocketIOClient.Socket | undefined): { data?: [string, unknown?] }[] {
  return (client as unknown as { sendBuffer?: { data?: [string, unknown?] }[] })?.sendBuffer ?? [];
}
