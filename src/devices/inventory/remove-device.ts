import { wholeId } from '@/app/garden/device-id';
import { gatewayHolding, outletsOf } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { errorPopUp, joinText, okPopUp } from '@/app/screen/pop-ups';
import { kindOf } from '@/devices/list/device-choice';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { textNaming } from '@/devices/list/orders-to-many';
import { storePositions } from '@/devices/list/shown-gateway';
import type { ServerEvents } from '@/protocol/events';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { confirmRemoval, hintToKeepPlans } from './confirm-removal';
import { listPlaceOf, takeDevice } from './device-records';
import { questionsOfDuty, reasonsToStay } from './leaving-gateway';
import { smartHomeFields } from './smart-home-sync';

/** Takes a device, with all its outlets, off its gateway and out of the account, once the user has agreed. */
export async function removeDevice(gateway: GatewayRecord, device: EndDeviceRecord | ExtenderRecord): Promise<void> {
  if (refused(phoneOffline, ...reasonsToStay(gateway, device))) return;
  const consequences = consequencesOf(gateway, device);
  const warnings = consequences.flatMap((name) => ['<p><b>', { name }, '</b></p>']);
  const advice = [
    ...(gateways.value.length > 1 ? [] : [Lan.removePn1]),
    // An extender has no plans.
    ...(kindOf(device) === 'ext' ? [] : [hintToKeepPlans()]),
    `<b>${Lan.removePn3}</b>`,
    Lan.removePn2,
  ];
  const text = joinText(...warnings, ...advice.map((line) => `<p>${line}</p>`));
  if (await confirmRemoval(device.name, wholeId(device), text))
    onceListed((place) => sendRemoval(device, consequences, place));
}

/** What the user may not expect: all outlets go together, and zone valves lose their master valve. */
function consequencesOf(gateway: GatewayRecord, { macaddr }: { macaddr: string }): string[] {
  const outlets = outletsOf(gateway, macaddr);
  const losses = outlets.length > 1 ? [textNaming(outlets, words.removesWithPlans)] : [];
  return [...losses, ...questionsOfDuty(gateway, { macaddr }, { removes: true })];
}

function sendRemoval(device: EndDeviceRecord | ExtenderRecord, agreedTo: string[], place: Placing): void {
  const { macaddr, tType = 0 } = device;
  const position = listPlaceOf(macaddr, place);
  const gateway = gatewayHolding(macaddr);
  if (!position || !gateway) return void errorPopUp(Lan.note, words.deviceGone);
  if (refused(...reasonsToStay(gateway, device), ownerNotFollowed)) return;
  // Another phone has made the device a master valve meanwhile, for instance.
  if (consequencesOf(gateway, device).join() !== agreedTo.join()) return void removeDevice(gateway, device);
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

function tellWhyNotRemoved(reply: ServerEvents['removePendravel-res']): void {
  if (reply.result === 'gNotMatch') errorPopUp(Lan.errorTitle, Lan.add_pn_err_1 + reply.result);
  else tellRefusal(reply);
}
