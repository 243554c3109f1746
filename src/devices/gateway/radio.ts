/*
 * Asks a gateway for its radio channel, restarts its radio and sets its sending power, each by a
 * socket command that is answered later. The functions that send first pass the guards; the
 * handlers further down take the answer. A handler without its `sent` command does nothing, so
 * this phone shows no pop-up for what it didn't ask. Sending changes nothing in the gateway's
 * record.
 */
import { askForNumber } from '@/app/input/ask-for-number';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { gatewayOfflineOrUnsynced, ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';

export function fetchRadioChannel(gateway: GatewayRecord): void {
  if (refused(phoneOffline, gatewayOfflineOrUnsynced(gateway, Lan.gocd), ownerNotFollowed)) return;
  sendSocketCmd('getCdInfo', { gId: gateway._id }, { about: gateway.macaddr });
}

export function onGetCdInfoRes({ nwkChannel }: ServerEvents['getCdInfo-res'], sent?: Sent<'getCdInfo'>): void {
  if (!sent) return;
  // A channel of 0 or none at all means that the gateway could not name one.
  if (nwkChannel) okPopUp(Lan.successTile, Lan.wzc + nwkChannel + Lan.wzc2);
  else errorPopUp(Lan.errorTitle, Lan.aft);
}

/** Restarts the radio of a gateway, which may then choose another channel. */
export function restartRadio(gateway: GatewayRecord): void {
  if (refused(phoneOffline, gatewayOfflineOrUnsynced(gateway, Lan.gor), ownerNotFollowed)) return;
  const { _id: gId, macaddr: gMacaddr } = gateway;
  sendSocketCmd('rebootCD', { gId, gMacaddr }, { about: gMacaddr });
}

export function onRebootCDRes({ result, info }: ServerEvents['rebootCD-res'], sent?: Sent<'rebootCD'>): void {
  if (!sent) return;
  if (result === 'Succeed') okPopUp(Lan.successTile, Lan.rwmf);
  else errorPopUp(Lan.errorTitle, info || result);
}

/** Lets the maker's support change how strongly a gateway sends. */
export async function editSendingPower({ macaddr, txp }: GatewayRecord): Promise<void> {
  // Without a known power the hint gives just the range.
  const present = txp === undefined ? '' : fillIn(words.txPowerNow, { txp });
  const newTxp = await askForNumber({
    title: Lan.editTxPower,
    label: words.txPowerNew,
    hint: `${words.txPowerRange} ${present}`,
    min: 13,
    max: 21,
    faultText: Lan.txInfo2,
  });
  // The account may have changed while the pop-up was open, so the gateway is looked up again and
  // not taken from the argument.
  const gateway = gatewayOf(macaddr);
  // The guards come last: without a gateway or a number there is nothing to send, and so no
  // refusal to show.
  if (!gateway || newTxp === undefined || refused(phoneOffline, ownerNotFollowed)) return;
  // The answer's handler finds the gateway by `about` and reads the power from this payload.
  sendSocketCmd('editTxPower', { _id: gateway._id, txp: newTxp }, { about: macaddr });
}

export function onEditTxPowerRes({ result, info }: ServerEvents['editTxPower-res'], sent?: Sent<'editTxPower'>): void {
  if (!sent) return;
  if (result !== 'Success') return void errorPopUp(Lan.errorTitle, info || result);
  change(gatewayOf(sent.about), { txp: sent.payload.txp });
  okPopUp(Lan.successTile, Lan.txInfo);
}
