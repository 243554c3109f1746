import { errorPopUp, type PopUpText } from '@/app/screen/pop-ups';
import { isOffline } from '@/phone/network';
import type { AnyDevice, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { owner } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { Lan } from '@/services/texts';

/** A check before a command is sent. If it answers true nothing is sent, and it has told the user why. */
export type Guard = () => boolean;

export const refused = (...guards: Guard[]): boolean => guards.some((guard) => guard());

export function phoneOffline(): boolean {
  if (!isOffline()) return false;
  tellOffline();
  return true;
}

export const tellOffline = (): void => void errorPopUp(Lan.appOfflineTitle, Lan.appOffline);

/** A guard that answers `applies`, and tells the user this text if that is true. */
export const refuseIf =
  (applies: boolean, title: string, text: PopUpText): Guard =>
  () => {
    if (applies) errorPopUp(title, text);
    return applies;
  };

/** For orders that the gateway has to receive. It also does so while it doesn't know its time. */
export const gatewayOffline = ({ status }: GatewayRecord, text = Lan.gOfflineMsg): Guard =>
  refuseIf(status === 'Not connected', Lan.errorTitle, text);

/** For orders that a gateway can carry out only when it knows its time. */
export const gatewayOfflineOrUnsynced = (
  gateway: GatewayRecord | undefined,
  text = Lan.gOfflineMsg,
  title = Lan.errorTitle,
): Guard => refuseIf(gateway?.status !== 'Connected', title, text);

/** For orders that the device itself has to receive. */
export const deviceOffline = ({ status }: AnyDevice, text = Lan.tOfflineMsg, title = Lan.errorTitle): Guard =>
  refuseIf(status !== 'Connected', title, text);

/** For orders that a device has to receive through its gateway at once: both must be connected. */
export const outOfReach =
  (gateway: GatewayRecord, device: EndDeviceRecord): Guard =>
  () =>
    refused(gatewayOffline(gateway), deviceOffline(device, Lan.pnOffline));

/** Whether the user may send commands: an invitee or contractor may only while he follows the garden's owner. */
export const mayCommand = (): boolean => !isInviteeSession() || !owner.value || owner.value.status === 'Accepted';

/** A guard that stops an invitee or contractor who has to follow the garden's owner first. */
export function ownerNotFollowed(): boolean {
  if (mayCommand()) return false;
  errorPopUp(Lan.errorTitle, Lan.needToFollow);
  return true;
}

/** Whether a message is for this account: it names the account's owner, or nobody if it is for everybody. */
export function isForThisAccount(userId: string | undefined): boolean {
  return !userId || userId === session.get(isInviteeSession() ? 'ownerId' : 'userId');
}
