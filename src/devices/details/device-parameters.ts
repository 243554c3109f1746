import { findOrTellGone } from '@/app/garden/find-device';
import { askForNumber } from '@/app/input/ask-for-number';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { deviceOffline, gatewayOffline, ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { isWatering } from '@/devices/live/live-run';
import { change } from '@/protocol/change';
import { deviceParameters, type DeviceParameter } from '@/protocol/device-messages';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

type Field = DeviceParameter['field'];
type Value<Name extends Field> = Extract<DeviceParameter, { field: Name }>['value'];

/** The value of a device's parameter; a change under way shows already. */
export function parameter<Name extends Field>(device: EndDeviceRecord, name: Name): Value<Name> | undefined {
  const asked = awaitedPayloads('editPnp').find(({ tMacaddr, field }) => tMacaddr === device.macaddr && field === name);
  return (asked?.value ?? device[name]) as Value<Name> | undefined;
}

/** Sets one parameter of a device, unless it waters: a running watering keeps its old parameters. */
export function changeParameter(gateway: GatewayRecord, device: EndDeviceRecord, setting: DeviceParameter): void {
  const { macaddr: tMacaddr } = device;
  const waters = refuseIf(isWatering(device), Lan.note, Lan.stopW);
  if (refused(phoneOffline, gatewayOffline(gateway), deviceOffline(device), waters, ownerNotFollowed)) return;
  const payload = { gMacaddr: gateway.macaddr, tMacaddr, ...setting, ...userFields() };
  sendSocketCmd('editPnp', payload, { about: tMacaddr, periods: 2 });
}

/** Sets how many ports of a distributor are skipped together at a low temperature. */
export const changeSkippedPorts = (gateway: GatewayRecord, device: EndDeviceRecord, value: number): void =>
  changeParameter(gateway, device, { field: 'ltsp', value });

/** Sets whether a device stops following its plans while its gateway is out of reach. */
export const changeOfflineStop = (gateway: GatewayRecord, device: EndDeviceRecord, value: boolean): void =>
  changeParameter(gateway, device, { field: 'disOw', value });

export const explainOfflineStop = (): PopUp => okPopUp(Lan.infoTitle, Lan.tInfo8);

/** Asks for the low-temperature threshold, or for the minutes between two measurements. No screen calls it. */
export async function editParameter(device: EndDeviceRecord, field: 'tt' | 'tf'): Promise<void> {
  const isTime = field === 'tf';
  const stored = device[field];
  const value = isTime && stored !== undefined ? Math.round(stored / 60) : stored;
  const limits = isTime ? { min: 10, max: 1000 } : { min: -20, max: 80 };
  const typed = await askForNumber({ title: Lan.ep, label: Lan.ep, unit: isTime ? Lan.min : '°C', value, ...limits });
  if (typed === undefined || typed === value) return;
  const at = findOrTellGone(device.macaddr);
  if (at) changeParameter(at.gateway, at.device, { field, value: isTime ? typed * 60 : typed });
}

/** The fields that an answer may change. `child` is only received, never sent. */
const fields: ReadonlySet<string> = new Set([...Object.keys(deviceParameters), 'child']);

export function onEditPnpRes(reply: ServerEvents['editPnp-res'], sent?: Sent<'editPnp'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, field, value } = reply;
  const device = deviceOf(gMacaddr, tMacaddr);
  if (device && fields.has(field)) change(device, { [field]: value });
}
