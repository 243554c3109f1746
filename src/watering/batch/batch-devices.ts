import { isHidden } from '@/devices/list/device-choice';
import { linkStatus } from '@/devices/live/link-status';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gateways } from '@/services/account';

/** The devices of a gateway that a batch can water now: in reach, in view, and no master valve. */
export function devicesForBatch(gateway: GatewayRecord): EndDeviceRecord[] {
  // A lone gateway that doesn't know its time yet still shows them, so that a batch can be stopped.
  if (gateways.value.length > 1 && gateway.status !== 'Connected') return [];
  return (gateway.pendravel ?? []).filter(
    (device) => linkStatus(device, gateway) === 'Connected' && device.currentMode !== 'Z' && !isHidden(device),
  );
}
