import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import type { Flag } from '@/protocol/messages';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

/** The 12-hour clock, and the refusal of in-app messages. */
export type UserParameter = 'tfm' | 'iam';

/** What the user has chosen. A choice shows as soon as it is sent. */
export function userParameter(item: UserParameter): boolean {
  const asked = awaitedPayloads('changeUserPara').find((payload) => payload.item === item);
  return asked?.value ?? !!user.value[item];
}

/** A user who never chose has neither value yet, so that the first choice is always sent. */
export function changeUserParameter(item: UserParameter, value: boolean): void {
  if (refused(phoneOffline) || user.value[item] === value || refused(ownerNotFollowed)) return;
  sendSocketCmd('changeUserPara', {
    inviteeFlag: session.get('inviteeLogin') as Flag,
    userId: session.get('userId'),
    item,
    value,
    ownerId: session.get('ownerId'),
  });
}

export function onChangeUserParaRes(
  { result }: ServerEvents['changeUserPara-res'],
  sent?: Sent<'changeUserPara'>,
): void {
  if (!sent) return;
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, Lan.timeout);
  const { item, value } = sent.payload;
  user.value[item] = value;
  if (item === 'iam') session.set('iam', value);
}
