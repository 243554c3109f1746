/*
 * Sends an extender's light settings by way of its gateway, and changes the stored record only
 * once the answer reports success. Until then, and after a refusal, the record keeps its old
 * value.
 */
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { deviceOffline, gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import type { ExtenderLight } from '@/protocol/device-messages';
import type { ServerEvents } from '@/protocol/events';
import type { ExtenderRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** Sets how the light of an extender shows that its link is good, or lost. */
export function changeExtenderLight(gateway: GatewayRecord, extender: ExtenderRecord, light: ExtenderLight): void {
  const extenderAway = deviceOffline(extender, Lan.extOfflineMsg);
  if (refused(gatewayOfflineOrUnsynced(gateway), extenderAway, phoneOffline, ownerNotFollowed)) return;
  const payload = { gMacaddr: gateway.macaddr, tMacaddr: extender.macaddr, ...light, ...userFields() };
  sendSocketCmd('editExt', payload, { about: extender.macaddr });
}

/**
 * A refusal is told only if the command it answers came along as `sent`, while a success is stored
 * with or without one.
 */
export function onEditExtRes(reply: ServerEvents['editExt-res'], sent?: Sent<'editExt'>): void {
  if (reply.result !== 'Succeed') return sent && tellRefusal(reply);
  const { gMacaddr, tMacaddr, field, value } = reply;
  const extender = gatewayOf(gMacaddr)?.ext?.find(({ macaddr }) => macaddr === tMacaddr);
  // The answer names the field itself, so this check keeps one that names something else, such as
  // `macaddr`, from overwriting that part of the record.
  if (extender && (field === 'ec' || field === 'enc')) extender[field] = value;
}
