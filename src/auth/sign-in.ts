import { sentPassword } from '@/app/input/checks';
import { phoneOffline, refused } from '@/app/link/guards';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { readAppVersion } from '@/phone/app';
import { describePhone } from '@/phone/device';
import { playerId, untilNamed } from '@/phone/push';
import type { SignInResponse } from '@/protocol/http';
import type { DatePattern, InviteStatus, TemperatureUnit } from '@/protocol/users';
import { preferences } from '@/services/preferences';
import { Lan, language } from '@/services/texts';
import { keepSignIn, type KeptSignIn } from './kept-sign-in';
import { saveOwners, viewOwner } from './owner-list';
import { send } from './requests';
import { openSessionOrTell, startInviteeSession, startOwnerSession } from './session-start';

/** Address of a screen. */
export type Address = `/${string}`;

/**
 * Signs in an owner, or an invitee or contractor, and tells which screen comes next. Undefined if that failed, and the
 * user has been told why. The screen stays covered until the phone has kept the password: a second tap would sign in
 * again.
 */
export const signIn = (typed: KeptSignIn): Promise<Address | undefined> => whileCovered(enter(typed, true));

/**
 * Signs in with what the phone keeps, without the user. The password is kept already, and the push service has named
 * the phone before.
 */
export const signInAgain = (kept: KeptSignIn): Promise<Address | undefined> => whileCovered(enter(kept, false));

async function enter(user: KeptSignIn, isByHand: boolean): Promise<Address | undefined> {
  if (refused(phoneOffline)) return undefined;
  const who = { ...user, username: user.username.trim(), password: sentPassword(user.password) };
  // Only a sign-in tells the server which phone gets this user's notifications. So the push service must have named the
  // phone before.
  if (isByHand) await untilNamed();
  const reply = await (who.invitee ? sendAsInvitee(who) : sendAsOwner(who));
  if (!openSessionOrTell(reply)) return undefined;
  if (who.invitee) startInviteeSession(reply);
  else startOwnerSession(reply);
  if (isByHand) await keepSignIn(who);
  return who.invitee ? firstScreenOfInvitee(reply) : firstScreenOfOwner(reply.credential.nexora?.length ?? 0);
}

async function sendAsOwner({ username, password }: KeptSignIn): Promise<SignInResponse | undefined> {
  const version = await readAppVersion();
  return send('/auth/signin', {
    username,
    password,
    deviceInfo: await describePhone(),
    lastSignedIn: new Date().toString(),
    appVer: version.name,
    appVerCode: version.code,
    pId: playerId.value,
    lan: language.value,
    tUnit: preferences.tUnit as TemperatureUnit,
    dPat: preferences.DatePattern as DatePattern,
  });
}

async function sendAsInvitee({ username, password }: KeptSignIn): Promise<SignInResponse | undefined> {
  return send('/auth/invitee-signin', {
    email: username,
    password,
    lan: language.value,
    pId: playerId.value,
    appVerCode: (await readAppVersion()).code,
  });
}

function firstScreenOfOwner(count: number): Address {
  const index = parseInt(localStorage.getItem('nexoraIndex') ?? '');
  return `/get-gateways/${index >= 0 && index < count ? index : 0}`;
}

/** A contractor always begins at the list of clients, an invitee at the list of inviters only if there are several. */
function firstScreenOfInvitee({
  credential: { owner: list, buss },
  inviteeStatus,
}: SignInResponse): Address | undefined {
  if (!list || (!list.length && !buss)) return tellWhyNot(Lan.invSignErr2);
  const [first, second] = list;
  if (buss || second) {
    saveOwners(list);
    return '/list-inviters';
  }
  const status = inviteeStatus ?? first.status;
  if (status !== 'Accepted') return tellWhyNot(Lan.invSignErr1 + shareStatusText(status) + Lan.invSignErr1b);
  saveOwners(list);
  viewOwner(first);
  return '/get-gateways/0';
}

/** The status of a share in the user's language. */
export const shareStatusText = (status: InviteStatus): string =>
  (Lan as Partial<Record<string, string>>)[status] ?? status;

function tellWhyNot(text: string): undefined {
  errorPopUp(Lan.errorTitle, text);
}
