import { compactId } from '@/app/garden/device-id';
import { isEmailAddress } from '@/app/values/text-shapes';
import { EMAIL_LENGTH } from '@/protocol/limits';
import { Lan } from '@/services/texts';
import type { Problems } from './checked-form';

// Each check answers what is wrong with a field, or `undefined`. It looks at the text as it is sent: without the blanks
// around it.

type Check = (text: string) => string | undefined;

export interface NewEmail {
  email: string;
  reEmail: string;
}

export interface NewPassword {
  password: string;
  rePassword: string;
}

export const checkGiven: Check = (text) => (text.trim() ? undefined : Lan.isRequired);

/** Names that other users see. */
export const checkName: Check = (text) => checkGiven(text) ?? (text.trim().length > 50 ? Lan.maxLen50 : undefined);

/** Everything that is wrong with a new user name. */
export const usernameProblems = (text: string): string[] =>
  listed(
    text.trim().length > 20 && Lan.maxLen20,
    text.trim().length < 5 && Lan.minLen5,
    !/^[a-z0-9_]+$/i.test(text.trim()) && Lan.invalidChars,
  );

export const checkUsername: Check = (text) => checkGiven(text) ?? usernameProblems(text)[0];

export const checkPassword: Check = (text) =>
  checkGiven(text) ??
  // The tables have this message for 20 characters, not for 30.
  (text.trim().length > 30 ? Lan.maxLen20.replace('20', '30') : undefined) ??
  (text.trim().length < 6 ? Lan.minLen6 : undefined);

/** Everything that is wrong with an e-mail address. */
export const emailProblems = (text: string): string[] =>
  listed(!isEmailAddress(text.trim()) && Lan.invalidEmail, text.trim().length > EMAIL_LENGTH && Lan.emailTooLong);

/** If an address has two faults, the user is told that it is too long. */
export const checkEmail: Check = (text) => checkGiven(text) ?? emailProblems(text).at(-1);

export const checkGatewayId: Check = (text) =>
  checkGiven(text) ?? (compactId(text.trim()) ? undefined : Lan.invalidGId);

/** For the second field of a pair: it must hold the same as the first. */
export const checkSamePassword = (text: string, password: string): string | undefined =>
  checkGiven(text) ?? (sentPassword(text) === sentPassword(password) ? undefined : Lan.passwordMismatch);

export const checkSameEmail = (text: string, email: string): string | undefined =>
  checkGiven(text) ?? (sentEmail(text) === sentEmail(email) ? undefined : Lan.emailNotMatch);

/** A new account's e-mail address, which has to be typed twice. */
export const checkNewEmail = ({ email, reEmail }: NewEmail): Problems<NewEmail> => ({
  email: checkEmail(email),
  reEmail: checkSameEmail(reEmail, email),
});

export const checkNewPassword = ({ password, rePassword }: NewPassword): Problems<NewPassword> => ({
  password: checkPassword(password),
  rePassword: checkSamePassword(rePassword, password),
});

/** A password as it is sent, also to sign in: blanks around it don't count. */
export const sentPassword = (text: string): string => text.trim();

/** An e-mail address as it is sent. */
export const sentEmail = (text: string): string => text.trim().toLowerCase();

const listed = (...problems: (string | false)[]): string[] => problems.filter((problem) => problem !== false);
