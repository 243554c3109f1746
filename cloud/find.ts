import { bareId } from '../src/protocol/ids.ts';
import type { EndDeviceRecord, GatewayRecord } from '../src/protocol/records.ts';
import { gatewaysSeenBy, mayAct } from './accounts.ts';
import { Refusal } from './answers/answer.ts';
import type { Caller } from './server/phones.ts';
import type { Owner, World } from './world.ts';

/** A device with all that it belongs to. */
export interface DeviceAt {
  world: World;
  owner: Owner;
  gateway: GatewayRecord;
  device: EndDeviceRecord;
}

/** The names under which commands tell a gateway, by `_id` or by `macaddr`, and a device. */
interface Address {
  gMacaddr?: string;
  gId?: string;
  _id?: string;
  tMacaddr?: string;
  tId?: string;
}

/** The gateway that a command names; refuses when the sender may not control it. */
export function findGateway(who: Caller, payload: Address): GatewayRecord {
  const gateway = gatewayIn(payload, who);
  if (!gateway || !mayAct(who.user, who.owner)) throw new Refusal('gNotMatch');
  return gateway;
}

/** The end device that a command names; 16 digits without outlet find the first one. */
export function findDevice(who: Caller, payload: Address): DeviceAt {
  const gateway = findGateway(who, payload);
  const device = deviceIn(payload, gateway);
  if (!device) throw new Refusal('tNotMatch');
  return { world: who.world, owner: who.owner, gateway, device };
}

/** The end device that a command names by its place. */
export function deviceAt({ pendravel = [] }: GatewayRecord, place: number): EndDeviceRecord {
  const device = pendravel[place];
  if (!device) throw new Refusal('tNotMatch');
  return device;
}

/** Refuses what a gateway has to do itself while it is offline. */
export function needOnline(gateway: GatewayRecord): void {
  if (gateway.status === 'Not connected') throw new Refusal('gOffline');
}

/** Whether the device can reach the cloud. One that was removed can't. */
export const isConnected = ({ gateway, device }: Pick<DeviceAt, 'gateway' | 'device'>): boolean =>
  gateway.status !== 'Not connected' && device.status === 'Connected' && !!gateway.pendravel?.includes(device);

/** All outlets of a device. */
export const outletsOf = (gateway: GatewayRecord, id: string): EndDeviceRecord[] =>
  (gateway.pendravel ?? []).filter(({ macaddr }) => macaddr.startsWith(bareId(id)));

function gatewayIn({ gMacaddr, gId, _id }: Address, { user, owner }: Caller): GatewayRecord | undefined {
  const id = gMacaddr ?? gId ?? _id;
  return gatewaysSeenBy(user, owner).find((gateway) => gateway.macaddr === id || gateway._id === id);
}

function deviceIn({ tMacaddr, tId }: Address, gateway: GatewayRecord): EndDeviceRecord | undefined {
  const id = tMacaddr ?? tId;
  return id ? gateway.pendravel?.find(({ macaddr }) => macaddr.startsWith(id)) : undefined;
}
