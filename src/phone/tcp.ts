import { isNative } from './platform';

export interface TcpAddress {
  address: string;
  port: number;
}

export interface TcpConnection {
  write: (bytes: Uint8Array) => void;
  /** Ends the connection. No handler is called after that. */
  close: () => void;
}

export interface TcpHandlers {
  received: (bytes: Uint8Array) => void;
  /** The other side, or the network, has ended the connection. */
  closed: () => void;
}

/**
 * Opens a connection to an address on the home network; fails when nobody answers within `timeout` ms. A browser can't
 * do that, so the server of the page connects for it; a phone build needs a TCP plugin here.
 */
export async function openTcp(at: TcpAddress, timeout: number, handlers: TcpHandlers): Promise<TcpConnection> {
  if (isNative) throw new Error('This build has no TCP plugin');
  const { connectOverBridge } = await import('./bridge');
  return connectOverBridge(at, timeout, handlers);
}
