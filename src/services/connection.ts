import io from 'socket.io-client';
import type { Command } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { baseUrl } from './base-url';

/** Why the server refuses a connection, in the fields that it may tell. */
export interface Refusal {
  type?: string;
  code?: string;
  message?: string;
}

/** Callbacks for what happens on a connection, until it is lost or closed. */
export interface ConnectionListener {
  /** The server has accepted the phone: from now on orders reach it. */
  greeted: () => void;
  /** The server has answered a ping that was sent at this time. */
  answered: (askedAt: number) => void;
  refused: (reason: Refusal) => void;
  /** The connection did not come up, or has ended. */
  lost: () => void;
  event: <E extends ServerEvent>(name: E, message: ServerEvents[E]) => void;
}

/** Says who connects. The server finds the token by its position: the order of these fields is part of the protocol. */
export type Handshake = Record<'token' | 'inviteeLog' | 'ownerId', string>;

export interface Connection {
  send: (command: Command, payload: unknown) => void;
  /** Sends a ping, which the server has to answer. */
  ask: () => void;
  close: () => void;
}

/** Opens a connection to the server. A lost connection never comes back: a new one has to be opened. */
export function connect(handshake: Handshake, events: ServerEvent[], listener: ConnectionListener): Connection {
  const client = io(baseUrl() || location.origin, {
    forceNew: true,
    reconnection: false,
    transports: ['websocket'],
    query: handshake,
  });
  const questions: number[] = [];
  let isOver = false;
  let isGreeted = false;

  // While the client closes it may still pass on a message, which no longer counts.
  function on<Message>(event: string, hear: (message: Message) => void): void {
    client.on(event, (message: Message) => {
      if (!isOver) hear(message);
    });
  }

  on('connect', () => {
    isGreeted = true;
    listener.greeted();
  });
  // The client also sends pings by itself. The answers come in the order of the pings.
  on('ping', () => questions.push(Date.now()));
  on('pong', () => listener.answered(questions.shift() ?? Date.now()));
  on('error', (reason?: Refusal) => {
    listener.refused(reason ?? {});
    // The server neither accepts nor closes a connection that it has refused. So it is closed here.
    if (!isGreeted) lose();
  });
  on('connect_error', lose);
  on('disconnect', lose);
  for (const name of events) on(name, (message: ServerEvents[typeof name]) => listener.event(name, message));

  function lose(): void {
    if (isOver) return;
    close();
    listener.lost();
  }

  function close(): void {
    isOver = true;
    client.disconnect();
  }

  return {
    send: (command, payload) => void (payload === undefined ? client.emit(command) : client.emit(command, payload)),
    ask: () => engineOf(client).ping(),
    close,
  };
}

/** Only the transport below the client can send a ping, and the client's types leave it out. */
const engineOf = (client: SocketIOClient.Socket) => (client.io as unknown as { engine: { ping: () => void } }).engine;
