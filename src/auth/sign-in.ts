import { phoneOffline, refused } from '@/app/link/guards';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { readAppVersion } from '@/phone/app';
import { describeDevice } from '@/phone/device';
import { playerId, untilNamed } from '@/phone/push';
import type { SignInResponse } from '@/protocol/http';
import type { DatePattern, InviteStatus, TemperatureUnit } from '@/protocol/users';
import { preferences } from '@/services/preferences';
import { Lan, language } from '@/services/texts';
import { keepSignIn, type KeptSignIn } from './kept-sign-in';
import { saveOwners, viewOwner } from './owner-list';
import { send } from './requests';
import { opensSession, startInviteeSession, startOwnerSession } from './session-start';

/** Address of a screen. */
export type Address = `/${string}`;

/**
 * Signs in an owner, or an invitee or contractor, and tells which screen comes next. None when there is no way in; the
 * user knows why. Until the phone has kept the password the screen stays covered: a second tap would sign in again.
 */
export const signIn = (typed: KeptSignIn): Promise<Address | undefined> => whileCovered(enter(typed, true));

/** Signs in by itself with what the phone keeps. The password is kept already, and the phone has its name from before. */
export const signInAgain = (kept: KeptSignIn): Promise<Address | undefined> => whileCovered(enter(kept, false));

async function enter(user: KeptSignIn, isByHand: boolean): Promise<Address | undefined> {
  if (refused(phoneOffline)) return undefined;
  const who = { ...user, username: user.username.trim(), password: user.password.trim() };
  // Only a sign-in tells the server to which phone this user's warnings go.
  if (isByHand) await untilNamed();
  const reply = await (who.invitee ? askAsInvitee(who) : askAsOwner(who));
  if (!opensSession(reply)) return undefined;
  if (who.invitee) startInviteeSession(reply);
  else startOwnerSession(reply);
  if (isByHand) await keepSignIn(who);
  return who.invitee ? wayOfInvitee(reply) : lastShownGateway(reply.credential.nexora?.length ?? 0);
}

async function askAsOwner({ username, password }: KeptSignIn): Promise<SignInResponse | undefined> {
  const version = await readAppVersion();
  return send('/auth/signin', {
    username,
    password,
    deviceInfo: await describeDevice(),
    lastSignedIn: new Date().toString(),
    appVer: version.name,
    appVerCode: version.code,
    pId: playerId.value,
    lan: language.value,
    tUnit: preferences.tUnit as TemperatureUnit,
    dPat: preferences.DatePattern as DatePattern,
  });
}

async function askAsInvitee({ username, password }: KeptSignIn): Promise<SignInResponse | undefined> {
  return send('/auth/invitee-signin', {
    email: username,
    password,
    lan: language.value,
    pId: playerId.value,
    appVerCode: (await readAppVersion()).code,
  });
}

function lastShownGateway(count: number): Address {
  const index = parseInt(localStorage.getItem('nexoraIndex') ?? '');
  return `/get-gateways/${index >= 0 && index < count ? index : 0}`;
}

/** A contractor always begins at the client list; one inviter alone needs no list. */
function wayOfInvitee({ credential: { owner: list, buss }, inviteeStatus }: SignInResponse): Address | undefined {
  if (!list || (!list.length && !buss)) return noWay(Lan.invSignErr2);
  const [first, second] = list;
  if (buss || second) {
    saveOwners(list);
    return '/list-inviters';
  }
  const status = inviteeStatus ?? first.status;
  if (status !== 'Accepted') return noWay(Lan.invSignErr1 + wordFor(status) + Lan.invSignErr1b);
  saveOwners(list);
  viewOwner(first);
  return '/get-gateways/0';
}

/** The status of a share in the user's language. */
export const wordFor = (status: InviteStatus): string => (Lan as Partial<Record<string, string>>)[status] ?? status;

function noWay(text: string): undefined {
  errorPopUp(Lan.errorTitle, text);
}
