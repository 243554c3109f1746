import { checkedForm, firstOf, type CheckedForm } from '@/app/input/checked-form';
import { checkEmail, checkGiven, sentEmail } from '@/app/input/checks';
import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { leaving, openPanel } from '@/app/screen/panels';
import { errorPopUp } from '@/app/screen/pop-ups';
import { change } from '@/protocol/change';
import { EMAIL_LENGTH } from '@/protocol/limits';
import { invitees, systemParameters, user } from '@/services/account';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';
import { idsOf, inviteeOf, shareableGateways } from './invitees';

/** Whom to invite, the own name shown to them, and the IDs of the gateways to share. */
interface InviteFields {
  newEmail: string;
  owner: string;
  ticked: string[];
}

/** The invitation that was sent last. The panel shows it again, unless the user has gone back from there. */
const typed = mainState(() => ({ newEmail: '', owner: '' }));
leaving.invite = leaving.editInvitee = () => void change(typed, { newEmail: '', owner: '' });

export function openInvitation(): void {
  const { maxInvitee } = systemParameters.value;
  if (invitees.value.length < maxInvitee) openPanel('invite');
  else errorPopUp(Lan.errorTitle, Lan.invSignErr4 + maxInvitee + Lan.invSignErr5);
}

/** The form of the invite panel, all gateways ticked. */
export const inviteForm = (): CheckedForm<InviteFields> =>
  checkedForm({ ...typed, ticked: idsOf(shareableGateways.value) }, ({ newEmail, owner, ticked }) =>
    firstOf<InviteFields>({
      newEmail: checkEmail(newEmail) ?? (inviteeOf(sentEmail(newEmail)) ? Lan.emailInUse : undefined),
      owner: checkGiven(owner) ?? (owner.trim().length > EMAIL_LENGTH ? Lan.emailTooLong : undefined),
      ticked: ticked.length || !shareableGateways.value.length ? undefined : Lan.inviteText4,
    }),
  );

export function addInvitee({ fields, isRight }: CheckedForm<InviteFields>): void {
  if (refused(phoneOffline) || !isRight()) return;
  const { newEmail, owner, ticked } = fields;
  change(typed, { newEmail, owner });
  sendSocketCmd('addInvitee', {
    userId: session.get('userId'),
    email: sentEmail(newEmail),
    ownerName: owner.trim().replaceAll('/', '-'),
    ownerUserName: user.value.username ?? '',
    gList: ticked.join(','),
    status: 'Invited',
    flag: 'add',
    lan: language.value,
  });
}
