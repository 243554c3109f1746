import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, refused } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { errorCode, tellRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { closeForm } from '@/app/screen/forms';
import { closePopUps, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf, keepGatewayStamp, serverUTCOffset } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { askForTimeZone, closeTimeZoneQuestion } from './time-zone';

/** The server tells its zone after every connection; until then no gateway's clock is known. */
export function onServerUTCOffset({ sOffset }: ServerEvents['serverUTCOffset']): void {
  serverUTCOffset.value = sOffset;
}

/** The server could not work out the time zone of a gateway of the account: the user has to tell it. */
export function onInputLocalTime2({ gMacAddr }: ServerEvents['inputLocalTime2']): void {
  // The user's answer is sent with the gateway's record. If that isn't here yet, a new device list brings it.
  if (!gatewayOf(gMacAddr)) fetchTree();
  askForTimeZone({ gateway: gMacAddr, send: (rawOffset) => sendFirstTimeZone(gMacAddr, rawOffset) });
}

/**
 * The server found no time zone for the new place that this phone has sent. The place is sent again, with the zone that
 * the user chooses.
 */
export function onInputLocalTime3(push: ServerEvents['inputLocalTime3'], sent?: Sent<'editNexoraLocation'>): void {
  if (!sent) return;
  const { geoLoc, region, country, coord } = sent.payload;
  const gateway: GatewayRecord = { ...push, geoLoc, region, country, coord };
  askForTimeZone({ gateway: push.macaddr, send: (rawOffset) => sendChangedTimeZone(gateway, rawOffset) });
}

export function editTimeZone({ macaddr }: GatewayRecord): void {
  askForTimeZone({
    gateway: macaddr,
    edits: true,
    send: (rawOffset) => sendChangedTimeZone(gatewayOf(macaddr), rawOffset),
  });
}

/** A gateway's time zone has been settled, or could not be. */
export function onNexoraLocalTimeRes(reply: ServerEvents['nexoraLocalTime-res'], sent?: Sent<'nexoraLocalTime'>): void {
  const { result, gMacaddr, rawOffset, dstOffset, serverTimeStamp } = reply;
  if (result === 'Succeed' || result === 'SucceedOffline') {
    const status = result === 'Succeed' ? 'Connected' : 'Not connected';
    keepTime(gatewayOf(gMacaddr), { rawOffset, dstOffset, status }, serverTimeStamp);
    closeTimeZoneQuestion(gMacaddr);
    if (sent && result === 'SucceedOffline') okPopUp(Lan.note, Lan.gwOffline);
  } else if (sent) {
    const text = result === 'gUpdateError' ? Lan.add_pn_err_5 : Lan.add_pn_err_1;
    errorPopUp(Lan.errorTitle, text + errorCode(reply));
  }
}

/** A gateway has its new place, its new time zone, or both. Only the phone that asked is told. */
export function onEditNexoraLocationRes(
  reply: ServerEvents['editNexoraLocation-res'],
  sent?: Sent<'editNexoraLocation'>,
): void {
  if (!sent) return;
  const { result, g, serverTimeStamp } = reply;
  if (result !== 'Succeed' && result !== 'SucceedOffline') {
    tellRefusal(reply);
    return;
  }
  closeTimeZoneQuestion(sent.about);
  closeForm('gateway-place', sent.about);
  const gateway = gatewayOf(sent.about);
  if (!g || !gateway) {
    errorPopUp(Lan.errorTitle, `${Lan.noGW} Error code: gReceivedNull`);
    return;
  }
  const { geoLoc, region, country, coord } = sent.payload;
  if (geoLoc) change(gateway, { geoLoc, region, country, coord });
  keepTime(gateway, g, serverTimeStamp);
  warnOfWrongDates(gateway.macaddr);
}

type GatewayTime = Pick<GatewayRecord, 'rawOffset' | 'dstOffset' | 'status'>;

function keepTime(gateway: GatewayRecord | undefined, time: GatewayTime, stamp: number): void {
  if (!gateway) return;
  change(gateway, time);
  keepGatewayStamp(gateway, stamp);
}

function sendFirstTimeZone(macaddr: string, rawOffset: number): void {
  const gateway = gatewayOf(macaddr);
  if (!gateway) return tellGone();
  if (refused(ownerNotFollowed)) return;
  const record = JSON.stringify({ ...gateway, rawOffset, dstOffset: 0 });
  sendSocketCmd('nexoraLocalTime', record, { about: macaddr, periods: 5 });
}

function sendChangedTimeZone(gateway: GatewayRecord | undefined, rawOffset: number): void {
  if (!gateway || !gatewayOf(gateway.macaddr)) return tellGone();
  if (refused(gatewayOffline(gateway), ownerNotFollowed)) return;
  const record = { ...gateway, rawOffset, dstOffset: 0 as const, ...userFields() };
  sendSocketCmd('editNexoraLocation', record, { about: gateway.macaddr, periods: 5 });
}

/** Tells the user that another phone has removed the gateway in the meantime. */
function tellGone(): void {
  closePopUps('time-zone');
  errorPopUp(Lan.note, words.gatewayGone);
}
