import { TimeOutPeriod } from '@/app/link/commands';
import { openTcp } from '@/phone/tcp';
import type { LocalReplies, LocalRequest } from '@/protocol/local';
import type { FoundGateway } from './found-gateways';
import { messageBytes, messageReader } from './framing';

export type Answer<Request extends LocalRequest> = LocalReplies[`${Request['head']}_ack`];

/** A connection to whoever has an address. Answers tell only their kind, so it takes one request at a time. */
export interface Connection {
  at: FoundGateway;
  /** Open, and no answer is still to come. */
  isFree: () => boolean;
  /** Gives the answer; none when the connection ends first, as it does after `patience` ms. */
  send: <Request extends LocalRequest>(request: Request, patience: number) => Promise<Answer<Request> | undefined>;
  close: () => void;
}

/** Fails when nobody takes the connection. */
export async function openConnection(at: FoundGateway): Promise<Connection> {
  let isOpen = true;
  let awaited: { head: string; settle: (body?: unknown) => void } | undefined;
  const tcp = await openTcp(at, TimeOutPeriod, { received: messageReader(take), closed: end });
  return { at, isFree: () => isOpen && !awaited, send, close };

  async function send<Request extends LocalRequest>(request: Request, patience: number) {
    if (!isOpen) return undefined;
    const timer = setTimeout(close, patience);
    const body = await new Promise((settle) => {
      awaited = { head: `${request.head}_ack`, settle };
      tcp.write(messageBytes(request));
    });
    clearTimeout(timer);
    awaited = undefined;
    return body as Answer<Request> | undefined;
  }

  function take(message: unknown): void {
    const { head, body } = message as { head?: string; body?: unknown };
    if (body && head === awaited?.head) awaited?.settle(body);
  }

  function close(): void {
    tcp.close();
    end();
  }

  function end(): void {
    isOpen = false;
    awaited?.settle();
  }
}
