import { addOwner, PASSWORD } from './accounts.ts';
import { device, gateway } from './records.ts';
import { createWorld } from './world.ts';

/** Fills the first world; the result tells how to sign in. */
export function openDemo(): string {
  const world = createWorld();
  addOwner(world, {
    username: 'willow',
    nexora: [gateway({ name: 'Willow Cottage', pendravel: [device({ name: 'Front lawn' })] })],
  });
  return `Sign in as "willow" with password "${PASSWORD}".`;
}
