import { phoneOffline, refused } from '@/app/link/guards';
import { whileCovered } from '@/app/screen/overlay';
import { errorPopUp } from '@/app/screen/pop-ups';
import { readAppVersion } from '@/phone/app';
import { describeDevice } from '@/phone/device';
import { playerId } from '@/phone/push';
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
export function signIn({ username, password, invitee }: KeptSignIn): Promise<Address | undefined> {
  const who = { username: username.trim(), password: password.trim(), invitee };
  return whileCovered(invitee ? signInInvitee(who) : signInOwner(who));
}

async function signInOwner(who: KeptSignIn): Promise<Address | undefined> {
  // In a browser, what describes it may still have to be fetched.
  if (refused(phoneOffline)) return undefined;
  const { username, password } = who;
  const version = await readAppVersion();
  const reply = await send('/auth/signin', {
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
  if (!opensSession(reply)) return undefined;
  startOwnerSession(reply);
  await keepSignIn(who);
  return lastShownGateway(reply.credential.nexora?.length ?? 0);
}

async function signInInvitee(who: KeptSignIn): Promise<Address | undefined> {
  const reply = await send('/auth/invitee-signin', {
    email: who.username,
    password: who.password,
    lan: language.value,
    pId: playerId.value,
    appVerCode: (await readAppVersion()).code,
  });
  if (!opensSession(reply)) return undefined;
  startInviteeSession(reply);
  await keepSignIn(who);
  return wayOfInvitee(reply);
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
