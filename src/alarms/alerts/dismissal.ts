import { abilities, hasAdvancedFlow } from '@/app/garden/capabilities';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { ask, errorPopUp } from '@/app/screen/pop-ups';
import { isAlarm } from '@/protocol/alarm-fields';
import type { ServerEvents } from '@/protocol/events';
import { isSameDevice } from '@/protocol/ids';
import type { EndDeviceRecord, RaisedAlarm } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** Takes an alarm away on every phone, once the user says that the fault was mended. */
export async function dismissAlarm({ macaddr }: EndDeviceRecord, alarm: RaisedAlarm): Promise<void> {
  if (!(await ask(Lan.dismissAt, Lan.dismissCo, Lan.okText, Lan.cancel))) return;
  const at = findDevice(macaddr);
  if (at) sendDismissal(at, alarm);
}

function sendDismissal({ gateway, device }: DeviceAt, alarm: RaisedAlarm): void {
  const offline = gatewayOfflineOrUnsynced(gateway, Lan.gtol, Lan.note);
  if (refused(phoneOffline, offline, ownerNotFollowed)) return;
  const { macaddr: tId, tType = 0 } = device;
  const { _id, macaddr: gId } = gateway;
  const adv = hasAdvancedFlow(gateway, device);
  const options = { about: tId, periods: 7 };
  if (!adv && (alarm === 'pbFlag' || alarm === 'pcFlag')) {
    sendSocketCmd('dischargePipeCheckAlarm', { gMacaddr: gId, tMacaddr: tId, alarm, ...userFields(), tType }, options);
    return;
  }
  const wait = adv ? { waiting: Lan.setupFs2 } : { periods: abilities.dismissalPeriods };
  sendSocketCmd('dischargeAlarm', { _id, gId, tId, alarm, ...userFields(), tType, adv }, { ...options, ...wait });
}

export function onDischargeAlarmRes(reply: ServerEvents['dischargeAlarm-res'], sent?: Sent<'dischargeAlarm'>): void {
  const { gId, tId, alarm } = reply;
  if (reply.result === 'Succeed') lower(gId, tId, alarm);
  else if (sent) errorPopUp(Lan.errorTitle, reply.info || Lan.ofailtry);
}

export function onDischargePipeCheckAlarmRes(
  reply: ServerEvents['dischargePipeCheckAlarm-res'],
  sent?: Sent<'dischargePipeCheckAlarm'>,
): void {
  const { gMacaddr, tMacaddr, alarm } = reply;
  if (reply.result === 'Succeed') lower(gMacaddr, tMacaddr, alarm);
  else if (sent) tellRefusal(reply);
}

/** Takes an alarm out of the records. A fall concerns all outlets of a device, any other fault only one. */
function lower(gatewayId: string, id: string, alarm: RaisedAlarm): void {
  if (!isAlarm(alarm)) return;
  for (const device of gatewayOf(gatewayId)?.pendravel ?? []) {
    if (alarm === 'fallFlag' ? isSameDevice(device, id) : device.macaddr === id) device[alarm] = false;
  }
}
