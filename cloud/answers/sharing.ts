import type { Credential, InviteStatus, OwnerEntry } from '../../src/protocol/records.ts';
import { addInvitee, endShare, isOwner, setShareStatus, share, shareOf } from '../accounts.ts';
import { toAsker, type Caller } from '../server/phones.ts';
import type { Owner } from '../world.ts';
import { ownerIn } from './account.ts';
import { Refusal, type Answers } from './answer.ts';

/**
 * Owners, and the users who look after their gardens. This cloud sends no e-mails: browser tests answer the
 * invitations.
 */
export const sharing = {
  addInvitee(invitation, caller) {
    const owner = ownerIn(caller);
    const invitee = userWith(invitation.email, caller) ?? addInvitee(caller.world, { email: invitation.email });
    if (invitation.flag === 'update') {
      changeShare(owner, invitee, 'Invited');
    } else {
      if (shareOf(owner, invitee)) throw new Refusal('exist', 'This person has already been invited');
      const ids = invitation.gList.split(',');
      const shared = owner.nexora.filter(({ macaddr }) => ids.includes(macaddr));
      share(owner, invitee, 'Invited', shared);
      entryOf(invitee, owner.username).name = invitation.ownerName;
    }
    toAsker(caller, 'addInvitee-res', { result: 'Succeed' });
  },

  changeInviteeStatus(change, caller) {
    if ('who' in change) {
      const { userId } = entryOf(caller.user, change.username);
      changeShare(
        caller.world.owners.find(({ _id }) => _id === userId)!,
        caller.user,
        change.status,
      );
    } else {
      changeShare(ownerIn(caller), userWith(change.invitee, caller), change.status);
    }
    toAsker(caller, 'changeInviteeStatus-res', { result: 'Succeed' });
  },

  updateInviteeGlist({ email, gList }, caller) {
    const entry = ownerIn(caller).invitee?.find((one) => one.email === email);
    if (!entry) throw unknown();
    entry.gList = gList;
    toAsker(caller, 'updateInviteeGlist-res', { result: 'Succeed' });
  },

  updateOwnerNote({ ownerUsername, note }, caller) {
    entryOf(caller.user, ownerUsername).note = note;
    toAsker(caller, 'updateOwnerNote-res', { result: 'Succeed' });
  },

  changeOwnerName({ ownerUsername, ownerName }, caller) {
    entryOf(caller.user, ownerUsername).name = ownerName;
    toAsker(caller, 'changeOwnerName-res', { result: 'Succeed' });
  },
} satisfies Answers;

function changeShare(owner: Owner, invitee: Credential | undefined, status: InviteStatus): void {
  if (!invitee || !shareOf(owner, invitee)) throw unknown();
  if (status === 'Deleted') endShare(owner, invitee);
  else setShareStatus(owner, invitee, status);
}

const userWith = (email: string, { world }: Caller): Credential | undefined =>
  world.invitees.find((invitee) => invitee.email === email);

/** An inviter or client of the user. */
function entryOf(user: Credential, username: string): OwnerEntry {
  const entry = isOwner(user) ? undefined : user.owner?.find((one) => one.username === username);
  if (!entry) throw unknown();
  return entry;
}

const unknown = () => new Refusal('notFound', 'This person is not known here');
