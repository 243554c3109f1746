import type { Server as HttpServer } from 'node:http';
import { connect } from 'node:net';
import { Server, type Socket } from 'socket.io';
import { BRIDGE_PATH, type Announcement } from '../../src/protocol/local.ts';
import { socketOptions } from '../server/link.ts';
import { announcements, announcer, gatewayAtPort, HOME_ADDRESS } from './home-network.ts';

/**
 * Lets a browser into the simulated home network. A socket that names an address is connected to the gateway there, any
 * other one is told which gateways there are.
 */
export function openBridge(httpServer: HttpServer): void {
  new Server(httpServer, { ...socketOptions, path: BRIDGE_PATH }).on('connection', (socket) => {
    const { address, port } = socket.handshake.query;
    if (address === undefined) browse(socket);
    // Pages must not reach anything else that listens on this machine.
    else if (address === HOME_ADDRESS && gatewayAtPort(Number(port))) pipe(socket, Number(port));
    else socket.disconnect(true);
  });
}

function browse(socket: Socket): void {
  const tell = (service: Announcement) => void socket.emit('service', service);
  announcements().forEach(tell);
  announcer.on('service', tell);
  socket.on('disconnect', () => announcer.off('service', tell));
}

function pipe(socket: Socket, port: number): void {
  const tcp = connect(port, HOME_ADDRESS, () => socket.emit('opened'));
  tcp.on('data', (bytes) => socket.emit('bytes', bytes));
  tcp.on('error', () => tcp.destroy()).on('close', () => socket.disconnect(true));
  socket.on('bytes', (bytes: unknown) => Buffer.isBuffer(bytes) && tcp.write(bytes));
  socket.on('disconnect', () => tcp.destroy());
}
