import type { GatewayRecord, GatewayStatus } from '@/protocol/records';
import { isReachedDirectly, reachedGateway } from '@/services/account';
import { Lan } from '@/services/texts';

/** How a gateway is linked to the server. The reached one tells that itself, but not whether it is synced. */
export function serverLink(gateway: GatewayRecord): GatewayStatus {
  if (!isReachedDirectly(gateway)) return gateway.status;
  if (!reachedGateway.value!.server_linked) return 'Not connected';
  return gateway.status === 'Not synced' ? 'Not synced' : 'Connected';
}

/** Some languages have no texts of their own for this page, and use the general ones. */
export function serverLinkText(status: GatewayStatus): string {
  if (status === 'Connected') return Lan.connLocal || Lan.conn;
  return status === 'Not connected' ? Lan.nConnLocal || Lan.nConn : Lan.nSyncLocsl || Lan.nSync;
}
