import { bareId } from '../../src/protocol/ids.ts';
import type { DeviceStatus, GatewayRecord } from '../../src/protocol/records.ts';
import type { DeviceAt } from '../find.ts';
import { idle } from '../records.ts';
import { push } from '../server/phones.ts';
import { notify } from './logbook.ts';

export type GatewayAt = Omit<DeviceAt, 'device'>;

/** What watering devices, data boxes and extenders have in common: a gateway is in contact with them, or not. */
export interface ContactRecord {
  macaddr: string;
  name: string;
  tType?: number;
  status: DeviceStatus;
  signal?: number;
}

const RESTART_TAKES = 10_000;

/** A gateway comes online or goes offline. */
export function setGatewayOnline(at: GatewayAt, online: boolean): void {
  const { owner, gateway } = at;
  gateway.status = online ? 'Connected' : 'Not connected';
  if (!online) for (const device of gateway.pendravel ?? []) Object.assign(device, idle);
  const { macaddr: gMacaddr, status, pendravel = [], gVer, IP, gAcE, adm, admPw } = gateway;
  push(owner, 'updateNexoraStatus', { gMacaddr, status, pendravel, gVer, IP, gAcE, adm, admPw });
  // Phones show the extenders as lost until each one reports again.
  const inReach = (gateway.ext ?? []).filter(({ status }) => online && status === 'Connected');
  for (const extender of inReach) setDeviceOnline(at, extender, true);
  notify(
    at,
    '4',
    online ? 'Gateway online' : 'Gateway offline',
    `${gateway.name} is ${online ? 'online' : 'offline'}.`,
  );
}

/** Many settings restart the gateway: it goes offline after `inMs`, and then comes back. */
export function restartGateway(at: GatewayAt, inMs = 5_000): void {
  const { clock } = at.world;
  clock.after(inMs, () => setGatewayOnline(at, false));
  clock.after(inMs + RESTART_TAKES, () => setGatewayOnline(at, true));
}

/** The gateway loses or regains contact with a device, all outlets together. */
export function setDeviceOnline(at: GatewayAt, device: ContactRecord, online: boolean): void {
  const { owner, gateway } = at;
  const id = bareId(device.macaddr);
  for (const record of recordsOf(gateway, id)) {
    record.status = online ? 'Connected' : 'Not connected';
    if (!online && 'onDuration' in record) Object.assign(record, idle);
  }
  const message = { gId: gateway.macaddr, tId: id, t: device.tType ?? 0 };
  if (online) return push(owner, 'signalRSSI', { ...message, signal: device.signal ?? 0 });
  push(owner, 'pendravelOffline', message);
  notify(at, '5', 'Device offline', `${device.name} is offline.`);
}

/** All records at a gateway whose ID begins with `id`. */
export const recordsOf = ({ pendravel = [], dWexlet = [], ext = [] }: GatewayRecord, id: string): ContactRecord[] =>
  [...pendravel, ...dWexlet, ...ext].filter(({ macaddr }) => macaddr.startsWith(id));
