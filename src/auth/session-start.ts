import type { SignInResponse } from '@/protocol/http';
import { saveUser, systemParameters } from '@/services/nexora';
import { session } from '@/services/session';

/** Keeps who signed in as the owner of the gateways. */
export function startOwnerSession({ token, credential }: SignInResponse): void {
  startSession(token, credential._id);
  session.set('ownerId', credential._id);
  session.set('userName', credential.username);
  session.set('email', credential.email);
  session.set('pn5of', credential.pn5of);
  session.set('inviteeLogin', false);
  keepInviteeEmails((credential.invitee ?? []).map(({ email }) => email));
  saveUser(credential);
}

function startSession(token: string, userId: string): void {
  session.set('token', token);
  session.set('isLogged', true);
  session.set('userId', userId);
}

function keepInviteeEmails(emails: string[]): void {
  const places = Math.max(systemParameters.value.maxInvitee, emails.length);
  for (let place = 1; place <= places; place++) session.set(`invitee${place}Email`, emails[place - 1]);
}
