import { registerPlugin } from '@capacitor/core';

/**
 * What a phone build's plugin "TcpSocket" has to do; without one, as in a browser, no connection opens. Bytes cross the
 * bridge as base64 text.
 */
export interface TcpPlugin {
  /** Fails when nobody answers within `timeout` ms. */
  open(connection: { id: string; address: string; port: number; timeout: number }): Promise<void>;
  write(message: { id: string; data: string }): Promise<void>;
  close(connection: { id: string }): Promise<void>;
  addListener(event: 'data', listener: (message: { id: string; data: string }) => void): Promise<unknown>;
  addListener(event: 'closed', listener: (connection: { id: string }) => void): Promise<unknown>;
}

export interface TcpConnection {
  write(bytes: Uint8Array): Promise<void>;
  /** Nothing more is heard of a connection that was closed from here. */
  close(): Promise<void>;
}

interface TcpHandlers {
  received: (bytes: Uint8Array) => void;
  /** The other side, or the network, has ended the connection. */
  closed: () => void;
}

const plugin = registerPlugin<TcpPlugin>('TcpSocket');
const connections = new Map<string, TcpHandlers>();
let listening: Promise<unknown> | undefined;

/** Opens a connection to an address on the home network. */
export async function openTcp(
  { address, port }: { address: string; port: number },
  timeout: number,
  handlers: TcpHandlers,
): Promise<TcpConnection> {
  await (listening ??= listen());
  const id = crypto.randomUUID();
  connections.set(id, handlers);
  try {
    await plugin.open({ id, address, port, timeout });
  } catch (error) {
    connections.delete(id);
    throw error;
  }
  return {
    write: (bytes) => plugin.write({ id, data: btoa(String.fromCharCode(...bytes)) }),
    close: async () => {
      if (connections.delete(id)) await plugin.close({ id });
    },
  };
}

const listen = (): Promise<unknown> =>
  Promise.all([
    plugin.addListener('data', ({ id, data }) => {
      connections.get(id)?.received(Uint8Array.from(atob(data), (character) => character.charCodeAt(0)));
    }),
    plugin.addListener('closed', ({ id }) => {
      const handlers = connections.get(id);
      connections.delete(id);
      handlers?.closed();
    }),
  ]);
