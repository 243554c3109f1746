import type { GardenPlace } from './gateway-messages.ts';
import type { BusinessProfile, Credential, DatePattern, InviteStatus, OwnerEntry, TemperatureUnit } from './users.ts';

export type { DeviceListResponse } from './records.ts';

export interface SignInResponse {
  token: string;
  credential: Credential;
  /** Note about a newer app. */
  newAppVerFlag?: string;
  /** Only for an invitee with exactly one inviter. */
  inviteeStatus?: InviteStatus;
}

/** Body and reply of every POST path. A `message` in a successful reply is a refusal, unless said otherwise. */
export interface HttpPosts {
  '/auth/signin': { body: OwnerSignIn; reply: SignInResponse };
  '/auth/invitee-signin': { body: InviteeSignIn; reply: SignInResponse };
  '/auth/signup': { body: SignUp; reply: Partial<SignInResponse> & Refusal };
  /** `message` is the answer. */
  '/auth/forgot': { body: ForgottenPassword; reply: { message: string } };
  '/auth/getUsername': {
    body: { macaddr: string; lan: string };
    reply: { username?: string; email?: string } & Refusal;
  };
  '/auth/contractor-signup': { body: ContractorSignUp; reply: Refusal };
  /** The whole client list, the new client first. */
  '/auth/signup-client': { body: ClientSignUp; reply: { owner?: OwnerEntry[] } & Refusal };
  '/auth/invite-existing-user': { body: ExistingUser; reply: { username?: string; userId?: string } & Refusal };
  '/auth/change-client-status': { body: ClientStatus; reply: Refusal };
  '/auth/fetch-client-status': {
    body: { invitee: string; ownerIndex: number; ownerUsername: string };
    reply: { res?: string; status?: InviteStatus } & Refusal;
  };
  '/auth/cancel-user-invitation': {
    body: { invitee: string; ownerUsername: string; ownerIndex: number; inviteeLan: string };
    reply: { res?: string } & Refusal;
  };
  '/auth/invite-user-again': { body: InvitedUser; reply: { res?: string } & Refusal };
  /** `message` is the answer. */
  '/users/password': { body: PasswordChange; reply: { message: string } };
}

interface Refusal {
  message?: string;
}

/** Paths whose successful reply contains nothing that the app needs: it may be plain text in place of JSON. */
export const mayAnswerByWord: ReadonlySet<string> = new Set<keyof HttpPosts>([
  '/auth/contractor-signup',
  '/auth/change-client-status',
]);

interface OwnerSignIn {
  /** User name or e-mail. */
  username: string;
  password: string;
  invitee?: 'true' | 'false';
  /** Maker, model, platform, system version and identifier of the phone. */
  deviceInfo: object;
  lastSignedIn: string;
  appVer: string;
  appVerCode: number;
  /** The phone's ID at the push service. */
  pId: string;
  lan: string;
  tUnit: TemperatureUnit;
  dPat: DatePattern;
}

interface InviteeSignIn {
  email: string;
  password: string;
  lan: string;
  pId: string;
  appVerCode: number;
}

interface SignUp extends GardenPlace {
  username: string;
  email: string;
  password: string;
  pId: string;
  lan: string;
  created: string;
  lastSignedIn: string;
  /** With 4 check digits. */
  macaddr: string;
}

interface ForgottenPassword {
  invitee?: 'true' | 'false';
  username: string | null;
  email: string | null;
  lan: string;
}

interface ContractorSignUp extends BusinessProfile {
  name: string;
  email: string;
  password: string;
  lan: string;
  buss: true;
}

/** An account that a contractor makes for a client, with its first gateway. */
interface ClientSignUp extends GardenPlace {
  username: string;
  email: string;
  password: string;
  ownerName: string;
  inviteeEmail: string;
  inviteeName: string;
  inviteeId: string;
  inviteePid: string;
  lan: string;
  created: string;
  lastSignedIn: string;
  /** With 4 check digits. */
  macaddr: string;
}

interface ExistingUser {
  ownerName: string;
  ownerEmail: string;
  inviteeEmail: string;
  inviteeName: string;
  inviteeLan: string;
}

interface ClientStatus {
  invitee: string;
  inviteeName: string;
  username: string;
  status: 'Disabled' | 'Accepted';
}

interface InvitedUser {
  inviteeEmail: string;
  ownerUsername: string;
  ownerName: string;
  ownerIndex: number;
  inviteeLan: string;
}

interface PasswordChange {
  currentPassword: string;
  newPassword: string;
  verifyPassword: string;
  userId: string;
  inviteeFlag: 'true' | 'false';
  lan: string;
}
