import type { TcpConnection } from '@/phone/tcp';
import type { LanDeviceInfo, LocalReplies, LocalRequest } from '@/protocol/local';

/** A gateway on the home network, for tests. */
export interface TestGateway {
  id: string;
  ver: string;
  name: string;
  localtime: string;
  devices: LanDeviceInfo[];
  /** What it says to a plan. */
  result: string;
  /** Every message that it was sent. */
  heard: string[];
  /** Its answers, but for its own name, wait here instead of going out. */
  held?: (() => void)[];
  /** Ends the connection from its side. */
  hangUp: () => void;
}

/** The gateways by their addresses. */
export const network = new Map<string, TestGateway>();

export function addGateway(address: string, gateway: Partial<TestGateway> = {}): TestGateway {
  const added: TestGateway = {
    ...{ id: 'A'.repeat(16), ver: 'G30140', name: '', devices: [], result: 'Succeed', heard: [], hangUp: () => {} },
    localtime: '20240305:093007',
    ...gateway,
  };
  network.set(address, added);
  return added;
}

/** Stands in for the phone's own: the network cuts every answer into pieces. */
export const openTcp: typeof import('@/phone/tcp').openTcp = ({ address }, _, handlers) => {
  const gateway = network.get(address);
  if (!gateway) return Promise.reject(new Error('Nobody answers'));
  let isOpen = true;
  gateway.hangUp = handlers.closed;
  const connection: TcpConnection = {
    write(bytes) {
      const text = new TextDecoder().decode(bytes);
      gateway.heard.push(text);
      const request = JSON.parse(text) as LocalRequest;
      const answer = new TextEncoder().encode(
        JSON.stringify({ head: `${request.head}_ack`, body: bodyFor(gateway, request) }),
      );
      const send = () => {
        for (let at = 0; at < answer.length && isOpen; at += 50) handlers.received(answer.slice(at, at + 50));
      };
      if (gateway.held && request.head !== 'getGwInfo') gateway.held.push(send);
      else send();
    },
    close: () => void (isOpen = false),
  };
  return Promise.resolve(connection);
};

function bodyFor(gateway: TestGateway, request: LocalRequest): LocalReplies[keyof LocalReplies] {
  const { id, ver, name, localtime, devices, result } = gateway;
  switch (request.head) {
    case 'getGwInfo':
      return { gId: id, ver, name, localtime, end_devs: devices.map((device) => device.id) };
    case 'getEDInfo':
      return { gId: id, dev: devices.filter((device) => device.id === request.tId[0]) };
    default:
      return { result };
  }
}
