import { TimeOutPeriod } from '@/app/commands';
import { coverScreen } from '@/app/overlay';
import { errorPopUp, type PopUp } from '@/app/pop-ups';
import { openTcp, type TcpConnection } from '@/phone/tcp';
import type { LocalReplies, LocalRequest } from '@/protocol/local';
import { Lan } from '@/services/authentication';
import type { FoundGateway } from './found-gateways';
import { messageBytes, messageReader } from './framing';

/** A request that the gateway has still to answer. */
interface Awaited {
  answer: string;
  settle: (body?: unknown) => void;
  timer: ReturnType<typeof setTimeout>;
  uncover: () => void;
  /** The user was told that it failed; its answer may still come. */
  late: boolean;
  alert?: PopUp;
}

type Reply<Request extends LocalRequest> = LocalReplies[`${Request['head']}_ack`];

let connection: TcpConnection | undefined;
let gateway: FoundGateway | undefined;
let opening: Promise<TcpConnection> | undefined;
const awaited: Awaited[] = [];

/** The gateway that the one connection leads to; none while it is closed. */
export const linkedGateway = (): FoundGateway | undefined => (connection ? gateway : undefined);

/** Connects to a gateway, in place of the one before. Fails when it can't be reached. */
export async function openLink(found: FoundGateway): Promise<void> {
  const before = connection;
  connection = undefined;
  gateway = found;
  [...awaited].forEach((entry) => end(entry));
  await before?.close().catch(() => undefined);
  const wanted = (opening = openTcp(found, TimeOutPeriod, { received: messageReader(take), closed: lose }));
  const opened = await wanted;
  if (wanted !== opening) {
    await opened.close();
    throw new Error('Another connection was wanted meanwhile');
  }
  connection = opened;
}

/**
 * Asks the gateway and gives its answer, also one that comes after the time-out; none when the connection ends first.
 * Answers tell only what kind of request they belong to. So a new one doesn't go where an old answer may still come
 * from: it gets a fresh connection.
 */
export function ask<Request extends LocalRequest>(request: Request): Promise<Reply<Request> | undefined> {
  const ready = gateway && awaited.some(({ late }) => late) ? openLink(gateway) : Promise.resolve();
  return new Promise((resolve) => {
    const entry = awaitAnswer(`${request.head}_ack`, resolve as Awaited['settle']);
    // What can't be sent is never answered: the time-out tells. What has failed must not go out later.
    ready.then(() => (entry.late ? undefined : connection?.write(messageBytes(request)))).catch(() => undefined);
  });
}

function awaitAnswer(answer: string, settle: Awaited['settle']): Awaited {
  const timer = setTimeout(() => fail(entry), TimeOutPeriod);
  const entry: Awaited = { answer, settle, timer, uncover: coverScreen(), late: false };
  awaited.push(entry);
  return entry;
}

function take(message: unknown): void {
  const { head, body } = message as { head?: string; body?: unknown };
  const entry = awaited.find(({ answer }) => answer === head);
  if (!entry || !body) return;
  entry.alert?.close();
  end(entry, body);
}

/** The gateway or the network has closed the connection: nothing more is answered. */
function lose(): void {
  connection = undefined;
  for (const entry of [...awaited]) {
    if (!entry.late) fail(entry);
    end(entry);
  }
}

function fail(entry: Awaited): void {
  entry.late = true;
  entry.uncover();
  entry.alert = errorPopUp(Lan.errorTitle, Lan.timeout);
}

function end(entry: Awaited, body?: unknown): void {
  clearTimeout(entry.timer);
  entry.uncover();
  awaited.splice(awaited.indexOf(entry), 1);
  entry.settle(body);
}
