import { TimeOutPeriod } from '@/app/link/commands';
import { openTcp, type TcpConnection } from '@/phone/tcp';
import type { LocalReplies, LocalRequest } from '@/protocol/local';
import type { FoundGateway } from './found-gateways';
import { messageBytes, messageReader } from './framing';

export type Answer<Request extends LocalRequest> = LocalReplies[`${Request['head']}_ack`];

/** A connection to an address. An answer names only the kind of its request, so there is one request at a time. */
export interface Connection {
  at: FoundGateway;
  /**
   * Returns the answer, or undefined if the connection ends first. After ten seconds without an answer `whenSilent` is
   * called; if there is none, the connection ends.
   */
  send: <Request extends LocalRequest>(
    request: Request,
    whenSilent?: () => void,
  ) => Promise<Answer<Request> | undefined>;
  close: () => void;
}

/** The connection can be used, and closed, while it is still opening. */
export function openConnection(at: FoundGateway): Connection {
  let isOver = false;
  let awaited: { head: string; settle: (body?: unknown) => void } | undefined;
  const tcp = openTcp(at, TimeOutPeriod, { received: messageReader(take), closed: end });
  tcp.catch(end);
  return { at, send, close };

  async function send<Request extends LocalRequest>(request: Request, whenSilent = close) {
    if (isOver) return undefined;
    const timer = setTimeout(whenSilent, TimeOutPeriod);
    const body = await new Promise((settle) => {
      awaited = { head: `${request.head}_ack`, settle };
      whenOpen(({ write }) => {
        if (!isOver) write(messageBytes(request));
      });
    });
    clearTimeout(timer);
    awaited = undefined;
    return body as Answer<Request> | undefined;
  }

  /** A refusal may have no `body`: its result stands beside `head` then. */
  function take(message: unknown): void {
    const { head, body } = message as { head?: string; body?: unknown };
    if (head === awaited?.head) awaited?.settle(body ?? message);
  }

  function close(): void {
    whenOpen((opened) => opened.close());
    end();
  }

  function end(): void {
    isOver = true;
    awaited?.settle();
  }

  function whenOpen(use: (opened: TcpConnection) => void): void {
    tcp.then(use, () => {});
  }
}
