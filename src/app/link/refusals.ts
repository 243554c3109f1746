import { findDevice } from '@/app/garden/find-device';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { GatewayAddress, Reply } from '@/protocol/messages';
import type { DeviceStatus } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';
import type { Sent } from './commands';

/**
 * Tells why an order was refused that the gateway had to receive. If the gateway is offline, the screen shows that from
 * now on.
 */
export function tellGatewayRefusal(reply: Reply & Partial<GatewayAddress>, sent?: Sent): void {
  const gateway = gatewayOf(reply.gMacaddr);
  if (gateway && reply.result === 'gOffline') gateway.status = 'Not connected';
  const device = sent && findDevice(sent.about)?.device;
  const name = sent?.isOneOfMany && device ? `${device.name}: ` : '';
  errorPopUp(Lan.errorTitle, name + gatewayReason(reply, device?.status));
}

function gatewayReason({ result, errMsg }: Reply, status?: DeviceStatus): string {
  if (result === 'gOffline') return Lan.gOfflineMsg;
  const isUnknown = result === 'gNotMatch' || result === 'tNotMatch';
  if (!isUnknown && status === 'Not connected') return Lan.pnOffline;
  return `${Lan.msgFail1}${isUnknown ? result : errMsg || result})`;
}

/** Tells why the server did not take a change. */
export function tellRefusal(reply: Reply): void {
  errorPopUp(Lan.errorTitle, Lan.add_pn_err_5 + errorCode(reply));
}

/** Tells why the server did not take a setting: only by `result`, without `errMsg`. */
export function tellRefusedResult({ result }: Reply): void {
  errorPopUp(Lan.errorTitle, `${Lan.add_pn_err_5}${result}.`);
}

/** Says in the caller's words what failed, and why if the server told. */
export function tellWithReason(text: string, reason?: string): void {
  errorPopUp(Lan.errorTitle, reason ? `${text.trimEnd()} ${reason}.` : text);
}

/** Why the server refused, for the texts that end in "Error code: ". */
export const errorCode = ({ result, errMsg }: Reply): string => [result, errMsg].filter(Boolean).join('. ');
