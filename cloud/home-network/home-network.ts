import { EventEmitter, once } from 'node:events';
import { createServer, type AddressInfo, type Server, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { GATEWAY_SERVICE, type Announcement, type LocalRequest } from '../../src/protocol/local.ts';
import type { GatewayAt } from '../simulation/contact.ts';
import { answerAtHome, type Manners } from './home-answers.ts';

export const HOME_ADDRESS = '127.0.0.1';

/** Answers are sent in pieces of so many bytes. */
const PIECE = 120;

/** A gateway on the simulated home network. */
export interface HomeGateway {
  at: GatewayAt;
  port: number;
  manners: Manners;
  /** The requests that it was sent, as they came. */
  heard: string[];
  connections: Set<Socket>;
}

const gateways = new Map<string, HomeGateway>();
const listeners: Server[] = [];

/** Tells of each gateway that comes onto the network or gets another address. */
export const announcer = new EventEmitter<{ service: [Announcement] }>().setMaxListeners(0);

export const announcements = (): Announcement[] => [...gateways.values()].map(announcementOf);

export const gatewayAtPort = (port: number): HomeGateway | undefined =>
  [...gateways.values()].find((gateway) => gateway.port === port);

export function homeGateway(id: string): HomeGateway {
  const gateway = gateways.get(id);
  if (!gateway) throw new Error(`The gateway ${id} is not on the home network.`);
  return gateway;
}

/** Gives a gateway a port of its own, and announces it. */
export async function putOnHomeNetwork(at: GatewayAt): Promise<void> {
  const listener = createServer({ noDelay: true }, serve).listen(0, HOME_ADDRESS).unref();
  listeners.push(listener);
  await once(listener, 'listening');
  const { port } = listener.address() as AddressInfo;
  const gateway: HomeGateway = { at, port, manners: {}, heard: [], connections: new Set() };
  gateways.set(at.gateway.macaddr, gateway);
  announcer.emit('service', announcementOf(gateway));
}

export const hangUp = ({ connections }: HomeGateway): void => connections.forEach((socket) => socket.destroy());

/** Swaps the addresses of two gateways, as may happen when the router restarts. */
export function swapAddresses(one: HomeGateway, other: HomeGateway): void {
  [one.port, other.port] = [other.port, one.port];
  for (const gateway of [one, other]) {
    hangUp(gateway);
    announcer.emit('service', announcementOf(gateway));
  }
}

export function closeHomeNetwork(): void {
  gateways.forEach(hangUp);
  gateways.clear();
  for (const listener of listeners.splice(0)) listener.close();
}

/** The keys of a record have no order, so here the gateway's address is not the first one. */
const announcementOf = ({ at, port }: HomeGateway): Announcement => ({
  type: GATEWAY_SERVICE,
  txtRecord: { txtvers: '1', [`${at.gateway.macaddr}:${HOME_ADDRESS}:${port}`]: '' },
});

function serve(socket: Socket): void {
  const gateway = gatewayAtPort(socket.localPort!)!;
  let text = '';
  gateway.connections.add(socket);
  socket.on('close', () => gateway.connections.delete(socket)).on('error', () => socket.destroy());
  socket.on('data', (bytes) => {
    const request = requestIn((text += bytes.toString('latin1')));
    if (!request) return;
    gateway.heard.push(text);
    text = '';
    const body = !gateway.manners.silent && answerAtHome(gateway.at, gateway.manners, request);
    if (body) void sendInPieces(socket, Buffer.from(JSON.stringify({ head: `${request.head}_ack`, body })));
  });
}

/** The request, or undefined until all of it has come. */
function requestIn(text: string): LocalRequest | undefined {
  try {
    return JSON.parse(text) as LocalRequest;
  } catch {
    return undefined;
  }
}

async function sendInPieces(socket: Socket, bytes: Buffer): Promise<void> {
  for (let start = 0; start < bytes.length && socket.writable; start += PIECE) {
    socket.write(bytes.subarray(start, start + PIECE));
    await pause(1);
  }
}
