import { errorPopUp, type PopUpText } from '@/app/screen/pop-ups';
import { isOffline } from '@/phone/network';
import type { AnyDevice, EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { owner } from '@/services/nexora';
import { isInviteeSession, session } from '@/services/session';
import { Lan } from '@/services/texts';

/** A reason not to send; it has told the user why when it answers true. */
export type Guard = () => boolean;

export const refused = (...guards: Guard[]): boolean => guards.some((guard) => guard());

export function phoneOffline(): boolean {
  if (!isOffline()) return false;
  showOffline();
  return true;
}

export const showOffline = (): void => void errorPopUp(Lan.appOfflineTitle, Lan.appOffline);

/** A reason that applies or not, and what the user is told when it does. */
export const stopIf =
  (applies: boolean, title: string, text: PopUpText): Guard =>
  () => {
    if (applies) errorPopUp(title, text);
    return applies;
  };

/** For what the gateway has to hear; it hears also while it doesn't know its time. */
export const gatewayOffline = ({ status }: GatewayRecord, text = Lan.gOfflineMsg): Guard =>
  stopIf(status === 'Not connected', Lan.errorTitle, text);

/** For what a gateway can do only once it knows its time. */
export const gatewayOfflineOrUnsynced = (
  gateway: GatewayRecord | undefined,
  text = Lan.gOfflineMsg,
  title = Lan.errorTitle,
): Guard => stopIf(gateway?.status !== 'Connected', title, text);

/** For what a device keeps itself. */
export const deviceOffline = ({ status }: AnyDevice, text = Lan.tOfflineMsg, title = Lan.errorTitle): Guard =>
  stopIf(status !== 'Connected', title, text);

/** What a gateway or one of its devices has to do at once needs a way there. */
export const outOfReach =
  (gateway: GatewayRecord, device: EndDeviceRecord): Guard =>
  () =>
    refused(gatewayOffline(gateway), deviceOffline(device, Lan.pnOffline));

/** An invitee or contractor may only command what its owner has accepted. */
export const mayCommand = (): boolean => !isInviteeSession() || !owner.value || owner.value.status === 'Accepted';

/** Tells who may not that he has to follow the owner first, and answers true. */
export function checkContractorStatus(): boolean {
  if (mayCommand()) return false;
  errorPopUp(Lan.errorTitle, Lan.needToFollow);
  return true;
}

/** Replies and reports name the account's owner; none at all is for everybody. */
export function checkUserMatch(userId: string | undefined): boolean {
  return !userId || userId === session.get(isInviteeSession() ? 'ownerId' : 'userId');
}
