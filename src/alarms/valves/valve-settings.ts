/*
 * Lets the user change a device's pulse, charge, battery kind and valve kind, and takes in the
 * answers to those requests. A request passes the guards first and then leaves through
 * sendSocketCmd; the device's record stays as it is until the answer comes. Meanwhile batteryKind
 * and valveKind look among the awaited payloads, so a new choice shows at once. The answer
 * handlers get sent when the answer belongs to a request of this phone. Without it they open no
 * pop-up, though new settings are still stored.
 */
import { findDevice, outletsOf } from '@/app/garden/find-device';
import { askForNumber } from '@/app/input/ask-for-number';
import { waitOptions } from '@/app/link/addressing';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import {
  deviceOffline,
  gatewayOffline,
  outOfReach,
  ownerNotFollowed,
  phoneOffline,
  refused,
  refuseIf,
} from '@/app/link/guards';
import { onceListed, type Placing } from '@/app/link/once-known';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp, okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { deviceSettings } from '@/devices/details/device-options';
import { firmwareObstacle } from '@/devices/details/firmware-check';
import { isWatering } from '@/devices/live/live-run';
import { change } from '@/protocol/change';
import type { PulseItem } from '@/protocol/device-messages';
import { DeviceType, valveController } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import { bareId, isSameDevice } from '@/protocol/ids';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';

export type BatteryKind = 1 | 2 | 3;

/** A latching valve of another make, a relay, or the maker's valve. */
export type ValveKind = 0 | 1 | 2;

/** Asks for the pulse that opens or closes a valve, or for the charge that it takes, in ms. */
export async function editValvePulse(device: EndDeviceRecord, item: PulseItem): Promise<void> {
  // The items ending in C are a second pulse and a second charge; they share title, label and
  // limits with the first.
  const isPulse = item === 'pulse' || item === 'pulseC';
  const [title, label] = isPulse ? [Lan.spwTitle, Lan.spw] : [Lan.scdTitle, Lan.scd0];
  const limits = { ...limitsOf(device, isPulse), round: Math.round };
  const stored = deviceSettings(device)[item];
  const value = await askForNumber({ title, label, unit: Lan.milliSec, value: stored, ...limits });
  // An undefined or unchanged number sends nothing. Only the ID goes on to sendPulse, not the
  // record, which may have been replaced by the time the callback runs.
  if (value !== undefined && value !== stored) onceListed((place) => sendPulse(device.macaddr, item, value, place));
}

/**
 * Looks the device up afresh, applies the guards to what it finds, and sends. If the device is
 * gone by then, it ends without a word.
 */
function sendPulse(id: string, item: PulseItem, value: number, place: Placing): void {
  const at = findDevice(id);
  if (!at) return;
  const { gateway, device } = at;
  const waters = refuseIf(isWatering(device), Lan.note, Lan.stopW);
  if (refused(gatewayOffline(gateway), deviceOffline(device), waters, ownerNotFollowed)) return;
  // The list can't be undefined here, since findDevice has just found this record in it; for the
  // same reason indexOf never gives -1.
  const tIndex = place(gateway.pendravel!.indexOf(device));
  const payload = { gId: gateway._id, tMacaddr: device.macaddr, tIndex, value, item };
  sendSocketCmd('setPulseWidth', payload, waitOptions(at, { periods: 2 }));
}

/** The kind of battery in a valve controller; a change under way shows already. */
export const batteryKind = (device: EndDeviceRecord): BatteryKind =>
  awaitedPayloads('editBatt').find(({ tMacaddr }) => isSameDevice(device, tMacaddr))?.value ??
  deviceSettings(device).batt;

/**
 * Compares with the kind on show, not the stored one. With 1 stored and a change to 2 under way,
 * choosing 2 again sends nothing, while choosing 1 sends a request to go back.
 */
export function changeBatteryKind(gateway: GatewayRecord, device: EndDeviceRecord, value: BatteryKind): void {
  if (value === batteryKind(device)) return;
  if (refused(phoneOffline, gatewayOffline(gateway), deviceOffline(device), ownerNotFollowed)) return;
  // The bare ID names the controller without an outlet, as the battery serves all its outlets;
  // onEditBattRes updates each of their records.
  const payload = { ...userFields(), gId: gateway._id, tMacaddr: bareId(device.macaddr), value, item: 'batt' as const };
  sendSocketCmd('editBatt', payload, { about: device.macaddr });
}

/** The valve that a controller drives; a change under way shows already. */
export const valveKind = (device: EndDeviceRecord): ValveKind =>
  awaitedPayloads('editLatchType').find(({ tMacaddr }) => isSameDevice(device, tMacaddr))?.latchType ??
  deviceSettings(device).latchType;

