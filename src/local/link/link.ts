import { computed, ref } from 'vue';
import { coverScreen, overlayText } from '@/app/screen/overlay';
import { errorPopUp, type PopUp } from '@/app/screen/pop-ups';
import type { LanGatewayInfo, LocalRequest } from '@/protocol/local';
import { Lan, words } from '@/services/texts';
import { openConnection, type Answer, type Connection } from './connection';
import { addressesOf, type FoundGateway } from './found-gateways';

/** An answer still counts for this long after the user was told that none has come. */
const LATE_ANSWER = 60_000;

/** Puts a question to a gateway; one without an answer is the last. */
export type Ask = <Request extends LocalRequest>(request: Request) => Promise<Answer<Request> | undefined>;

/** A connection to a gateway that has said who it is. */
type Greeted = Connection & { info: LanGatewayInfo };

/** All that is open or opening. It serves one request, and the next one closes it. */
let connections: Connection[] = [];

/** How many requests of the user may still be answered, also late. */
const awaited = ref(0);

/** The user has asked for nothing, here or of the server, that is still under way. */
export const isAllAnswered = computed(() => !awaited.value && overlayText.value === undefined);

/** Ends whatever is asked of a gateway. */
export const hangUp = (): void => connections.forEach(({ close }) => close());

/**
 * Asks the first of these gateways that answers for all that the user's tap is about. A result counts also after the
 * time-out, unless he has asked for something else by then; without one he has been told.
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

/** Asks without the user noticing. It may begin only while all is answered, and ends with his next request. */
export async function askQuietly(gatewayId: string, talk: (ask: Ask) => Promise<void>): Promise<void> {
  const gateway = await greetFirst([gatewayId]);
  if (gateway) await talk((request) => gateway.send(request));
  gateway?.close();
}

/** Connects with the first of these gateways that answers, at whichever address, in place of all that was there. */
async function greetFirst(gatewayIds: string[]): Promise<Greeted | undefined> {
  hangUp();
  const opened: Connection[] = (connections = []);
  let first: Greeted | undefined;
  for (const id of gatewayIds) first ??= await Promise.any(addressesOf(id).map(greet)).catch(() => undefined);
  for (const { at, close } of opened) if (at !== first?.at) close();
  return first;

  /** Addresses change hands on a home network: only its own word says which gateway has answered. */
  async function greet(at: FoundGateway): Promise<Greeted> {
    const connection = openConnection(at);
    opened.push(connection);
    const info = await connection.send({ head: 'getGwInfo' });
    if (info?.gId !== at.id) throw new Error('Another gateway, or none');
    return { ...connection, info };
  }
}
