import { compactId } from '@/app/garden/device-id';
import { shownGateway } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused, refuseIf } from '@/app/link/guards';
import { fetchTree } from '@/app/link/link';
import { errorCode } from '@/app/link/refusals';
import { closePanel, openPanel } from '@/app/screen/panels';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { rainUnitOf } from '@/app/values/rain';
import { commonRainUnit } from '@/devices/gateway/rain-unit';
import { askForTimeZone, closeTimeZoneQuestion } from '@/devices/gateway/time-zone';
import { goToGateway } from '@/devices/list/shown-gateway';
import type { LanguageTable } from '@/i18n/en';
import type { ServerEvents } from '@/protocol/events';
import type { AddedGateway, GardenPlace } from '@/protocol/gateway-messages';
import { bareId, isSameDevice } from '@/protocol/ids';
import type { GatewayRecord } from '@/protocol/records';
import { account, gatewayOf, gateways, keepGatewayStamp, systemParameters } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { Lan } from '@/services/texts';
import { noteOfShutOutInvitees } from './shut-out-invitees';

export const openAddGateway = (): void => openPanel('addGateway');

/** Whether the account can't take the gateway with this ID; the user is told why. */
export function refusesGateway(id: string): boolean {
  const macaddr = compactId(id) ?? '';
  const isFull = gateways.value.length >= systemParameters.value.gatewayCnt;
  const isThere = gateways.value.some((gateway) => isSameDevice(gateway, macaddr));
  return refused(
    phoneOffline,
    refuseIf(!macaddr, Lan.invalidGId, Lan.scanFailMsg5),
    refuseIf(isFull, Lan.note, Lan.maxGW),
    refuseIf(isThere, Lan.note, Lan.replicatedGW),
  );
}

export function addGateway(id: string, place: GardenPlace): void {
  if (refused(ownerNotFollowed)) return;
  const macaddr = compactId(id)!;
  const command = { ownerId: session.get('ownerId'), macaddr, rawOffset: null, ...place, ...usualChoices() };
  sendSocketCmd('addNexora', command, { about: bareId(macaddr), periods: 5 });
}

/**
 * The server can't work out the time zone of a gateway that is being added. The user is asked, and the gateway is sent
 * again with the zone.
 */
export function onInputLocalTime({ gMacAddr, geoLoc, coord }: ServerEvents['inputLocalTime']): void {
  const send = (rawOffset: number): void => {
    if (refused(ownerNotFollowed)) return;
    const command = { macaddr: gMacAddr, geoLoc, coord, dstOffset: 0 as const, rawOffset, ...usualChoices() };
    sendSocketCmd('addNexora', command, { about: bareId(gMacAddr), periods: 2 });
  };
  askForTimeZone({ gateway: gMacAddr, send });
}

/** The gateway has been added, or could not be. */
export function onAddNexoraRes(reply: ServerEvents['addNexora-res'], sent?: Sent<'addNexora'>): void {
  const isAdded = reply.result === 'Succeed' || reply.result === 'SucceedOffline';
  if (!sent) return isAdded ? fetchTree() : undefined;
  if (!isAdded) return tellWhyNot(reply);
  closeTimeZoneQuestion(sent.about);
  if (reply.g) keepNewGateway(reply.g, sent.payload, reply.serverTimeStamp);
  else fetchTree();
  const text = reply.result === 'Succeed' ? Lan.addGwOk_2 : Lan.addGwOk_1;
  void okPopUp(Lan.successTile, `${text}\n\n${noteOfShutOutInvitees()}`.trim()).closed.then(() =>
    closePanel('addGateway'),
  );
}

/** The unit of rain as at the other gateways, and the e-mail address of an invitee who adds the gateway. */
function usualChoices() {
  const rUnit = commonRainUnit.value ?? rainUnitOf(shownGateway.value);
  return isInviteeSession() ? { rUnit, inviteeE: session.get('email') } : { rUnit };
}

function keepNewGateway(added: AddedGateway, asked: Sent<'addNexora'>['payload'], stamp: number): void {
  const { gMacaddr: macaddr, ...told } = added;
  if (gatewayOf(macaddr)) return;
  const { geoLoc, region, country, coord, rUnit } = asked as Partial<GardenPlace> & typeof asked;
  const place = { geoLoc, region, country, coord };
  const gateway: GatewayRecord = { ...told, macaddr, ...place, rUnit, gAcE: false, pendravel: [] };
  account.value?.nexora.push(gateway);
  keepGatewayStamp(gateway, stamp);
  if (!shownGateway.value) goToGateway(macaddr);
}

type Texts = Record<string, keyof LanguageTable>;

const reasons: Texts = {
  InvalidID: 'add_pn_err_3',
  pendravelID: 'add_gw_err_1',
  extID: 'add_gw_err_1e',
  gNullError: 'add_gw_err_2',
  gUserExistError: 'add_gw_err_3',
};

/** The server's error code follows after these texts. */
const beginnings: Texts = {
  gUpdateUserError: 'add_pn_err_5',
  gFindUserError: 'add_pn_err_5',
  'gUpdateUserError-DeleteNexoraError': 'add_gw_err_4',
  'gFindUserError-DeleteNexoraError': 'add_gw_err_4',
};

function tellWhyNot(reply: ServerEvents['addNexora-res']): void {
  const { result } = reply;
  if (reasons[result]) errorPopUp(Lan.errorTitle, Lan[reasons[result]]);
  else if (result === 'gNotMatch') errorPopUp(Lan.errorTitle, Lan.add_pn_err_1 + result);
  else errorPopUp(Lan.errorTitle, Lan[beginnings[result] ?? 'add_pn_err_1'] + errorCode(reply));
}
