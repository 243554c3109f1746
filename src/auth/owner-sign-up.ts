import { compactId } from '@/app/garden/device-id';
import { checkedForm } from '@/app/input/checked-form';
import * as checks from '@/app/input/checks';
import { whileCovered } from '@/app/screen/overlay';
import { okPopUp } from '@/app/screen/pop-ups';
import { playerId } from '@/phone/push';
import type { GardenPlace } from '@/protocol/gateway-messages';
import { Lan, language } from '@/services/texts';
import { keepSignIn } from './kept-sign-in';
import { sendAndCheckReply } from './requests';
import { openSessionOrTell, startOwnerSession } from './session-start';
import type { Address } from './sign-in';

const empty = { username: '', email: '', reEmail: '', password: '', rePassword: '', macaddr: '' };

/** The form of a new owner; its `macaddr` is the gateway's whole ID. */
export const signUpForm = () =>
  checkedForm(empty, (typed) => ({
    username: checks.checkUsername(typed.username),
    ...checks.checkNewEmail(typed),
    ...checks.checkNewPassword(typed),
    macaddr: checks.checkGatewayId(typed.macaddr),
  }));

/**
 * Registers a new owner, who is then signed in, and tells which screen comes next. Until the phone has kept the
 * password the screen stays covered: a second tap would find the name taken.
 */
export const signUp = (typed: typeof empty, place: GardenPlace): Promise<Address | undefined> =>
  whileCovered(register(typed, place), `${Lan.sending}...`);

async function register(typed: typeof empty, place: GardenPlace): Promise<Address | undefined> {
  const username = typed.username.trim();
  const password = checks.sentPassword(typed.password);
  const now = new Date().toString();
  const reply = await sendAndCheckReply('/auth/signup', {
    username,
    email: checks.sentEmail(typed.email),
    password,
    ...place,
    pId: playerId.value,
    lan: language.value,
    created: now,
    lastSignedIn: now,
    macaddr: compactId(typed.macaddr.trim())!,
  });
  if (!openSessionOrTell(reply)) return undefined;
  startOwnerSession(reply);
  await keepSignIn({ username, password, invitee: false });
  okPopUp(Lan.note, Lan.infoEmailed);
  return '/get-gateways/0';
}
