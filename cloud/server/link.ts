import type { Server as HttpServer, IncomingMessage } from 'node:http';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { Server, type ServerOptions, type Socket } from 'socket.io';
import { findOwner, isOwner, maySee } from '../accounts.ts';
import type { Traffic } from '../world.ts';
import { dispatch } from './dispatch.ts';
import { join, type Phone } from './phones.ts';
import { sessionOf } from './sessions.ts';

/** Pings are further apart than any jump of a phone's clock: otherwise moving the clock would look like a lost link. */
const PING_INTERVAL = 2_000_000_000;

/** Speaks the protocol of Socket.IO 2.x, and leaves the server's other sockets alone. */
export const socketOptions: Partial<ServerOptions> = {
  allowEIO3: true,
  /** A newer client would work here, but not with the real server, so it is refused. */
  allowRequest: (request, decide) => decide(null, queryOf(request).get('EIO') === '3'),
  transports: ['websocket'],
  serveClient: false,
  destroyUpgrade: false,
  pingInterval: PING_INTERVAL,
};

/** The link of the phones. */
export function openLink(httpServer: HttpServer): void {
  const io = new Server(httpServer, socketOptions);
  io.use((socket, next) => next(phoneOn(socket) ? undefined : invalidToken()));
  io.on('connection', (socket) => {
    const phone = phoneOn(socket)!;
    phone.world.traffic.handshakes.push(Object.fromEntries(queryOf(socket.request)));
    socket.on('disconnect', join(phone));
    socket.onAny((command: string, payload: unknown) => dispatch(command, payload, { ...phone, phone }));
    phone.send('serverUTCOffset', { sOffset: phone.world.sOffset });
  });
}

/** The handshake's fields count by their place: token, inviteeLog, ownerId. */
function phoneOn(socket: Socket): Phone | undefined {
  const [token, , ownerId] = [...queryOf(socket.request).values()];
  const session = sessionOf(token);
  if (!session) return undefined;
  const owner = isOwner(session.user) ? session.user : findOwner(session.world, ownerId);
  if (!owner || !maySee(session.user, owner)) return undefined;
  return { ...session, owner, ...wireOf(socket, session.world.traffic) };
}

const queryOf = ({ url }: IncomingMessage): URLSearchParams => new URL(url ?? '/', 'http://localhost').searchParams;

function invalidToken(): Error {
  const data = { type: 'UnauthorizedError', code: 'invalid_token', message: 'The token is not valid.' };
  return Object.assign(new Error(data.message), { data });
}

function wireOf(socket: Socket, traffic: Traffic): Pick<Phone, 'send' | 'cut' | 'arrived'> {
  const { websocket } = socket.request as IncomingMessage & { websocket: WebSocketOfServer };
  return {
    send(event, ...message) {
      const emit = () => void socket.emit(event, ...message);
      if (traffic.held) traffic.held.push(emit);
      else emit();
    },
    cut: () => websocket.terminate(),
    /**
     * Waits until a ping is answered: a web view does that by itself, after it has received all earlier messages. A phone
     * that leaves meanwhile answers no more.
     */
    async arrived() {
      while (socket.connected && !socket.conn.transport.writable) await nextTurn();
      if (!socket.connected) return;
      await new Promise<void>((resolve) => {
        const done = () => {
          websocket.off('pong', done);
          websocket.off('close', done);
          resolve();
        };
        websocket.on('pong', done);
        websocket.on('close', done);
        websocket.ping();
      });
    },
  };
}

interface WebSocketOfServer {
  ping: () => void;
  terminate: () => void;
  on: (event: 'pong' | 'close', listener: () => void) => void;
  off: (event: 'pong' | 'close', listener: () => void) => void;
}
