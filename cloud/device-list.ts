import type { DeviceListResponse } from '../src/protocol/http.ts';
import { gatewaysSeenBy } from './accounts.ts';
import type { Phone } from './server/phones.ts';
import { gatewayStamp } from './simulation/gateway-time.ts';
import { topologyOf } from './simulation/topology.ts';

/** The account's tree as it stands, with the gateways that the user may see. */
export function deviceList({ user, owner, world }: Pick<Phone, 'user' | 'owner' | 'world'>): DeviceListResponse {
  const nexora = gatewaysSeenBy(user, owner).map((gateway) => ({
    ...gateway,
    topo: JSON.stringify(topologyOf(gateway)),
  }));
  const dT = world.clock.now();
  return {
    // An invitee has a setting of its own for the 12-hour clock.
    device: { ...owner, nexora, tfm: !!user.tfm },
    GTimeStamps: nexora.map((gateway) => gatewayStamp(world, gateway, dT)),
    dT,
  };
}
