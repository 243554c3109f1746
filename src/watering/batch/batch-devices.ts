import { isMasterValve } from '@/devices/list/master-valves';
import { linkStatus } from '@/devices/live/link-status';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';

/** The devices of a gateway that a batch can water now: in reach, in view, and no master valve. */
export function devicesForBatch(gateway: GatewayRecord): EndDeviceRecord[] {
  // If the account has only one gateway, its devices stay on the page while it doesn't know its time: the user can
  // still stop a batch.
  if (gateways.value.length > 1 && gateway.status !== 'Connected') return [];
  return (gateway.pendravel ?? []).filter(
    (device) => linkStatus(device, gateway) === 'Connected' && !isMasterValve(device) && !device.hide,
  );
}
