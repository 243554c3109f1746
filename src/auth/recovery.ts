import { macaddrOf } from '@/app/garden/device-id';
import { checkedForm } from '@/app/input/checked-form';
import { checkGiven, sentEmail } from '@/app/input/checks';
import { okPopUp } from '@/app/screen/pop-ups';
import { Lan, language } from '@/services/texts';
import { send, sendAndCheckReply } from './requests';

const nobody = { username: '', email: '', invitee: false };

/** Names the account whose password is lost; an invitee has only an e-mail address. */
export const forgottenPasswordForm = () =>
  checkedForm(nobody, ({ username, email, invitee }) => {
    if (email.trim() || (username.trim() && !invitee)) return {};
    return { email: invitee ? Lan.enterUsernameInvitee : Lan.noUsernameBlank };
  });

/** Asks the server to let the user set a new password; tells whether it will. */
export async function requestPasswordReset({ username, email, invitee }: typeof nobody): Promise<boolean> {
  const reply = await send('/auth/forgot', {
    invitee: invitee ? 'true' : 'false',
    username: (!invitee && username.trim()) || null,
    email: sentEmail(email) || null,
    lan: language.value,
  });
  if (reply) okPopUp(Lan.successTile, reply.message);
  return !!reply;
}

/** The check group of the ID doesn't matter here. */
export const forgottenNameForm = () =>
  checkedForm({ macaddr: '' }, ({ macaddr }) => ({
    macaddr: checkGiven(macaddr) ?? (macaddrOf(macaddr.trim()) ? undefined : Lan.invalidGId),
  }));

/** Asks who owns a gateway, and shows the answer; tells whether there was one. */
export async function lookUpUsername(id: string): Promise<boolean> {
  const reply = await sendAndCheckReply('/auth/getUsername', { macaddr: macaddrOf(id.trim())!, lan: language.value });
  if (reply) okPopUp(Lan.note, `${Lan.usernameInfo}${reply.username}, ${reply.email}`);
  return !!reply;
}
