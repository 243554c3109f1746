/*
 * Lets the user change how long a watering started by the button lasts, and how the button is
 * locked out. Both edits ask first, then look the device up again, pass the guards and send a
 * command; the record stays as it is until the answer arrives. Both answers end in the same
 * helper, which stores the confirmed value or tells of the refusal.
 */
import { findOrTellGone } from '@/app/garden/find-device';
import { askForNumber } from '@/app/input/ask-for-number';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, outOfReach, ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { openPopUp } from '@/app/screen/pop-ups';
import { change } from '@/protocol/change';
import { valveController } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import { LAST_MINUTE_OF_DAY } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';

type ButtonLockout = NonNullable<EndDeviceRecord['cls']>;

export interface ButtonLockoutProps {
  chosen?: ButtonLockout;
  close: (chosen?: ButtonLockout) => void;
}

/** Asks how many minutes a watering lasts that was started with the device's button. */
export async function editButtonDuration({ macaddr: tMacaddr, safeDur: value }: EndDeviceRecord) {
  const limits = { min: 1, max: LAST_MINUTE_OF_DAY };
  const question = { title: Lan.editSafeDurTitle, label: Lan.duration, unit: Lan.min.trim(), value, ...limits };
  const safeDur = await askForNumber(question);
  if (safeDur === undefined) return;
  // The question may stay open for long, so the device is looked up again by its address instead
  // of trusting the record from before. The guards and the comparison then see its present state,
  // and an unchanged duration sends nothing.
  const at = findOrTellGone(tMacaddr);
  if (!at || safeDur === at.device.safeDur) return;
  const { gateway, device } = at;
  // `total` alone doesn't tell an open-ended watering: it is -1 during one by volume, too.
  const waters = refuseIf(device.total === -1 && !device.wFlag, Lan.note, Lan.stopW);
  // With `total` at -1 and no `wFlag` the change is refused with the request to stop the watering
  // first; at -1 with `wFlag` set, this guard lets it through.
  if (refused(phoneOffline, waters, outOfReach(gateway, device), ownerNotFollowed)) return;
  sendSocketCmd('editSafeDur', { gId: gateway._id, tMacaddr, safeDur }, { about: tMacaddr, periods: 2 });
}

export async function editButtonLockout({ macaddr: tMacaddr, cls: chosen }: EndDeviceRecord) {
  const cls = await openPopUp('button-lockout', { chosen }).closed;
  // Only undefined means that nothing was chosen. A test for falsy values would also drop a choice
  // such as 0.
  if (cls === undefined) return;
  const at = findOrTellGone(tMacaddr);
  if (!at || cls === at.device.cls) return;
  const { gateway, device } = at;
  const text = valveController.has(device.tType ?? 0) ? Lan.vOfflineMsg : Lan.tOfflineMsg;
  const offline = refuseIf(device.status === 'Not connected', Lan.errorTitle, text);
  if (refused(phoneOffline, gatewayOffline(gateway), offline, ownerNotFollowed)) return;
  sendSocketCmd('editChildLock', { gId: gateway._id, tMacaddr, cls }, { about: tMacaddr, periods: 2 });
}

export function onEditSafeDurRes(reply: ServerEvents['editSafeDur-res'], sent?: Sent<'editSafeDur'>): void {
  takeOver(reply, sent, { safeDur: reply.safeDur });
}

export function onEditChildLockRes(reply: ServerEvents['editChildLock-res'], sent?: Sent<'editChildLock'>): void {
  takeOver(reply, sent, { cls: reply.cls });
}

type ButtonReply = ServerEvents['editSafeDur-res' | 'editChildLock-res'];

/**
 * A success is stored even without `sent`, so the record follows a change that this phone has no
 * command for. A failure without `sent` passes silently.
 */
function takeOver(
  reply: ButtonReply,
  sent: Sent<'editSafeDur' | 'editChildLock'> | undefined,
  fields: Partial<EndDeviceRecord>,
): void {
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  if (reply.result === 'Succeed') change(device, fields);
  else if (sent) tellGatewayRefusal(reply);
}
