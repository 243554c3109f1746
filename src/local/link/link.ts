import { TimeOutPeriod } from '@/app/link/commands';
import { coverScreen, whileCovered } from '@/app/screen/overlay';
import { errorPopUp, type PopUp } from '@/app/screen/pop-ups';
import type { LanGatewayInfo, LocalRequest } from '@/protocol/local';
import { Lan, words } from '@/services/texts';
import { openConnection, type Answer, type Connection } from './connection';
import { addressesOf, lastAnswered, type FoundGateway } from './found-gateways';

/** An answer still counts for this long after its time-out. */
const LATE_ANSWER = 60_000;

/** The one connection; whoever is at its other end has named the ID that was announced there. */
let link: Connection | undefined;
let attempts = 0;

/** The gateway that can be asked right now. */
export const linkedGateway = (): FoundGateway | undefined => (link?.isFree() ? link.at : undefined);

/** Connects to the first of these gateways that answers, in place of the one before; tells the user if none does. */
export async function connectToFirst(gateways: FoundGateway[]): Promise<LanGatewayInfo | undefined> {
  link?.close();
  const attempt = ++attempts;
  for (const gateway of gateways) {
    const greeted = await whileCovered(greet(gateway));
    if (attempt !== attempts) return void greeted?.connection.close();
    if (!greeted) continue;
    link = greeted.connection;
    lastAnswered.set(gateway.id, gateway);
    return greeted.info;
  }
  errorPopUp(Lan.errorTitle, words.gatewaySilent);
}

/**
 * Asks a gateway and gives its answer, also one that comes after the time-out; without one the user has been told. A
 * request doesn't go where an old answer may still come from: it gets a fresh connection.
 */
export async function askGateway<Request extends LocalRequest>(
  gatewayId: string,
  request: Request,
): Promise<Answer<Request> | undefined> {
  if (linkedGateway()?.id !== gatewayId && !(await connectToFirst(addressesOf(gatewayId)))) return undefined;
  const uncover = coverScreen();
  let alert: PopUp | undefined;
  const timer = setTimeout(fail, TimeOutPeriod);
  const answer = await link!.send(request, TimeOutPeriod + LATE_ANSWER);
  clearTimeout(timer);
  if (!answer) return void fail();
  uncover();
  alert?.close();
  return answer;

  function fail(): void {
    uncover();
    alert ??= errorPopUp(Lan.errorTitle, Lan.timeout);
  }
}

/** Addresses change hands on a home network: only its own word says which gateway has answered. */
async function greet(gateway: FoundGateway): Promise<{ connection: Connection; info: LanGatewayInfo } | undefined> {
  const connection = await openConnection(gateway).catch(() => undefined);
  const info = await connection?.send({ head: 'getGwInfo' }, TimeOutPeriod);
  if (connection && info?.gId === gateway.id) return { connection, info };
  connection?.close();
}