/** Changes the kind of valve. Any but the maker's has a flow meter of one inch (4) or of two inches (5). */
export function changeValveKind(gateway: GatewayRecord, device: EndDeviceRecord, latchType: ValveKind): void {
  if (latchType === valveKind(device) || refused(phoneOffline, gatewayOffline(gateway))) return;
  // Only kind 2 depends on the firmware. The check gets a copy that already has the new kind, so
  // the record itself stays untouched if the change is refused.
  const obstacle = latchType === 2 && firmwareObstacle(gateway, { ...device, latchType });
  if (obstacle) return void errorPopUp(Lan.errorTitle, Lan[obstacle.text]);
  if (refused(ownerNotFollowed)) return;
  const { macaddr, tType = DeviceType.tapTimer, fmt = 0 } = device;
  // Kind 2 keeps the meter as it is. For the others 5 stays 5 and anything else becomes 4: a
  // device without fmt counts as 0 and so gets 4.
  const meter = latchType === 2 || fmt === 5 ? fmt : 4;
  const address = { gMacaddr: gateway.macaddr, tMacaddr: bareId(macaddr) };
  sendSocketCmd('editLatchType', { ...address, latchType, fmt: meter, tType, ...userFields() }, { about: macaddr });
}

/** Tells a controller whether the relay that it drives is on. No screen calls it. */
export function sendRelayState(gateway: GatewayRecord, device: EndDeviceRecord, stat: 0 | 1): void {
  if (refused(phoneOffline, outOfReach(gateway, device), ownerNotFollowed)) return;
  // Here gId holds the gateway's macaddr, whereas the pulse and battery requests put its _id in
  // the field of that name.
  const payload = { gId: gateway.macaddr, tId: device.macaddr, stat };
  sendSocketCmd('initRelay', payload, { about: device.macaddr, periods: 2 });
}

/** Explains the kinds of valve. No screen calls it. */
export const explainValveKinds = (): PopUp => okPopUp(Lan.note, Lan.latchNote2a);

/** The answer names the device only by its position in the list of the phone that asked. */
export function onSetPulseWidthRes(reply: ServerEvents['setPulseWidth-res'], sent?: Sent<'setPulseWidth'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellGatewayRefusal(reply));
  const { gMacaddr, tIndex, pulseWidth: pulse, pulseWidthC: pulseC, chargeDur, chargeDurC } = reply;
  // The phone that asked goes by the ID in its own request, which still fits if its list has
  // changed since. Without a request, the gateway and position in the answer have to do.
  const device = sent ? findDevice(sent.about)?.device : gatewayOf(gMacaddr)?.pendravel?.[tIndex];
  const asked = sent && { [sent.payload.item]: sent.payload.value };
  // The answer's numbers come last and win over the number asked for. If 120 was asked for pulse
  // and the answer says 100, 100 is stored; if it tells no pulse, 120 is. Without a request, asked
  // is undefined and spreads to nothing.
  change(device, { ...asked, ...known({ pulse, pulseC, chargeDur, chargeDurC }) });
  if (sent) tellSuccess();
}

export function onEditBattRes(reply: ServerEvents['editBatt-res'], sent?: Sent<'editBatt'>): void {
  const { gId, tMacaddr, value } = reply;
  const gateway = gateways.value.find(({ _id }) => _id === gId);
  // The answer names the gateway by _id, so its macaddr is added for the refusal message; it is
  // undefined if no gateway here has that _id.
  if (reply.result !== 'Succeed') return void (sent && tellGatewayRefusal({ ...reply, gMacaddr: gateway?.macaddr }));
  // For an unknown gateway outletsOf gives an empty list, and nothing is changed.
  for (const outlet of outletsOf(gateway, tMacaddr)) outlet.batt = value;
  if (sent) tellSuccess();
}

export function onEditLatchTypeRes(reply: ServerEvents['editLatchType-res'], sent?: Sent<'editLatchType'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.timeout));
  const { gMacaddr, tMacaddr, latchType, fmt, pulse, pulseC, chargeDur, chargeDurC } = reply;
  // A field that is not a number is dropped, so it can't overwrite a stored setting with
  // undefined.
  const settings = known({ latchType, fmt, pulse, pulseC, chargeDur, chargeDurC });
  for (const outlet of outletsOf(gatewayOf(gMacaddr), tMacaddr)) change(outlet, settings);
}

export function onInitRelayRes({ result }: ServerEvents['initRelay-res'], sent?: Sent<'initRelay'>): void {
  if (!sent) return;
  // This answer reports success as "Success", the other three as "Succeed"; the two words are not
  // interchangeable.
  if (result === 'Success') okPopUp(Lan.successTile, Lan.osucceed);
  else errorPopUp(Lan.errorTitle, Lan.timeout);
}

/**
 * Bounds in ms, both for the prompt in editValvePulse. A valve controller takes 20 to 1000 for a
 * pulse and 1 to 500 for a charge; other devices have 30 to 200 for either. A record without a
 * type counts as a tap timer.
 */
function limitsOf({ tType = DeviceType.tapTimer }: EndDeviceRecord, isPulse: boolean): { min: number; max: number } {
  if (!valveController.has(tType)) return { min: 30, max: 200 };
  return isPulse ? { min: 20, max: 1000 } : { min: 1, max: 500 };
}

/** Leaves out the settings that an older device doesn't tell. */
const known = <T extends object>(settings: T): Partial<T> =>
  Object.fromEntries(Object.entries(settings).filter(([, value]) => typeof value === 'number')) as Partial<T>;

const tellSuccess = (): PopUp => okPopUp(Lan.successTile, `${Lan.osucceed} ${Lan.tsmcs3}`);
