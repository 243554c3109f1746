/** What a signed-in session keeps until the app is closed; everything is text, flags are "true" and "false". */
export type SessionKey =
  | 'token'
  | 'isLogged'
  | 'userId'
  | 'ownerId'
  | 'userName'
  | 'email'
  | 'inviteeLogin'
  | 'inviteeName'
  | 'name'
  | 'buss'
  | 'iam'
  | 'pn5of'
  | 'gTokenFlag'
  | 'flowMeterNote'
  | 'listFailure'
  | BusinessKey;

type BusinessKey = 'area' | 'comn' | 'comw' | 'country' | 'cte' | 'ctn' | 'lan' | 'pf' | 'phone';

export const session = {
  get: (key: SessionKey): string => sessionStorage.getItem(key) ?? '',
  is: (key: SessionKey): boolean => sessionStorage.getItem(key) === 'true',
  /** A value that the server left out is kept as empty text. */
  set: (key: SessionKey, value: string | boolean | undefined): void => sessionStorage.setItem(key, String(value ?? '')),
  remove: (...keys: SessionKey[]): void => keys.forEach((key) => sessionStorage.removeItem(key)),
};

/** Whether an invitee or a contractor is signed in, who looks at somebody else's gateways. */
export const isInviteeSession = (): boolean => session.is('inviteeLogin');

export const isSignedIn = (): boolean => !!session.get('token');

/** The key in the local storage under which the session's inviters or clients are kept for a reload. */
export const OWNERS_KEY = 'owners';
