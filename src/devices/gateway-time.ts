import type { ServerEvents } from '@/protocol/events';
import { serverUTCOffset } from '@/services/nexora';

/** The server tells its zone after every connection; until then no gateway's clock is known. */
export function onServerUTCOffset({ sOffset }: ServerEvents['serverUTCOffset']): void {
  serverUTCOffset.value = sOffset;
}
