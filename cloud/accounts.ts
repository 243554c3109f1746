import type {
  Credential,
  GatewayRecord,
  InviteeEntry,
  InviteStatus,
  NotificationSwitch,
} from '../src/protocol/records.ts';
import { newId } from './records.ts';
import type { Session } from './server/sessions.ts';
import { worlds, type Owner, type User, type World } from './world.ts';

/** The password of every account of the demo and of the tests, unless they set another one. */
export const PASSWORD = 'watering';

const allOn: NotificationSwitch = {
  wOnc: true,
  wOffc: true,
  rStc: true,
  tStc: true,
  pStc: true,
  gStc: true,
  tOff: true,
  fStc: true,
  afc: true,
  cLcp: true,
};

export function addOwner(world: World, fields: Partial<Owner> & { username: string }, password = PASSWORD): Owner {
  const owner: Owner = {
    _id: newId(),
    email: `${fields.username}@example.com`,
    nexora: [],
    invitee: [],
    lan: 'en',
    dPat: 'D',
    tUnit: 'C',
    volU: 'L',
    wea: 'F',
    tfm: false,
    iam: false,
    pn5of: true,
    imgF: [],
    ...allOn,
    ...fields,
  };
  world.owners.push(owner);
  world.passwords.set(owner._id, password);
  return owner;
}

/** A contractor is an invitee with `buss`. */
export function addInvitee(
  world: World,
  fields: Partial<Credential> & { email: string },
  password = PASSWORD,
): Credential {
  const name = fields.email.split('@')[0];
  const settings = { lan: 'en', volU: 'L', wea: 'F', ...allOn } as const;
  const invitee: Credential = { _id: newId(), name, owner: [], imgF: [], ...settings, ...fields };
  world.invitees.push(invitee);
  world.passwords.set(invitee._id, password);
  return invitee;
}

/** Shares gateways of an owner: those of the list, or else all that the owner has now. */
export function share(
  owner: Owner,
  invitee: Credential,
  status: InviteStatus = 'Accepted',
  gateways = owner.nexora,
): void {
  const gList = gateways.map(({ macaddr }) => macaddr).join(',');
  (owner.invitee ??= []).push({ email: invitee.email, status, gList, ...allOn });
  setShareStatus(owner, invitee, status);
}

/** A user answers an invitation; one without an account gets one first. */
export function answerInvitation(world: World, owner: Owner, email: string, status: InviteStatus): void {
  const invitee = world.invitees.find((user) => user.email === email) ?? addInvitee(world, { email });
  setShareStatus(owner, invitee, status);
}

/** Keeps both sides of a share alike: the owner's list of invitees and the invitee's list of owners. */
export function setShareStatus(owner: Owner, invitee: Credential, status: InviteStatus): void {
  Object.assign(shareOf(owner, invitee) ?? {}, { inviteeId: invitee._id, status });
  const { _id: userId, username, name = username } = owner;
  const entry = invitee.owner?.find((one) => one.userId === userId);
  if (entry) entry.status = status;
  else (invitee.owner ??= []).push({ userId, username, name, status });
}

/** Takes the share out of both accounts. */
export function endShare(owner: Owner, invitee: Credential): void {
  owner.invitee = owner.invitee?.filter(({ email }) => email !== invitee.email);
  invitee.owner = invitee.owner?.filter(({ userId }) => userId !== owner._id);
}

export const isOwner = (user: User): user is Owner => 'nexora' in user;

/** Finds an owner by user name or e-mail address, an invitee by e-mail address. */
export function findUser(name: string, asInvitee: boolean): Session | undefined {
  const wanted = name.trim().toLowerCase();
  for (const world of worlds) {
    const users: User[] = asInvitee ? world.invitees : world.owners;
    const user = users.find(({ username, email }) => [username, email].some((own) => own?.toLowerCase() === wanted));
    if (user) return { user, world };
  }
  return undefined;
}

export const findOwner = (world: World, id: string | undefined): Owner | undefined =>
  world.owners.find((owner) => owner._id === id);

/** What an owner shares with a user; undefined for the owner. */
export const shareOf = (owner: Owner, user: User): InviteeEntry | undefined =>
  owner.invitee?.find(({ email }) => email === user.email);

/** An invitee whose access is off sees nothing; a contractor still sees the gateways, but may not act. */
export function maySee(user: User, owner: Owner): boolean {
  const status = shareOf(owner, user)?.status;
  return user === owner || status === 'Accepted' || (status === 'Disabled' && !!user.buss);
}

export const mayAct = (user: User, owner: Owner): boolean =>
  user === owner || shareOf(owner, user)?.status === 'Accepted';

export function gatewaysSeenBy(user: User, owner: Owner): GatewayRecord[] {
  if (user === owner) return owner.nexora;
  const shared = shareOf(owner, user)?.gList.split(',') ?? [];
  return maySee(user, owner) ? owner.nexora.filter(({ macaddr }) => shared.includes(macaddr)) : [];
}
