import { checkedForm, firstOf } from '@/app/input/checked-form';
import * as checks from '@/app/input/checks';
import { language } from '@/services/texts';
import { checkBusiness, noBusiness, sentBusiness, type BusinessFields } from './business-profile';
import { sendAndCheckReply } from './requests';
import { signIn, type Address } from './sign-in';

const nobody = { name: '', email: '', reEmail: '', password: '', rePassword: '' };

/** Who the contractor is: the first part of the form. */
export const contractorForm = () =>
  checkedForm(nobody, (typed) =>
    firstOf({
      name: checks.checkName(typed.name),
      ...checks.checkNewEmail(typed),
      ...checks.checkNewPassword(typed),
    }),
  );

/** What customers learn of the business: the second part. */
export const signUpBusinessForm = () => checkedForm(noBusiness, (typed) => firstOf(checkBusiness(typed)));

/** Registers a contractor, who is then signed in, and tells which screen comes next. */
export async function signUpContractor(who: typeof nobody, business: BusinessFields): Promise<Address | undefined> {
  const email = checks.sentEmail(who.email);
  const password = checks.sentPassword(who.password);
  const name = who.name.trim();
  const account = { name, email, password, lan: language.value, buss: true as const };
  const reply = await sendAndCheckReply('/auth/contractor-signup', { ...account, ...sentBusiness(business) });
  return reply && signIn({ username: email, password, invitee: true });
}
