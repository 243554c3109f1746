import { computed, ref } from 'vue';
import { TimeOutPeriod } from '@/app/link/commands';
import { coverScreen, overlayText, whileCovered } from '@/app/screen/overlay';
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

/** How many requests of the user may still be answered, also late. */
const awaited = ref(0);

/** The last request that the user doesn't notice. */
let quiet: Promise<unknown> = Promise.resolve();

/** The user has asked for nothing, here or of the server, that is still under way. */
export const isAllAnswered = computed(() => !awaited.value && overlayText.value === undefined);

/** The gateway that can be asked right now. */
export const linkedGateway = (): FoundGateway | undefined => (link?.isFree() ? link.at : undefined);

/** Connects to the first of these gateways that answers, in place of the one before; the user hears if none does. */
export async function connectToFirst(
  gateways: FoundGateway[],
  { isQuiet = false } = {},
): Promise<LanGatewayInfo | undefined> {
  link?.close();
  const attempt = ++attempts;
  for (const gateway of gateways) {
    const greeted = await (isQuiet ? greet(gateway) : whileCovered(greet(gateway)));
    if (attempt !== attempts) return void greeted?.connection.close();
    if (!greeted) continue;
    link = greeted.connection;
    lastAnswered.set(gateway.id, gateway);
    return greeted.info;
  }
  if (!isQuiet) errorPopUp(Lan.errorTitle, words.gatewaySilent);
}

/** Asks a gateway and gives its answer, also one that comes after the time-out; without one the user has been told. */
export function askGateway<Request extends LocalRequest>(
  gatewayId: string,
  request: Request,
): Promise<Answer<Request> | undefined> {
  awaited.value++;
  return ask(gatewayId, request).finally(() => awaited.value--);
}

/** Asks without the user noticing, who is told nothing; what the user asks for meanwhile comes next. */
export function askQuietly<Request extends LocalRequest>(
  gatewayId: string,
  request: Request,
): Promise<Answer<Request> | undefined> {
  const answer = quiet.then(async () =>
    (await reach(gatewayId, { isQuiet: true })) ? link!.send(request, TimeOutPeriod) : undefined,
  );
  quiet = answer;
  return answer;
}

async function ask<Request extends LocalRequest>(
  gatewayId: string,
  request: Request,
): Promise<Answer<Request> | undefined> {
  await whileCovered(quiet);
  if (!(await reach(gatewayId))) return undefined;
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

/** A request doesn't go where an old answer may still come from: it gets a fresh connection. */
async function reach(gatewayId: string, { isQuiet = false } = {}): Promise<boolean> {
  return linkedGateway()?.id === gatewayId || !!(await connectToFirst(addressesOf(gatewayId), { isQuiet }));
}

/** Addresses change hands on a home network: only its own word says which gateway has answered. */
async function greet(gateway: FoundGateway): Promise<{ connection: Connection; info: LanGatewayInfo } | undefined> {
  const connection = await openConnection(gateway).catch(() => undefined);
  const info = await connection?.send({ head: 'getGwInfo' }, TimeOutPeriod);
  if (connection && info?.gId === gateway.id) return { connection, info };
  connection?.close();
}
