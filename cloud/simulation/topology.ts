import type { GatewayRecord, NetworkTopology } from '../../src/protocol/records.ts';
import { push } from '../server/phones.ts';
import type { Owner } from '../world.ts';

/** How the devices of a gateway reach it. If there is an extender, every second device is linked to that. */
export function topologyOf({ macaddr, pendravel = [], ext = [], dWexlet = [] }: GatewayRecord): NetworkTopology {
  const shortIds = (devices: { macaddr: string }[]) => [...new Set(devices.map((one) => one.macaddr.slice(0, 8)))];
  const extenders = shortIds(ext);
  const devices = shortIds([...pendravel, ...dWexlet]);
  const parentOf = (place: number): number => (extenders.length && place % 2 ? 1 : 0);
  return {
    nodes: [macaddr.slice(0, 8), ...extenders, ...devices],
    links: [
      ...extenders.map((_, place): [number, number] => [place + 1, 0]),
      ...devices.map((_, place): [number, number] => [place + 1 + extenders.length, parentOf(place)]),
    ],
  };
}

/** Tells the phones the new topology after a device has come or gone. */
export const tellTopology = (owner: Owner, gateway: GatewayRecord): void =>
  push(owner, 'zNetTopo', { gId: gateway.macaddr, topo: topologyOf(gateway) });
