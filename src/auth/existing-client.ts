import { checkedForm } from '@/app/input/checked-form';
import * as checks from '@/app/input/checks';
import { okPopUp } from '@/app/screen/pop-ups';
import { reloadAt } from '@/app/session-end';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';
import { owners, saveOwners } from './owner-list';
import { sendAndCheckReply } from './requests';

const nobody = { clientName: '', email: '', inviteeName: '' };

/** The form for a user who has an account already and is asked to become a client. */
export const existingUserForm = () =>
  checkedForm(nobody, (typed) => ({
    clientName: checks.checkName(typed.clientName),
    email: checks.checkEmail(typed.email),
    inviteeName: checks.checkName(typed.inviteeName),
  }));

/** Makes the server e-mail the invitation, and shows the user among the clients. */
export async function addExistingUser(typed: typeof nobody): Promise<void> {
  const name = typed.clientName.trim();
  const reply = await sendAndCheckReply('/auth/invite-existing-user', {
    ownerName: name,
    ownerEmail: checks.sentEmail(typed.email),
    inviteeEmail: session.get('userName'),
    inviteeName: typed.inviteeName.trim(),
    inviteeLan: language.value,
  });
  if (!reply) return;
  const { username = '', userId = '' } = reply;
  if (!owners.value.some((client) => client.username === username)) {
    saveOwners([{ name, username, userId, status: 'Invited' }, ...owners.value]);
  }
  await okPopUp(Lan.note, Lan.inviteUser).closed;
  reloadAt('/list-inviters');
}
