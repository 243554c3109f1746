import { computed, ref } from 'vue';
import { coverScreen, overlayText } from '@/app/screen/overlay';
import { errorPopUp, type PopUp } from '@/app/screen/pop-ups';
import type { HomeGatewayInfo, LocalRequest } from '@/protocol/local';
import { Lan, words } from '@/services/texts';
import { openConnection, type Answer, type Connection } from './connection';
import { addressesOf, type FoundGateway } from './found-gateways';
import { keepClock } from './gateway-record';

/** An answer still counts for this long after the user was told that none has come. */
const LATE_ANSWER = 60_000;

/** Asks a gateway something. The answer is undefined once the connection has ended. */
export type Ask = <Request extends LocalRequest>(request: Request) => Promise<Answer<Request> | undefined>;

/** A connection to a gateway that has said who it is. */
type Greeted = Connection & { info: HomeGatewayInfo };

/** What is open or opening for the present request. The next request closes it. */
let connections: Connection[] = [];

/** How many requests of the user may still be answered, also late. */
const awaited = ref(0);

/** Whether nothing is under way that the user has asked for, neither at a gateway nor at the server. */
export const isAllAnswered = computed(() => !awaited.value && overlayText.value === undefined);

/** Closes all connections, and so ends whatever a gateway is being asked. */
export const hangUp = (): void => connections.forEach(({ close }) => close());

/**
 * Runs `talk` with the first of these gateways that answers. A result counts even after the time-out, unless the user
 * has asked for something else by then. If there is no result, the user has read why.
 */
export async function askGateway<Result>(
  gatewayIds: string[],
  talk: (ask: Ask, gateway: Greeted) => Promise<Result>,
): Promise<Result | undefined> {
  const uncover = coverScreen();
  let alert: PopUp | undefined;
  awaited.value++;
  try {
    const gateway = await greetFirst(gatewayIds);
    if (!gateway) return void tell(words.gatewaySilent);
    const waitOn = () => {
      tell(Lan.timeout);
      setTimeout(gateway.close, LATE_ANSWER);
    };
    const result = await talk((request) => gateway.send(request, waitOn), gateway);
    gateway.close();
    if (result) alert?.close();
    else tell(Lan.timeout);
    return result;
  } finally {
    uncover();
    awaited.value--;
  }

  function tell(text: string): void {
    uncover();
    alert ??= errorPopUp(Lan.errorTitle, text);
  }
}

/**
 * Asks a gateway without the user noticing. To be called only while `isAllAnswered`; the user's next request ends it.
 */
export async function askQuietly(gatewayId: string, talk: (ask: Ask) => Promise<void>): Promise<void> {
  const gateway = await greetFirst([gatewayId]);
  if (gateway) await talk((request) => gateway.send(request));
  gateway?.close();
}

/**
 * Connects with the first of these gateways that answers, at any of its addresses. All older connections are closed.
 */
async function greetFirst(gatewayIds: string[]): Promise<Greeted | undefined> {
  hangUp();
  const opened: Connection[] = (connections = []);
  let first: Greeted | undefined;
  for (const id of gatewayIds) first ??= await Promise.any(addressesOf(id).map(greet)).catch(() => undefined);
  for (const { at, close } of opened) if (at !== first?.at) close();
  if (first) keepClock(first.info);
  return first;

  /** On a home network addresses change hands, so the gateway must tell its ID. */
  async function greet(at: FoundGateway): Promise<Greeted> {
    const connection = openConnection(at);
    opened.push(connection);
    const info = await connection.send({ head: 'getGwInfo' });
    if (info?.gId !== at.id) throw new Error('Another gateway, or none');
    return { ...connection, info };
  }
}
