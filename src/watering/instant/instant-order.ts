import type { DeviceAt } from '@/app/garden/find-device';
import { keyOf } from '@/app/link/addressing';
import { sendSocketCmd, type SendOptions, type Sent } from '@/app/link/commands';
import { isOvertaken } from '@/app/link/link';
import { isInstantOn } from '@/devices/list/work-mode';
import { isWatering } from '@/devices/live/live-run';
import type { Commands } from '@/protocol/commands';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { fromPhoneStamp, partsOf, type DateTimeParts } from '@/services/wall-time';

type WithoutAddress<Command> = Command extends unknown ? Omit<Command, 'gId' | 'tId'> : never;

/** To water at once, or to stop. */
export type InstantOrder = WithoutAddress<Commands['activateManualMode']>;

/** What an instant order may change: whether the device waters, and whether instant watering is on. */
export interface Doing {
  waters: boolean;
  isOn: boolean;
}

const before = new WeakMap<Sent, Doing>();

export const sendInstant = (
  at: DeviceAt,
  order: InstantOrder,
  options: SendOptions<'activateManualMode'>,
): Sent<'activateManualMode'> =>
  noteDoing(at.device, sendSocketCmd('activateManualMode', { ...keyOf(at), ...order }, options));

/** The gateway's present time, as orders carry it; the phone's while the gateway's isn't known. */
export function startNow(gateway: GatewayRecord | undefined): DateTimeParts {
  const { Y, X, Z, H, M } = partsOf(gatewayTime(gateway) ?? fromPhoneStamp(Date.now()));
  return { Y, X, Z, H, M };
}

/** Notes what a device does when an order is sent: by the time of the answer it may have carried out the order. */
export function noteDoing<Order extends Sent>(device: EndDeviceRecord, sent: Order): Order {
  before.set(sent, doingOf(device));
  return sent;
}

/**
 * What a device did before an order. After another phone's order, or a newer device list, the record as it is now has
 * to do.
 */
export const doingBefore = (device: EndDeviceRecord | undefined, sent: Sent | undefined): Doing =>
  (sent && !isOvertaken(sent) && before.get(sent)) || doingOf(device);

const doingOf = (device: EndDeviceRecord | undefined): Doing => ({
  waters: !!device && isWatering(device),
  isOn: !!device && isInstantOn(device),
});
