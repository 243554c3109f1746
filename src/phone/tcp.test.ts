import { expect, it, vi } from 'vitest';
import { openTcp, type TcpPlugin } from './tcp';

type Listener = (message: { id: string; data: string }) => void;

const { plugin, listeners } = vi.hoisted(() => {
  const listeners: Record<string, Listener> = {};
  const addListener = (event: string, listener: Listener) => Promise.resolve(void (listeners[event] = listener));
  return { listeners, plugin: { open: vi.fn(), write: vi.fn(), close: vi.fn(), addListener } };
});
vi.mock('@capacitor/core', () => ({ registerPlugin: () => plugin as unknown as TcpPlugin }));

it('each connection hears its own bytes, whatever they are, until it is closed', async () => {
  const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte);
  const open = async () => {
    const handlers = { received: vi.fn(), closed: vi.fn() };
    return { ...handlers, connection: await openTcp({ address: '10.0.0.2', port: 9000 }, 1000, handlers) };
  };
  const [first, second] = [await open(), await open()];

  await first.connection.write(bytes);
  const [message] = plugin.write.mock.calls[0] as [{ id: string; data: string }];
  listeners.data(message);
  expect([first.received.mock.calls, second.received.mock.calls]).toEqual([[[bytes]], []]);

  await first.connection.close();
  listeners.data(message);
  listeners.closed(message);
  expect([first.received.mock.calls.length, first.closed.mock.calls.length]).toEqual([1, 0]);
});
