import { shallowReactive, shallowRef } from 'vue';
import { browseServices } from '@/phone/zeroconf';

/** A gateway as it announces itself; with another address it is found a second time. */
export interface FoundGateway {
  announcement: string;
  id: string;
  address: string;
  port: number;
}

/** Everything that announces itself as a gateway on the home network, whosever it is. */
const discovered = shallowReactive(new Map<string, FoundGateway>());

/** The user's own gateways on the home network, as of the last start of the direct access. */
export const foundGateways = shallowRef<FoundGateway[]>([]);

/** Looks for gateways as long as the app runs; a phone that can't look finds none. */
export const discoverGateways = (): Promise<void> =>
  browseServices('_brimvel._tcp.', saveGwId).catch(() => console.warn('No gateways can be found on this network'));

/** Keeps a gateway that announces itself as "ID:address:port"; the address may have colons of its own. */
export function saveGwId(announcement: string): void {
  const [, id, address, port] = /^([\dA-F]{16}):(.+):(\d{1,5})$/i.exec(announcement) ?? [];
  if (id) discovered.set(announcement, { announcement, id, address, port: Number(port) });
}

/** Finds those among the discovered gateways whose IDs are known. */
export function findKnown(gIdList: string): FoundGateway[] {
  return (foundGateways.value = [...discovered.values()].filter(({ id }) => gIdList.includes(id)));
}
