import { gatewayHolding } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { unsupportedBy } from '@/devices/details/firmware-check';
import { takesFirmware } from '@/devices/gateway/firmware-update';
import { kindOf } from '@/devices/list/device-choice';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { storePositions } from '@/devices/list/shown-gateway';
import { fillIn } from '@/i18n/fill-in';
import type { ServerEvents } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import type { AnyDevice, EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways, systemParameters } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { deviceCount, listPlaceOf, putDevice, takeDevice } from './device-records';
import { outletsWater, reasonsToStay } from './leaving-gateway';

export interface MoveDeviceProps {
  gMacaddr: string;
  macaddr: string;
  close: (target?: string) => void;
}

/** Hands a device, with its settings and plans, to another gateway of the account that the user picks. */
export async function moveDevice(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): Promise<void> {
  if (refused(phoneOffline, outletsWater(gateway, device))) return;
  const { macaddr: gMacaddr } = gateway;
  const { macaddr } = device;
  const targetId = await openPopUp('move-device', { gMacaddr, macaddr }, macaddr).closed;
  if (targetId) onceListed((place) => sendMove(device, targetId, place));
}

function sendMove(device: EndDeviceRecord | ExtenderRecord, targetId: string, place: Placing): void {
  const { macaddr } = device;
  const target = gatewayOf(targetId);
  const position = listPlaceOf(macaddr, place);
  const source = gatewayHolding(macaddr);
  if (!target || !source || !position) return void errorPopUp(Lan.note, target ? words.deviceGone : words.gatewayGone);
  // Another phone has already moved the device there.
  if (source === target) return;
  const isFull = deviceCount(target) >= systemParameters.value.pendravelCnt;
  const isTooOld = unsupportedBy(target, device).length > 0;
  const obstacles = [
    ...reasonsToStay(source, device),
    takesFirmware(target),
    refuseIf(isFull, Lan.errorTitle, Lan.maxPN),
    refuseIf(isTooOld, Lan.errorTitle, Lan.movepn10),
  ];
  if (refused(...obstacles, ownerNotFollowed)) return;
  const command = {
    ...position,
    targetGindex: place(gateways.value.indexOf(target)),
    targetGmacaddr: target.macaddr,
    username: session.get('userName'),
    t: device.tType ?? 0,
    ...userFields(),
    rm: false as const,
  };
  sendSocketCmd('movePendravel', command, { about: bareId(macaddr), periods: 2 });
}

/** A device was moved by any phone, or the move was refused. Only the user who asked is told the result. */
export function onMovePendravelRes(reply: ServerEvents['movePendravel-res'], sent?: Sent<'movePendravel'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, targetGmacaddr } = reply;
  const [source, target] = [gatewayOf(gMacaddr), gatewayOf(targetGmacaddr)];
  // The answer to another phone may have no IDs, only positions in that phone's lists, and an invitee may see only one
  // of the gateways: the server's list decides.
  if (!source || !target) return fetchTree();
  const records = takeDevice(source, tMacaddr);
  const wasConnected = records.some(({ status }) => status === 'Connected');
  records.forEach(startAnew);
  putDevice(target, records);
  storePositions();
  followOrCloseOpenPages();
  if (!sent) return;
  const restart = target.status === 'Connected' && (wasConnected ? Lan.movepn8 : Lan.movepn9);
  const text = [restart, contactsLost(source, target)].filter(Boolean).join('\n\n');
  if (text) okPopUp(Lan.successTile, text);
}

/** Names the further addresses that were told of faults by the old gateway, and aren't by the new one. */
function contactsLost(source: GatewayRecord, target: GatewayRecord): string {
  const names = [source.email2, source.email3].filter((one) => one && ![target.email2, target.email3].includes(one));
  const values = { gateway: target.name, names: names.join(', '), page: Lan.faea };
  return names.length ? fillIn(words.contactsStay, values) : '';
}

/** A moved device isn't connected until it finds its new gateway. Its master or zone valves stay at the old one. */
function startAnew(record: AnyDevice): void {
  record.status = 'Not connected';
  if (kindOf(record) !== 'pn') return;
  const device = record as EndDeviceRecord;
  device.slaveV = [];
  if (device.currentMode === 'Z') device.currentMode = 'N';
}
