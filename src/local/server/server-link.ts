import type { GatewayRecord, GatewayStatus } from '@/protocol/records';
import { isReached, reachedGateway } from '@/services/nexora';
import { Lan } from '@/services/texts';

/** How a gateway is linked to the server. The one that is reached tells itself whether it is, but not how well. */
export function serverLink(gateway: GatewayRecord): GatewayStatus {
  if (!isReached(gateway)) return gateway.status;
  if (!reachedGateway.value!.server_linked) return 'Not connected';
  return gateway.status === 'Not synced' ? 'Not synced' : 'Connected';
}

/** Not every language has words of its own for this link. */
export function serverLinkText(status: GatewayStatus): string {
  if (status === 'Connected') return Lan.connLocal || Lan.conn;
  return status === 'Not connected' ? Lan.nConnLocal || Lan.nConn : Lan.nSyncLocsl || Lan.nSync;
}
