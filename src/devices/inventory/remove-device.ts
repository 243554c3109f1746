import { wholeId } from '@/app/garden/device-id';
import { gatewayHolding, outletsOf } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf, type Guard } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { errorPopUp, joinText, okPopUp } from '@/app/screen/pop-ups';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { storePositions } from '@/devices/list/shown-gateway';
import { fillIn } from '@/i18n/fill-in';
import type { ServerEvents } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { confirmRemoval, transferHint } from './confirm-removal';
import { listPlaceOf, masterOf, someOutletWaters, takeDevice, zoneValvesLeft } from './device-records';
import { smartHomeFields } from './smart-home-sync';

/** Takes a device, with all its outlets, off its gateway and out of the account, once the user has agreed. */
export async function removeDevice(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): Promise<void> {
  if (refused(phoneOffline, waters(gateway, device), () => refusesRemoval(gateway, device))) return;
  const others = outletsOf(gateway, device.macaddr).filter((one) => one !== device);
  const names = others.map(({ name }) => name).join(', ');
  const notes = [names && fillIn(words.goToo, { names }), zoneValvesLeft(gateway, device)].filter(Boolean);
  const warnings = notes.flatMap((name) => ['<p><b>', { name }, '</b></p>']);
  const hint = gateways.value.length > 1 ? transferHint(device.name) : Lan.removePn1;
  const hints = `</p><p><b>${Lan.removePn3}</b></p><p>${Lan.removePn2}</p>`;
  const text = joinText(...warnings, '<p>', { name: hint }, hints);
  if (!(await confirmRemoval(device.name, wholeId(device), text))) return;
  onceListed((place) => sendRemoval(device, place));
}

function sendRemoval({ macaddr, tType = 0 }: EndDeviceRecord | ExtenderRecord, place: Placing): void {
  const position = listPlaceOf(macaddr, place);
  const gateway = gatewayHolding(macaddr);
  if (!position || !gateway) return void errorPopUp(Lan.note, words.deviceGone);
  // It may have begun while the question stood open.
  if (refused(waters(gateway, { macaddr }), ownerNotFollowed)) return;
  const command = {
    ...position,
    username: session.get('userName'),
    t: tType,
    userId: session.get('ownerId'),
    rm: true as const,
    ...smartHomeFields(),
  };
  sendSocketCmd('removePendravel', command, { about: bareId(macaddr), periods: 2 });
}

/** A device was removed by any phone, or the removal was refused. Only the user who asked is told the result. */
export function onRemovePendravelRes(reply: ServerEvents['removePendravel-res'], sent?: Sent<'removePendravel'>): void {
  const { result, rm } = reply;
  if (result !== 'Succeed' && result !== 'SucceedOffline') return sent && tellWhyNotRemoved(reply);
  // Without `rm`, another phone has only moved the device to another gateway. `movePendravel-res` tells that.
  if (!sent && !rm) return;
  const { gMacaddr, tMacaddr } = reply;
  if (sent) okPopUp(Lan.successTile, Lan.rmPnOk_1);
  const gateway = gatewayOf(gMacaddr);
  // The answer to another phone may have no IDs, only positions in that phone's lists: the server's list decides.
  if (!gateway || !tMacaddr) return fetchTree();
  takeDevice(gateway, tMacaddr);
  storePositions();
  followOrCloseOpenPages();
}

/** A device that can be reached has to be stopped first. One that is lost may count as watering for good. */
const waters = (gateway: GatewayRecord, device: { macaddr: string }): Guard =>
  refuseIf(
    someOutletWaters(gateway, device) && outletsOf(gateway, device.macaddr)[0].status === 'Connected',
    Lan.note,
    Lan.stopW,
  );

/** A zone valve has to be taken off its master valve first. */
function refusesRemoval(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): boolean {
  const master = masterOf(gateway, device);
  if (master) errorPopUp(Lan.note, joinText(Lan.masterValveErr1, { name: master.name }, Lan.masterValveErr2));
  return !!master;
}

function tellWhyNotRemoved(reply: ServerEvents['removePendravel-res']): void {
  if (reply.result === 'gNotMatch') errorPopUp(Lan.errorTitle, Lan.add_pn_err_1 + reply.result);
  else tellRefusal(reply);
}
