import type { GatewayRecord } from '../../src/protocol/records.ts';
import { findDevice, findGateway } from '../find.ts';
import { toAll } from '../server/phones.ts';
import { Refusal, type Answers } from './answer.ts';

/** The order in which gateways and devices are listed, and which devices are hidden. */
export const order = {
  reOrderGw({ gwNewOrder }, who) {
    who.owner.nexora = inOrder<GatewayRecord>(who.owner.nexora, gwNewOrder);
    toAll(who, 'reOrderGw-res', { result: 'Succeed', gwNewOrder });
  },

  reOrderPn({ gMacaddr, pnNewOrder }, who) {
    const gateway = findGateway(who, { gMacaddr });
    gateway.pendravel = inOrder(gateway.pendravel ?? [], pnNewOrder);
    toAll(who, 'reOrderPn-res', { result: 'Succeed', gMacaddr, pnNewOrder });
  },

  hideDevice({ gMacaddr, tMacaddr, field, value, gIndex, tIndex }, who) {
    findDevice(who, { gMacaddr, tMacaddr }).device.hide = value;
    toAll(who, 'hideDevice-res', { result: 'Succeed', field, value, gIndex, tIndex });
  },
} satisfies Answers;

/**
 * New place i takes what stood at the old place `places[i]`. Refuses places of another list: an invitee may see fewer
 * gateways.
 */
function inOrder<Item>(items: Item[], places: number[]): Item[] {
  const ordered = places.map((place) => items[place]);
  const isWhole = ordered.length === items.length && items.every((item) => ordered.includes(item));
  if (!isWhole) throw new Refusal('invalid', 'This is the order of another list.');
  return ordered;
}
