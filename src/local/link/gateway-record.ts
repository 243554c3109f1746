import { keepToldPlan } from '@/local/plans/direct-plans';
import { decodePlan } from '@/local/plans/plan-decoding';
import { noPlans } from '@/local/plans/plan-records';
import { change } from '@/protocol/change';
import type { HomeDeviceInfo, HomeGatewayInfo } from '@/protocol/local';
import type { AccountRecord, DeviceStatus, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { account, gatewayOf, reachedGateway } from '@/services/account';
import { plus, wallTime } from '@/services/wall-time';

/** Keeps what a gateway has told, and makes it the reached one. What the server doesn't list is added. */
export function keepGateway(info: HomeGatewayInfo, devices: HomeDeviceInfo[]): void {
  account.value ??= { nexora: [] } as unknown as AccountRecord;
  if (!gatewayOf(info.gId)) account.value.nexora.push(unknownGateway(info.gId));
  const gateway = gatewayOf(info.gId)!;
  change(gateway, ofType('string', { name: info.name, gVer: info.ver }));
  reachedGateway.value = { macaddr: info.gId, server_linked: !!info.server_linked, clock: clockOf(info.localtime) };
  for (const device of devices) keepDevice(gateway, device);
}

/** Sets the clock by the reached gateway's own one, which jumps when summer time begins or ends. */
export function keepClock({ gId, localtime }: HomeGatewayInfo): void {
  const reached = reachedGateway.value;
  if (reached?.macaddr === gId) reached.clock = clockOf(localtime);
}

/** Whether the gateway reaches a device, in the words of the server. */
export const statusOf = ({ link }: HomeDeviceInfo): DeviceStatus => (link ? 'Connected' : 'Not connected');

function keepDevice(gateway: GatewayRecord, info: HomeDeviceInfo): void {
  gateway.pendravel ??= [];
  const find = () => gateway.pendravel!.find(({ macaddr }) => macaddr === info.id);
  if (!find()) gateway.pendravel.push(unknownDevice(info.id));
  const device = find()!;
  const { wc, rainF, rainP, fallAF, valveBrokenAF, noWaterAF } = info.sch ?? {};
  change(device, {
    status: statusOf(info),
    ...ofType('string', { name: info.name, tVer: info.ver }),
    ...ofType('number', { tType: info.t, battery: info.batlvl, signal: info.siglvl, rainF, rainP }),
    ...ofType('boolean', { wc, fallAF, valveBrokenAF, noWaterAF }),
  });
  keepToldPlan(gateway, device, decodePlan(info.sch));
}

/** Drops fields that are empty, missing or of another type: the record keeps its own values for them. */
const ofType = <T extends object>(type: 'string' | 'number' | 'boolean', fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => typeof value === type && value !== '')) as Partial<T>;

/** From "YYYYMMDD:HHMMSS". A clock that was never set still shows the first day of 2020. */
function clockOf(localtime: string) {
  const [date = 0, H, M, S] = /^(\d{8}):(\d\d)(\d\d)(\d\d)$/.exec(localtime)?.slice(1).map(Number) ?? [];
  const day = { Y: Math.floor(date / 10_000), X: Math.floor(date / 100) % 100, Z: date % 100 };
  return date > 20200101 ? { time: plus(wallTime({ ...day, H, M }), S * 1000), at: Date.now() } : undefined;
}

/** A gateway that the server doesn't list. Without a key and a connection, no command about it goes to the server. */
const unknownGateway = (macaddr: string): GatewayRecord => ({
  _id: '',
  macaddr,
  name: 'Gateway',
  status: 'Not connected',
  gVer: '',
  gAcE: false,
  pendravel: [],
});

/**
 * A device that the server doesn't list. Missing switches and alarms count as off; a flow meter only the server knows.
 */
const unknownDevice = (macaddr: string) =>
  ({
    macaddr,
    name: 'Pendravel',
    battery: NaN,
    onDuration: 0,
    onDurSec: 0,
    total: 0,
    totalSec: 0,
    vel: 0,
    onStamp: 0,
    ...noPlans(),
  }) as EndDeviceRecord;
