/*
 * Asks for the present and the new password and sends them by HTTP. `editPassword` opens the
 * dialog with a checked form, keeps what was confirmed in `typed`, and hands it to `savePassword`.
 * Success empties that draft and updates the kept sign-in; a failure leaves it for the next
 * attempt.
 */
import { checkedForm } from '@/app/input/checked-form';
import { checkGiven, checkPassword, checkSamePassword, sentPassword } from '@/app/input/checks';
import { mainState } from '@/app/screen/main-state';
import { errorPopUp, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { replaceKeptPassword } from '@/auth/kept-sign-in';
import { change } from '@/protocol/change';
import { httpPost, messageOf } from '@/services/http';
import { isInviteeSession, session } from '@/services/session';
import { Lan, language } from '@/services/texts';

export interface ChangePasswordProps {
  form: ReturnType<typeof passwordForm>;
  close: (confirmed?: boolean) => void;
}

const empty = { currentPassword: '', newPassword: '', verifyPassword: '' };

/** What was typed last and did not succeed: the next dialog begins with it. */
const typed = mainState(() => ({ ...empty }));

export async function editPassword(): Promise<void> {
  const form = passwordForm(typed);
  const confirmed = await openPopUp('change-password', { form }).closed;
  // Stored before sending, so that the input outlives a failed request; a cancelled dialog clears
  // it.
  change(typed, confirmed ? form.fields : empty);
  if (confirmed) await savePassword(form.fields);
}

/**
 * The repeated password is compared only once both are valid by themselves: with "12345" and
 * "54321" each field reports its length, and neither a mismatch.
 */
export const passwordForm = (start = empty) =>
  checkedForm(start, ({ currentPassword, newPassword, verifyPassword }) => ({
    currentPassword: checkGiven(currentPassword),
    newPassword: checkPassword(newPassword),
    verifyPassword:
      checkPassword(verifyPassword) ??
      (checkPassword(newPassword) ? undefined : checkSamePassword(verifyPassword, newPassword)),
  }));

async function savePassword({ currentPassword, newPassword, verifyPassword }: typeof empty): Promise<void> {
  try {
    const { message } = await httpPost('/users/password', {
      currentPassword: sentPassword(currentPassword),
      newPassword: sentPassword(newPassword),
      verifyPassword: sentPassword(verifyPassword),
      userId: session.get('userId'),
      inviteeFlag: isInviteeSession() ? 'true' : 'false',
      lan: language.value,
    });
    change(typed, empty);
    // The kept password has to be the trimmed form that the server received, or the next automatic
    // sign-in would use a different one.
    void replaceKeptPassword(sentPassword(newPassword));
    okPopUp(Lan.successTile, message);
  } catch (error) {
    errorPopUp(Lan.errorTitle, messageOf(error, Lan.failConServer));
  }
}
