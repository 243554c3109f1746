import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import type { Flag } from '@/protocol/messages';
import type { NotificationSwitch } from '@/protocol/records';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

type Switch = keyof NotificationSwitch;

/** The notifications that a user can choose, in the order of the settings, each with the key of its name. */
export const notificationSwitches = {
  wOnc: 'wOnNoti',
  wOffc: 'wOffNoti',
  rStc: 'rsNoti',
  tStc: 'tsNoti',
  pStc: 'batteryLowNoti',
  gStc: 'gOfflineNoti',
  tOff: 'tOfflineNoti',
  fStc: 'freezeNoti',
  afc: 'safpNoti',
  cLcp: 'cLcpNoti',
} as const satisfies Record<Switch, keyof typeof Lan>;

/**
 * Whether the user gets these notifications. A change shows as soon as it is sent. A switch that was never turned is
 * on.
 */
export function getsNotifications(flag: Switch): boolean {
  const asked =
    flag === 'pStc'
      ? awaitedPayloads('setPushEnabled')[0]?.pStc
      : awaitedPayloads('setPushSwitch').find((payload) => payload.flag === flag)?.value;
  return asked ?? user.value[flag] !== false;
}

/** Turns a switch, for the user alone: an inviter's own switches stay as they are. */
export function changePushSwitch(flag: Switch, value: boolean): void {
  if (refused(phoneOffline, ownerNotFollowed)) return;
  const userId = session.get('userId');
  const account = { inviteeFlag: session.get('inviteeLogin') as Flag, ownerId: session.get('ownerId') };
  if (flag === 'pStc') sendSocketCmd('setPushEnabled', { userId, pStc: value, ...account });
  else sendSocketCmd('setPushSwitch', { userId, flag, value, ...account });
}

export function onSetPushEnabledRes(
  { result }: ServerEvents['setPushEnabled-res'],
  sent?: Sent<'setPushEnabled'>,
): void {
  if (sent) settle('pStc', sent.payload.pStc, result);
}

export function onSetPushSwitchRes(
  { result, flag, value }: ServerEvents['setPushSwitch-res'],
  sent?: Sent<'setPushSwitch'>,
): void {
  if (sent || (result === 'Succeed' && Object.hasOwn(notificationSwitches, flag))) settle(flag, value, result);
}

function settle(flag: Switch, value: boolean, result: string): void {
  if (result === 'Succeed') user.value[flag] = value;
  else errorPopUp(Lan.errorTitle, Lan.timeout);
}
