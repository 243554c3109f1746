import { computed, ref, shallowReactive, watch } from 'vue';
import { browseServices } from '@/phone/zeroconf';
import { GATEWAY_SERVICE } from '@/protocol/local';

/** A gateway as it announces itself. One that gets another address is found a second time. */
export interface FoundGateway {
  announcement: string;
  id: string;
  address: string;
  port: number;
}

/** Everything that announces itself as a gateway on the home network, whosever it is. */
const discovered = shallowReactive(new Map<string, FoundGateway>());

/** A gateway announces itself within so many ms. */
const ANNOUNCED_WITHIN = 3000;

const knownIds = ref('');

/** The user's own gateways on the home network, in the order in which they were found. */
export const foundGateways = computed(() => [...discovered.values()].filter(({ id }) => knownIds.value.includes(id)));

/** A gateway that got a new address is still found at its old one too. */
export const addressesOf = (gatewayId: string): FoundGateway[] =>
  foundGateways.value.filter(({ id }) => id === gatewayId);

/** Looks for gateways as long as the app runs; a phone that can't look finds none. */
export const discoverGateways = (): Promise<void> =>
  browseServices(GATEWAY_SERVICE, keepFoundGateway).catch(() =>
    console.warn('No gateways can be found on this network'),
  );

/** Keeps a gateway that announces itself as "ID:address:port"; the address may have colons of its own. */
export function keepFoundGateway(announcement: string): void {
  const [, id, address, port] = /^([\dA-F]{16}):(.+):(\d{1,5})$/i.exec(announcement) ?? [];
  if (id && !discovered.has(announcement))
    discovered.set(announcement, { announcement, id, address, port: Number(port) });
}

/** Finds the discovered gateways whose IDs are in this list, and waits a little for the first of them. */
export async function findKnown(ids: string): Promise<FoundGateway[]> {
  knownIds.value = ids;
  if (!foundGateways.value.length) await waitForFirst();
  return foundGateways.value;
}

function waitForFirst(): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(done, ANNOUNCED_WITHIN);
    const stopWatching = watch(() => foundGateways.value.length, done);

    function done(): void {
      clearTimeout(timer);
      stopWatching();
      resolve();
    }
  });
}
