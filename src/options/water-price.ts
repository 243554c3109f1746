import { abilities } from '@/app/garden/capabilities';
import { readNumber } from '@/app/input/ask-for-number';
import { askForText } from '@/app/input/ask-for-text';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusedResult } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** The quantity that a price is for while volumes count in gallons. A change shows as soon as it is sent. */
export function priceUnit({ _id, cu }: GatewayRecord): 'G' | 'F' {
  const asked = awaitedPayloads('editCu').find(({ gId }) => gId === _id);
  return (asked?.cu ?? cu) === 'G' ? 'G' : 'F';
}

/** A gateway without a price counts with 1. */
export const priceText = ({ wf }: GatewayRecord): string =>
  wf && !abilities.priceWithTwoDecimals ? String(wf) : Number(wf || 1).toFixed(2);

/** Asks for the price of the water at a gateway. */
export async function editWaterPrice(gateway: GatewayRecord): Promise<void> {
  const { _id, macaddr } = gateway;
  const text = priceText(gateway);
  const typed = await askForText({
    title: Lan.ewup,
    label: Lan.wuc,
    text,
    number: {},
    maxlength: 8,
    check: (entry) => (entry.trim() ? (priceIn(entry) > 0 ? undefined : Lan.invalidInput) : Lan.wpne),
  });
  if (typed === undefined || refused(phoneOffline)) return;
  const price = priceIn(typed);
  if (price === Number(text) || refused(ownerNotFollowed)) return;
  sendSocketCmd('editWf', { gId: _id, wf: price, ...userFields() }, { about: macaddr });
}

/** Reads a price. A unit may follow the number. */
const priceIn = (text: string): number =>
  Number(readNumber(text.replace(/\D+$/, '')).toFixed(abilities.priceWithTwoDecimals ? 2 : 4));

export function changePriceUnit(gateway: GatewayRecord, cu: 'G' | 'F'): void {
  if (refused(phoneOffline) || priceUnit(gateway) === cu || refused(ownerNotFollowed)) return;
  sendSocketCmd('editCu', { gId: gateway._id, cu, ...userFields() }, { about: gateway.macaddr });
}

export function onEditWfRes(reply: ServerEvents['editWf-res'], sent?: Sent<'editWf'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusedResult(reply);
  change(gatewayOf(reply.gMacaddr), { wf: Number(reply.wf) });
}

export function onEditCuRes(reply: ServerEvents['editCu-res'], sent?: Sent<'editCu'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusedResult(reply);
  change(gatewayOf(reply.gMacaddr), { cu: reply.cu });
}
