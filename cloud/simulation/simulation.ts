import type { DeviceAt } from '../find.ts';
import { onGateway } from '../home-network/unshared-plans.ts';
import type { World } from '../world.ts';
import { dueSlots } from './due-slots.ts';
import { keepSummerTime, wallTime } from './gateway-time.ts';
import { piecesOf } from './pieces.ts';
import { leavesOut, renewScaling, scaled } from './skips.ts';
import { startWatering } from './watering.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** From now on the devices of a world keep their plans. */
export function keepPlans(world: World): void {
  const nextMinute = (Math.floor(world.clock.now() / MINUTE) + 1) * MINUTE;
  world.clock.at(nextMinute, () => {
    if (nextMinute % HOUR === 0) keepSummerTime(world);
    devicesOf(world).forEach(startDueSlots);
    keepPlans(world);
  });
}

function startDueSlots(at: DeviceAt): void {
  const { world, owner, gateway, device } = at;
  for (const due of dueSlots(onGateway(device), wallTime(gateway, world.clock.now()))) {
    renewScaling(at);
    if (leavesOut(at, due)) continue;
    const { slot, eco } = scaled(device, due);
    startWatering(at, piecesOf(slot, eco, owner.volU), 'plan');
  }
}

const devicesOf = (world: World): DeviceAt[] =>
  world.owners.flatMap((owner) =>
    owner.nexora.flatMap((gateway) => (gateway.pendravel ?? []).map((device) => ({ world, owner, gateway, device }))),
  );
