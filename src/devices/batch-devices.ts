import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { isHidden } from './device-choice';
import { linkStatus } from './link-status';

/** The devices of a gateway that a batch can water now: in reach, in view, and no master valve. */
export const getChainPn = (gateway: GatewayRecord): EndDeviceRecord[] =>
  (gateway.pendravel ?? []).filter(
    (device) => linkStatus(device, gateway) === 'Connected' && device.currentMode !== 'Z' && !isHidden(device),
  );
