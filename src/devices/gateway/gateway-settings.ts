import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import {
  gatewayOffline,
  gatewayOfflineOrUnsynced,
  ownerNotFollowed,
  phoneOffline,
  refused,
  refuseIf,
} from '@/app/link/guards';
import { tellRefusedResult } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { withCode } from '@/app/values/sentence';
import { isWatering } from '@/devices/live/live-run';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { gatewaySettings, type GatewaySetting } from '@/protocol/gateway-messages';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { setPreference } from '@/services/preferences';
import { Lan } from '@/services/texts';
import { takesFirmware } from './firmware-update';

/** Seconds that weather data may count for a rain skip: 6, 12 and 18 hours, and two minutes less than a day. */
export const weatherExpiries = [21_600, 43_200, 64_800, 86_280] as const;

/** How a gateway's devices sleep; as with all settings here, a change under way shows already. */
export function sleepMode({ _id, tsd }: GatewayRecord): 'S' | 'P' {
  const asked = awaitedPayloads('editTSleep').find(({ gId }) => gId === _id);
  return (asked?.tsd ?? tsd) === 'P' ? 'P' : 'S';
}

/** What the watering history shows first: volumes (`L`, also in gallons), or costs (`M`). */
export function historyDisplay({ _id, wd }: GatewayRecord): 'L' | 'M' {
  const asked = awaitedPayloads('editWd').find(({ gId }) => gId === _id);
  return (asked?.wd ?? wd) === 'M' ? 'M' : 'L';
}

export function weatherExpiry({ macaddr, wExp = 0 }: GatewayRecord): number {
  const asked = awaitedPayloads('editWExp').find(({ gMacaddr }) => gMacaddr === macaddr);
  return Math.max(asked?.wExp ?? wExp, weatherExpiries[0]);
}

/** A setting of the gateway itself: its lights, its updates, the flow rate that is shown. */
export function gatewaySetting<Item extends GatewaySetting['item']>(gateway: GatewayRecord, item: Item) {
  const asked = awaitedPayloads('editGwSetting').find(
    (setting) => setting.gId === gateway._id && setting.item === item,
  );
  return (asked?.value ?? gateway[item]) as GatewayRecord[Item];
}

/** Changes such a setting; all but the choice of the flow rate make the gateway restart. */
export function changeGatewaySetting(gateway: GatewayRecord, setting: GatewaySetting): void {
  const restarts = setting.item !== 'frd' ? [gatewayOffline(gateway), takesFirmware(gateway)] : [];
  if (refused(phoneOffline, ...restarts)) return;
  if (gateway[setting.item] === setting.value || refused(ownerNotFollowed)) return;
  sendSocketCmd('editGwSetting', { gId: gateway._id, ...setting, ...userFields() }, { about: gateway.macaddr });
}

/** Lets the devices of a gateway save power, or answer sooner. */
export function changeSleepMode(gateway: GatewayRecord, tsd: 'S' | 'P'): void {
  const waters = !!gateway.pendravel?.some(isWatering);
  if (refused(phoneOffline, refuseIf(waters, Lan.note, Lan.tsno))) return;
  if (gateway.tsd === tsd || refused(ownerNotFollowed)) return;
  sendSocketCmd('editTSleep', { gId: gateway._id, tsd, ...userFields() }, { about: gateway.macaddr });
}

export function changeHistoryDisplay(gateway: GatewayRecord, wd: 'L' | 'M'): void {
  if (refused(phoneOffline) || gateway.wd === wd || refused(ownerNotFollowed)) return;
  sendSocketCmd('editWd', { gId: gateway._id, wd, ...userFields() }, { about: gateway.macaddr });
}

/** The gateway restarts for this, too. */
export function changeWeatherExpiry(gateway: GatewayRecord, wExp: number): void {
  if (refused(phoneOffline, gatewayOfflineOrUnsynced(gateway), takesFirmware(gateway))) return;
  if ((gateway.wExp || weatherExpiries[0]) === wExp || refused(ownerNotFollowed)) return;
  sendSocketCmd('editWExp', { gMacaddr: gateway.macaddr, wExp, ...userFields() }, { about: gateway.macaddr });
}

export function onEditTSleepRes(reply: ServerEvents['editTSleep-res'], sent?: Sent<'editTSleep'>): void {
  const { result } = reply;
  if (result === 'Succeed' || result === 'SucceedOffline') {
    change(gatewayOf(reply.gMacaddr), { tsd: reply.tsd });
    if (sent) tellSleepMode(result === 'Succeed');
  } else if (sent) {
    tellRefusedResult(reply);
  }
}

export function onEditWdRes(reply: ServerEvents['editWd-res'], sent?: Sent<'editWd'>): void {
  if (reply.result === 'Succeed') change(gatewayOf(reply.gMacaddr), { wd: reply.wd });
  else if (sent) tellToTryAgain(reply.result);
}

export function onEditWExpRes(reply: ServerEvents['editWExp-res'], sent?: Sent<'editWExp'>): void {
  if (reply.result === 'Succeed') {
    change(gatewayOf(reply.gMacaddr), { wExp: reply.wExp });
    if (sent) okPopUp(Lan.successTile, Lan.rbOk2);
  } else if (sent) {
    tellToTryAgain(reply.result);
  }
}

export function onEditGwSettingRes(reply: ServerEvents['editGwSetting-res'], sent?: Sent<'editGwSetting'>): void {
  const { item, value } = reply;
  if (reply.result !== 'Succeed') return void (sent && tellToTryAgain(reply.result));
  if (gatewaySettings.includes(item)) change(gatewayOf(reply.gMacaddr), { [item]: value });
  if (sent && item !== 'frd') okPopUp(Lan.successTile, Lan.gwRestart);
}

/**
 * The notices after an instant start or stop name the time that devices sleep, which has just changed. So they show
 * again, even if the user had turned them off.
 */
function tellSleepMode(takesEffectSoon: boolean): void {
  okPopUp(Lan.successTile, takesEffectSoon ? `${Lan.tsmcs1} ${Lan.tsmcs2}` : Lan.tsmcs1);
  void setPreference('wOnRes', '');
  void setPreference('wOffRes', '');
}

const tellToTryAgain = (result: string) => errorPopUp(Lan.note, withCode(Lan.timeout, result));
