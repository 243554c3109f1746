import { errorPopUp } from '@/app/screen/pop-ups';
import type { SignInResponse } from '@/protocol/http';
import { newerAppNote, owner, saveUser } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { fillInDefaults } from './plan-draft-defaults';

/**
 * Whether a reply lets the user in. If it lacks the token or the user's record, the user reads the same as without any
 * reply.
 */
export function openSessionOrTell(reply: Partial<SignInResponse> | undefined): reply is SignInResponse {
  const isWhole = !!reply?.token && !!reply.credential;
  if (reply && !isWhole) errorPopUp(Lan.errorTitle, Lan.failConServer);
  return isWhole;
}

/** Keeps who signed in as the owner of the gateways. */
export function startOwnerSession(reply: SignInResponse): void {
  const { credential } = reply;
  startSession(reply);
  session.set('ownerId', credential._id);
  session.set('userName', credential.username);
  session.set('pn5of', credential.pn5of);
  session.set('inviteeLogin', false);
}

/** Keeps who signed in as an invitee or contractor; whose gateways are shown is settled later. */
export function startInviteeSession(reply: SignInResponse): void {
  const { credential } = reply;
  startSession(reply);
  session.set('userName', credential.email);
  session.set('inviteeLogin', true);
  session.set('inviteeName', credential.name);
  session.set('buss', credential.buss === true);
  for (const key of ownFields) session.set(key, credential[key]);
}

const ownFields = ['name', 'area', 'comn', 'comw', 'country', 'cte', 'ctn', 'lan', 'pf', 'phone', 'iam'] as const;

function startSession({ token, credential, newAppVerFlag = '' }: SignInResponse): void {
  session.set('token', token);
  session.set('isLogged', true);
  session.set('userId', credential._id);
  session.set('email', credential.email);
  saveUser(credential);
  owner.value = undefined;
  newerAppNote.value = newAppVerFlag;
  fillInDefaults();
}
