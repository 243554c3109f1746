import io from 'socket.io-client';
import type { Command } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { baseUrl } from './authentication';
import { session } from './session';

/** Why the server refuses a connection, in the fields that it may tell. */
export interface Refusal {
  type?: string;
  code?: string;
  message?: string;
}

/** Who hears of a connection, until it is lost or closed. */
export interface ConnectionListener {
  /** The server has taken the phone in: from now on orders reach it. */
  greeted: () => void;
  /** The answer to a question, with the time when that was asked. */
  answered: (askedAt: number) => void;
  refused: (reason: Refusal) => void;
  /** It did not come up, or is gone. */
  lost: () => void;
  event: <E extends ServerEvent>(name: E, message: ServerEvents[E]) => void;
}

export interface Connection {
  send: (command: Command, payload: unknown) => void;
  /** Asks the server for a sign of life. */
  ask: () => void;
  close: () => void;
}

/** Opens a connection to the server. It comes up once or not at all, and never comes back: the next one is another. */
export function connect(events: ServerEvent[], listener: ConnectionListener): Connection {
  const client = io(baseUrl() || location.origin, {
    forceNew: true,
    reconnection: false,
    transports: ['websocket'],
    query: handshakeQuery(),
  });
  const questions: number[] = [];
  let isOver = false;
  let isGreeted = false;

  // What is on its way while the client closes may still be told, and counts no more.
  function on<Message>(event: string, hear: (message: Message) => void): void {
    client.on(event, (message: Message) => {
      if (!isOver) hear(message);
    });
  }

  on('connect', () => {
    isGreeted = true;
    listener.greeted();
  });
  // The client asks by itself, too. Answers come in the order of the questions.
  on('ping', () => questions.push(Date.now()));
  on('pong', () => listener.answered(questions.shift() ?? Date.now()));
  on('error', (reason?: Refusal) => {
    listener.refused(reason ?? {});
    // The server leaves a connection that it has refused open, and never greets it.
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

/** The server finds the token by its position: the order is part of the protocol. */
function handshakeQuery(): Record<string, string> {
  return {
    token: session.get('token'),
    inviteeLog: session.is('inviteeLogin') ? 'true' : 'false',
    ownerId: session.get('ownerId'),
  };
}

/** The client's types leave out the transport below it, which alone can ask. */
const engineOf = (client: SocketIOClient.Socket) => (client.io as unknown as { engine: { ping: () => void } }).engine;
