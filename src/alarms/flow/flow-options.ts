import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { isWatering } from '@/devices/live/live-run';
import { flowOptions } from '@/protocol/alarm-fields';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** What a device watches in the flow, and whether it then shuts the water off. */
export type FlowOption = Commands['updatePipeCheckStatus']['flag'];

/** Whether an option is on; a change under way shows already. */
export function flowOption(device: EndDeviceRecord, option: FlowOption): boolean {
  const asked = awaitedPayloads('updatePipeCheckStatus').find(
    ({ tMacaddr, flag }) => tMacaddr === device.macaddr && flag === option,
  );
  return asked?.action ?? !!device[option];
}

export function changeFlowOption(
  { macaddr: gMacaddr }: GatewayRecord,
  device: EndDeviceRecord,
  flag: FlowOption,
  isOn: boolean,
): void {
  if (refused(refuseIf(isWatering(device), Lan.note, Lan.stopW), phoneOffline, ownerNotFollowed)) return;
  const { macaddr: tMacaddr } = device;
  sendSocketCmd(
    'updatePipeCheckStatus',
    { gMacaddr, tMacaddr, flag, action: isOn, ...userFields() },
    { about: tMacaddr },
  );
}

export function onUpdatePipeCheckStatusRes(
  reply: ServerEvents['updatePipeCheckStatus-res'],
  sent?: Sent<'updatePipeCheckStatus'>,
): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, flag, action } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (device && flowOptions.includes(flag)) device[flag] = action;
}
