import { abilities } from '@/app/garden/capabilities';
import { compactId, idView } from '@/app/garden/device-id';
import { shown } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorCode } from '@/app/link/refusals';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel } from '@/app/screen/panels';
import { errorPopUp, joinText, okPopUp, openPopUp, type PopUpText } from '@/app/screen/pop-ups';
import { unsupportedBy } from '@/devices/details/firmware-check';
import { chooseOne, kindOf } from '@/devices/list/device-choice';
import { textNaming } from '@/devices/list/orders-to-many';
import type { LanguageTable } from '@/i18n/en';
import { readAppVersion } from '@/phone/app';
import { checkGroupOf } from '@/protocol/check-group';
import { DeviceType, valveController } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import { ID_DIGITS, isSameDevice } from '@/protocol/ids';
import type { AnyDevice, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways, systemParameters } from '@/services/account';
import { session } from '@/services/session';
import { Lan, language, words } from '@/services/texts';
import { hintToKeepPlans } from './confirm-removal';
import { deviceCount, keepNewDevice } from './device-records';
import { smartHomeFields } from './smart-home-sync';

/** What the add-device panel holds. An ID stays there until its device is added. */
export const deviceToAdd = mainState(() => ({ macaddr: '', gateway: '' }));

/** Opens the panel, at first for the gateway on screen. */
export function openAddDevice(): void {
  if (!gateways.value.length) return void errorPopUp(Lan.note, Lan.noGatewayFound2);
  deviceToAdd.gateway = shown.gateway;
  openPanel('addDevice');
}

/** Adds the device whose ID stands in the panel, if nothing speaks against it. */
export async function addEnteredDevice(): Promise<void> {
  if (refused(phoneOffline)) return;
  const [only, ...others] = gateways.value;
  const gateway = others.length ? gatewayOf(deviceToAdd.gateway) : only;
  if (!gateway) return void errorPopUp(Lan.note, Lan.selectGateway);
  if (deviceCount(gateway) >= systemParameters.value.pendravelCnt) return void errorPopUp(Lan.note, Lan.maxPN);
  const id = deviceToAdd.macaddr.trim();
  const tMacaddr = compactId(id);
  if (!tMacaddr) return void errorPopUp(Lan.invalidTId, Lan.invalidTIdMsg2);
  const obstacle = whereRegistered(id, tMacaddr);
  if (obstacle) return void errorPopUp(Lan.note, obstacle);

  const zones = abilities.valveQuestion ? zonesOf(tMacaddr) : undefined;
  const choice = zones && openPopUp('choose-valve', { zones }, gateway.macaddr);
  const latchType = choice && (await choice.closed);
  if (zones && latchType === undefined) return;
  const { code: appVerCode } = await readAppVersion();
  if (refused(ownerNotFollowed)) return;
  const command = {
    gMacaddr: gateway.macaddr,
    tMacaddr,
    username: session.get('userName'),
    appVerCode,
    userId: session.get('ownerId'),
    lan: language.value,
    ...smartHomeFields(),
    ...(latchType !== undefined && { latchType, fmt: latchType === MAKERS_VALVE ? (3 as const) : (4 as const) }),
  };
  sendSocketCmd('addPendravel', command, { about: gateway.macaddr, periods: 2 });
}

/** A device was added by any phone, or refused. Only the user who asked is told the result. */
export function onAddPendravelRes(reply: ServerEvents['addPendravel-res'], sent?: Sent<'addPendravel'>): void {
  if (reply.result !== 'Succeed' && reply.result !== 'SucceedOffline') return sent && tellWhyNot(reply);
  const gateway = gatewayOf(reply.gMacAddr);
  if (sent) forgetId(sent.payload.tMacaddr);
  if (!gateway) return sent && void errorPopUp(Lan.errorTitle, Lan.noGW);
  const added = keepNewDevice(gateway, reply.pendravel);
  if (!sent) return;
  if (gateway.macaddr === shown.gateway) chooseOne(kindOf(reply.pendravel), added.macaddr);
  const latchType = sent.payload.latchType;
  const text = successText(reply, unsupportedBy(gateway, { ...(reply.pendravel as EndDeviceRecord), latchType }));
  void okPopUp(Lan.successTile, text).closed.then(() => closePanel('addDevice'));
}

