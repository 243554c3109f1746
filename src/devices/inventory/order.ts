import { computed } from 'vue';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused } from '@/app/link/guards';
import { changeByPosition, fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel } from '@/app/screen/panels';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { sentence } from '@/app/values/sentence';
import { storePositions } from '@/devices/list/shown-gateway';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';

/** The order that the user is making, by ID: of the devices of `gateway`, or of the gateways if that is empty. */
const draft = mainState(() => ({ gateway: '', order: [] as string[] }));

const list = computed<{ macaddr: string; name: string }[]>(() =>
  draft.gateway ? (gatewayOf(draft.gateway)?.pendravel ?? []) : gateways.value,
);

/** The list in the user's order; items that were added meanwhile stand at the end. */
export const orderedItems = computed(() => {
  const place = ({ macaddr }: { macaddr: string }) => draft.order.indexOf(macaddr) + 1 || Infinity;
  return [...list.value].sort((a, b) => (place(a) === place(b) ? 0 : place(a) - place(b)));
});

export const ordersGateways = computed(() => !draft.gateway);

/** Whether another phone has removed the gateway whose devices are put in order. */
export const isOrderLost = computed(() => !!draft.gateway && !gatewayOf(draft.gateway));

export function openGatewayOrder(): void {
  change(draft, { gateway: '', order: [] });
  openPanel('gatewayOrder');
}

/** Each outlet of a device has its own place. */
export function openDeviceOrder({ macaddr }: GatewayRecord): void {
  change(draft, { gateway: macaddr, order: [] });
  openPanel('deviceOrder');
}

export function moveItem(from: number, to: number): void {
  const order = orderedItems.value.map(({ macaddr }) => macaddr);
  if (to < 0 || to >= order.length) return;
  order.splice(to, 0, ...order.splice(from, 1));
  draft.order = order;
}

/** Sends the order, if it is a new one; the panel stays until the server has it. */
export function saveListOrder(): void {
  const isNew = orderedItems.value.some((item, index) => item !== list.value[index]);
  if (isNew) return onceListed(sendOrder);
  okPopUp(Lan.note, Lan.rearrangeMsg1);
  closePanel(draft.gateway ? 'deviceOrder' : 'gatewayOrder');
}

function sendOrder(place: Placing): void {
  if (isOrderLost.value || refused(ownerNotFollowed)) return;
  const newOrder = orderedItems.value.map((item) => place(list.value.indexOf(item)));
  const gMacaddr = draft.gateway;
  if (gMacaddr)
    sendSocketCmd('reOrderPn', { gMacaddr, pnNewOrder: newOrder, ...userFields() }, { about: gMacaddr, periods: 2 });
  else sendSocketCmd('reOrderGw', { gwNewOrder: newOrder, ...userFields() }, { periods: 2 });
}

export function onReOrderGwRes(reply: ServerEvents['reOrderGw-res'], sent?: Sent<'reOrderGw'>): void {
  const { result, errMsg, gwNewOrder } = reply;
  if (result !== 'Succeed') {
    if (sent) errorPopUp(Lan.errorTitle, sentence(Lan.gwreor2, errMsg ? `${errMsg}.` : ''));
    return;
  }
  // Another phone has changed the order. The list here may have it already, so the server's list decides.
  if (!sent) return fetchTree();
  changeByPosition(sent, () => reorder(gateways.value, gwNewOrder));
  closePanel('gatewayOrder');
  okPopUp(Lan.successTile, Lan.gwreor1);
}

export function onReOrderPnRes(reply: ServerEvents['reOrderPn-res'], sent?: Sent<'reOrderPn'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  if (!sent) return fetchTree();
  changeByPosition(sent, () => reorder(gatewayOf(reply.gMacaddr)?.pendravel, reply.pnNewOrder));
  if (draft.gateway === reply.gMacaddr) closePanel('deviceOrder');
  okPopUp(Lan.successTile, Lan.rearrangeMsg2);
}

/** New place i takes what stood at the old place `order[i]`. */
function reorder<Item>(items: Item[] = [], order: number[] = []): void {
  const fits = order.length === items.length && items.every((_, place) => order.includes(place));
  // An item was added or removed since the order was sent, so the server's list decides.
  if (!fits) return fetchTree();
  items.splice(0, items.length, ...order.map((place) => items[place]));
  storePositions();
}
