import type { Server as HttpServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { dispatch } from './dispatch.ts';
import { findOwner, isOwner, maySee } from './accounts.ts';
import { join, type Phone } from './phones.ts';
import { sessionOf } from './sessions.ts';

/** Longer than any jump of a phone's clock, so that moving it doesn't look like a lost link. */
const PING_INTERVAL = 2_000_000_000;

/** The link of the phones: Socket.IO of the 2.x generation, beside whatever else the server does with its sockets. */
export function openLink(httpServer: HttpServer): void {
  const io = new Server(httpServer, {
    allowEIO3: true,
    transports: ['websocket'],
    serveClient: false,
    destroyUpgrade: false,
    pingInterval: PING_INTERVAL,
  });
  io.use((socket, next) => next(phoneOn(socket) ? undefined : invalidToken()));
  io.on('connection', (socket) => {
    const phone = phoneOn(socket)!;
    socket.on('disconnect', join(phone));
    socket.onAny((command: string, payload: unknown) => dispatch(command, payload, { ...phone, phone }));
    phone.send('serverUTCOffset', { sOffset: phone.world.sOffset });
  });
}

/** The handshake's fields count by their place: token, inviteeLog, ownerId. */
function phoneOn(socket: Socket): Phone | undefined {
  const query = new URL(socket.request.url ?? '/', 'http://localhost').searchParams;
  const [token, , ownerId] = [...query.values()];
  const session = sessionOf(token);
  if (!session) return undefined;
  const owner = isOwner(session.user) ? session.user : findOwner(session.world, ownerId);
  if (!owner || !maySee(session.user, owner)) return undefined;
  return { ...session, owner, send: (event, message) => socket.emit(event, message) };
}

function invalidToken(): Error {
  const data = { type: 'UnauthorizedError', code: 'invalid_token', message: 'The token is not valid.' };
  return Object.assign(new Error(data.message), { data });
}