/** Empties the field, unless the user has typed another ID before a late answer. */
function forgetId(tMacaddr: string): void {
  if (compactId(deviceToAdd.macaddr.trim()) === tMacaddr) deviceToAdd.macaddr = '';
}

/** What a controller drives: latching valves of another make (0), or the maker's own valve (2). */
export type ValveChoice = 0 | 2;
export const MAKERS_VALVE = 2;

export interface ChooseValveProps {
  zones: 2 | 4;
  close: (valve?: ValveChoice) => void;
}

/** The outlets of a valve controller, which the check digits of its ID tell. Undefined for any other device. */
function zonesOf(tMacaddr: string): 2 | 4 | undefined {
  const isType = (type: number) => checkGroupOf(tMacaddr, type) === tMacaddr.slice(ID_DIGITS);
  if ([DeviceType.valveController4N32, DeviceType.valveController4].some(isType)) return 4;
  return [DeviceType.valveController2N32, DeviceType.valveController2].some(isType) ? 2 : undefined;
}

/** Says where the account has the ID already. */
function whereRegistered(id: string, macaddr: string): PopUpText | undefined {
  for (const gateway of gateways.value) {
    if (isSameDevice(gateway, macaddr)) return Lan.invalidTIdMsg3_0;
    const { pendravel = [], ext = [] } = gateway;
    const records = [...pendravel, ...ext].filter((device) => isSameDevice(device, macaddr));
    if (records.length) return registeredAt(gateway, records, id);
  }
  return undefined;
}

/** The way to another gateway that the first text tells costs the plans. An extender has none. */
const registeredAt = ({ name, macaddr }: GatewayRecord, records: AnyDevice[], id: string): PopUpText =>
  joinText(
    { name: `${Lan.device} (ID: ${id}) ` },
    Lan.invalidTIdMsg3_1,
    { name: `${name} (ID: ${idView(macaddr)})` },
    `${Lan.invalidTIdMsg3_3}<p>${Lan.invalidTIdMsg3_2}</p>`,
    ...(kindOf(records[0]) === 'ext'
      ? []
      : ['<p>', { name: textNaming(records, words.removesWithPlans) }, `</p><p>${hintToKeepPlans()}</p>`]),
  );

type Added = ServerEvents['addPendravel-res'];
type Text = keyof LanguageTable;

/** What to do with the new device now, and what the gateway can't do with it yet. */
function successText({ result, pendravel }: Added, obstacles: Text[]): PopUpText {
  const isOffline = result === 'SucceedOffline';
  const { tType = DeviceType.tapTimer } = pendravel;
  if (tType === DeviceType.extender) return isOffline ? Lan.addExtOk_1 : Lan.addExtOk_2;
  const isController = valveController.has(tType);
  const [offline, online]: Text[] = isController ? ['addPn6Ok_1', 'addPn6Ok_2'] : ['addPnOk_1', 'addPnOk_2'];
  const warnings = obstacles.map((key) => `<p style="color: var(--bv-error)">${Lan[key]}</p>`);
  return joinText(`<p>${Lan[isOffline ? offline : online]}</p>`, ...warnings);
}

const reasons: Record<string, Text> = {
  tUsedError: 'add_pn_err_2',
  InvalidID: 'add_pn_err_3',
  gatewayID: 'add_pn_err_4',
};

const tooNew: Record<string, Text> = { Morvane: 'gvoodV', R8: 'gvoodR8', EXT: 'gvoodExt' };

function tellWhyNot(reply: Added): void {
  const { result, message, deviceType = '' } = reply;
  if (result === 'Existing') okPopUp(Lan.note, Lan.add_pn_abort);
  else if (result === 'otherError2') errorPopUp(Lan.note, Lan[tooNew[deviceType] ?? 'gvoodDev']);
  else if (result === 'otherError' && message) errorPopUp(Lan.errorTitle, message);
  else if (result === 'gNotMatch') errorPopUp(Lan.errorTitle, Lan.add_pn_err_1 + result);
  else errorPopUp(Lan.errorTitle, reasons[result] ? Lan[reasons[result]] : Lan.add_pn_err_5 + errorCode(reply));
}
