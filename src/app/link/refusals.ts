import { errorPopUp } from '@/app/screen/pop-ups';
import type { GatewayAddress, Reply } from '@/protocol/messages';
import { gatewayOf } from '@/services/nexora';
import { Lan } from '@/services/texts';

/** Tells why a watering or a plan was not taken; a gateway that turns out to be offline is shown so. */
export function tellGatewayRefusal({ result, errMsg, gMacaddr }: Reply & Partial<GatewayAddress>): void {
  if (result !== 'gOffline') {
    const reason = result === 'gNotMatch' || result === 'tNotMatch' ? result : errMsg || result;
    errorPopUp(Lan.errorTitle, `${Lan.msgFail1}${reason})`);
    return;
  }
  const gateway = gatewayOf(gMacaddr);
  if (gateway) gateway.status = 'Not connected';
  errorPopUp(Lan.errorTitle, Lan.gOfflineMsg);
}

/** Tells why the server did not take a change. */
export function tellRefusal(reply: Reply): void {
  errorPopUp(Lan.errorTitle, Lan.add_pn_err_5 + errorCode(reply));
}

/** Tells why the server did not take a setting, by the result word alone. */
export function tellRefusedResult({ result }: Reply): void {
  errorPopUp(Lan.errorTitle, `${Lan.add_pn_err_5}${result}.`);
}

/** Says in the caller's words what failed, and why if the server told. */
export function tellWithReason(text: string, reason?: string): void {
  errorPopUp(Lan.errorTitle, reason ? `${text.trimEnd()} ${reason}.` : text);
}

/** Why the server refused, for the texts that end in "Error code: ". */
export const errorCode = ({ result, errMsg }: Reply): string => [result, errMsg].filter(Boolean).join('. ');
