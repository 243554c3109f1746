import { compactId } from '@/app/garden/device-id';
import { checkedForm, type CheckedForm } from '@/app/input/checked-form';
import * as checks from '@/app/input/checks';
import { settlePlace, type PlaceStep } from '@/app/input/place-step';
import { refused, type Guard } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import { playerId } from '@/phone/push';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { settings } from '@/services/settings';
import { Lan, language, words } from '@/services/texts';
import { saveOwners, viewOwner } from './owner-list';
import { sendAndCheckReply } from './requests';
import type { Address } from './sign-in';

const nobody = { clientName: '', email: '', reEmail: '', macaddr: '' };

/** The form for the account that a contractor makes for a client; its `macaddr` is the gateway's whole ID. */
export const newClientForm = () =>
  checkedForm(nobody, (typed) => ({
    clientName: checks.checkName(typed.clientName),
    ...checks.checkNewEmail(typed),
    macaddr: checks.checkGatewayId(typed.macaddr),
  }));

/** Takes the form a step further: to the gateway's place, and then to the new client's gateways. */
export async function signUpClient(form: CheckedForm<typeof nobody>, step: PlaceStep): Promise<Address | undefined> {
  if (!form.isRight() || refused(noInitialPassword)) return undefined;
  const place = await settlePlace(step);
  if (!place) return undefined;
  const { clientName, email, macaddr } = form.fields;
  const now = new Date().toString();
  const reply = await sendAndCheckReply(
    '/auth/signup-client',
    {
      username: clientUsername(email),
      email: checks.sentEmail(email),
      password: settings.clientPassword,
      ...place,
      ownerName: clientName.trim(),
      inviteeEmail: session.get('userName'),
      inviteeName: session.get('inviteeName'),
      inviteeId: session.get('userId'),
      inviteePid: playerId.value,
      lan: language.value,
      created: now,
      lastSignedIn: now,
      macaddr: compactId(macaddr.trim())!,
    },
    `${Lan.sending}...`,
  );
  if (!reply?.owner) return undefined;
  saveOwners(reply.owner);
  user.value.owner = reply.owner;
  viewOwner(reply.owner[0]);
  return '/get-gateways/0';
}

/** Without an initial password nobody could sign in to the new account, so it is not made. */
const noInitialPassword: Guard = () => {
  if (settings.clientPassword) return false;
  errorPopUp(Lan.errorTitle, words.noClientPassword);
  return true;
};

/**
 * The name begins like the client's address, so that the client recognises it. Random characters follow, so that nobody
 * else has it.
 */
function clientUsername(email: string): string {
  return email.trim().replace(/\W/g, '').slice(0, 8) + randomText(8);
}

const characters = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';

const randomText = (length: number): string =>
  Array.from({ length }, () => characters[Math.floor(Math.random() * characters.length)]).join('');
