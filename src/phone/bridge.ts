import io from 'socket.io-client';
import { BRIDGE_PATH, type Announcement } from '@/protocol/local';
import type { TcpAddress, TcpConnection, TcpHandlers } from './tcp';

/** Calls `found` for each service that announces itself on the simulated home network. */
export const browseOverBridge = (found: (service: Announcement) => void): void =>
  void openBridge().on('service', found);

/** Each connection has a socket of its own at the bridge, and ends with it. */
export function connectOverBridge(at: TcpAddress, timeout: number, handlers: TcpHandlers): Promise<TcpConnection> {
  const socket = openBridge({ query: { address: at.address, port: at.port }, reconnection: false, timeout });
  const close = () => {
    socket.removeAllListeners();
    socket.close();
  };
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error('Nobody answers at this address'));
    socket.on('connect_error', fail).on('disconnect', fail);
    socket.on('opened', () => {
      socket.on('bytes', (bytes: ArrayBuffer) => handlers.received(new Uint8Array(bytes)));
      socket.on('disconnect', handlers.closed);
      resolve({ write: (bytes) => void socket.emit('bytes', bytes.slice().buffer), close });
    });
  });
}

const openBridge = (options: SocketIOClient.ConnectOpts = {}): SocketIOClient.Socket =>
  io(location.origin, { path: BRIDGE_PATH, forceNew: true, transports: ['websocket'], ...options });
