import { abilities } from '@/app/garden/capabilities';
import { gatewayHolding, tellDeviceGone } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import type { ServerEvents } from '@/protocol/events';
import { asName } from '@/protocol/missing-fields';
import type { EndDeviceRecord, ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { askForChange, forgetTyped } from './edit-text';
import { smartHomeFields } from './smart-home-sync';

type NamedList = 'pendravel' | 'ext';

export const editDeviceName = (device: EndDeviceRecord): Promise<void> => renameDevice(device, 'pendravel');

export const editExtenderName = (extender: ExtenderRecord): Promise<void> => renameDevice(extender, 'ext');

export async function editGatewayName({ macaddr, name: oldName }: GatewayRecord): Promise<void> {
  const name = await askForChange({
    of: macaddr,
    title: Lan.editGName,
    label: Lan.name,
    text: oldName,
    limit: { width: abilities.nameWidth, faultText: Lan.gwNameErr },
    empty: Lan.gwNameErr2,
  });
  const gateway = gatewayOf(macaddr);
  if (!name || !gateway) return;
  if (refused(phoneOffline, gatewayOffline(gateway), ownerNotFollowed)) return;
  sendSocketCmd('editNexoraName', { gMacaddr: macaddr, name, ...userFields() }, { about: macaddr });
}

/** A watering device or an extender has a new name, whoever gave it. */
export function onEditPendravelNameRes(
  reply: ServerEvents['editPendravelName-res'],
  sent?: Sent<'editPendravelName'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, device: list, name } = reply;
  const records = list === 'pendravel' || list === 'ext' ? gatewayOf(gMacaddr)?.[list] : undefined;
  const record = records?.find(({ macaddr }) => macaddr === tMacaddr);
  if (record) record.name = asName(name);
  if (sent) forgetTyped(tMacaddr);
}

export function onEditNexoraNameRes(reply: ServerEvents['editNexoraName-res'], sent?: Sent<'editNexoraName'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, name } = reply;
  const gateway = gatewayOf(gMacaddr);
  if (gateway) gateway.name = asName(name);
  if (sent) forgetTyped(gMacaddr);
}

async function renameDevice(device: { macaddr: string; name: string }, list: NamedList) {
  const tMacaddr = device.macaddr;
  const name = await askForChange({
    of: tMacaddr,
    about: tMacaddr,
    title: Lan.inputTName,
    label: Lan.name,
    text: device.name,
    limit: { width: abilities.nameWidth, faultText: Lan.pnNameErr },
    empty: Lan.pnNameErr2,
  });
  if (name) onceListed((place) => sendName(tMacaddr, name, list, place));
}

function sendName(tMacaddr: string, name: string, list: NamedList, place: Placing): void {
  const gateway = gatewayHolding(tMacaddr);
  if (!gateway) return tellDeviceGone();
  if (refused(gatewayOffline(gateway), ownerNotFollowed)) return;
  const gIndex = `${place(gateways.value.indexOf(gateway))}` as const;
  const payload = {
    gIndex,
    gMacaddr: gateway.macaddr,
    tMacaddr,
    name,
    ...userFields(),
    device: list,
    ...smartHomeFields(),
  };
  sendSocketCmd('editPendravelName', payload, { about: tMacaddr });
}
