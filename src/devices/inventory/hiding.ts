import { findOrTellGone, type DeviceAt } from '@/app/garden/find-device';
import { addressOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused, refuseIf } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { ask } from '@/app/screen/pop-ups';
import { hasOpenAlarm, takeOutOfView } from '@/devices/list/hidden-devices';
import { isMasterValve } from '@/devices/list/master-valves';
import { storePositions } from '@/devices/list/shown-gateway';
import { isWatering } from '@/devices/live/live-run';
import { isStoppable } from '@/devices/live/stop-first';
import { planModesAhead } from '@/devices/live/work-ahead';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf, gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** Takes a device off the main page, or shows it there again; it goes on working. */
export async function hideDevice({ macaddr: tMacaddr }: EndDeviceRecord, hide: boolean): Promise<void> {
  if (hide && !(await ask(Lan.hidepn, Lan.hidepn2, Lan.submit, Lan.cancel))) return;
  onceListed((place) => sendHiding(tMacaddr, hide, place));
}

function sendHiding(tMacaddr: string, hide: boolean, place: Placing): void {
  const at = findOrTellGone(tMacaddr);
  if (!at || refused(...obstacles(at, hide), ownerNotFollowed)) return;
  const gIndex = place(gateways.value.indexOf(at.gateway));
  const tIndex = place(at.gateway.pendravel!.indexOf(at.device));
  const payload = { ...addressOf(at), value: hide, field: 'hide' as const, gIndex, tIndex, ...userFields() };
  sendSocketCmd('hideDevice', payload, { about: tMacaddr });
}

export function onHideDeviceRes(reply: ServerEvents['hideDevice-res'], sent?: Sent<'hideDevice'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, value } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  // The answer to another phone may have no IDs, only positions in that phone's lists: the server's list decides.
  if (!device) return fetchTree();
  device.hide = value;
  if (value) takeOutOfView(device.macaddr);
  storePositions();
}

/**
 * While a device waters, it can be neither hidden nor shown again. It can't be hidden either while it waits for a
 * watering, is a master valve, or has a plan in force, paused, or interrupted by an instant watering, nor with an open
 * alarm: it would come back into view at once. Out of reach it doesn't count as watering, as nobody could stop it first.
 */
function obstacles({ gateway, device }: DeviceAt, hide: boolean) {
  return [
    refuseIf(isStoppable(device, gateway) && (hide || isWatering(device)), Lan.note, Lan.stopW),
    refuseIf(hide && isMasterValve(device), Lan.errorTitle, `${device.name}: ${Lan.testErr9}`),
    refuseIf(hide && planModesAhead(device).length > 0, Lan.errorTitle, Lan.hidepn3),
    refuseIf(hide && hasOpenAlarm(device, gateway), Lan.errorTitle, words.dismissFirst),
  ];
}
