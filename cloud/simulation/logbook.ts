import type { NotificationRecord } from '../../src/protocol/history.ts';
import type { GatewayRecord } from '../../src/protocol/records.ts';
import type { DeviceAt } from '../find.ts';
import type { Owner, World } from '../world.ts';
import { partsOf } from './gateway-time.ts';

/** Writes a watering that has just ended into the history; `volume` in mL. */
export function logWatering({ world, gateway, device }: DeviceAt, seconds: number, volume: number): void {
  const now = world.clock.now();
  const { Y, X, Z, H, M } = partsOf(gateway, now);
  const duration = { D: Math.floor(seconds / 60), S: seconds % 60 };
  const vol = device.fms === 'on' ? { vol: volume } : {};
  world.history.push({
    mac: device.macaddr,
    Y: Y * 10_000 + X * 100 + Z,
    H,
    M,
    ss: new Date(now).getUTCSeconds(),
    ...duration,
    ...vol,
  });
}

/** Keeps a notification, as the user reads it in the app. */
export function notify(
  { world, owner, gateway }: { world: World; owner: Owner; gateway: GatewayRecord },
  type: NotificationRecord['type'],
  head: string,
  cont: string,
): void {
  const earlier = world.notifications.get(owner._id) ?? [];
  world.notifications.set(owner._id, [{ type, ...partsOf(gateway, world.clock.now()), head, cont }, ...earlier]);
}
