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
  addInvitee(invitation, who) {
    const owner = ownerIn(who);
    const invitee = userWith(invitation.email, who) ?? addInvitee(who.world, { email: invitation.email });
    if (invitation.flag === 'update') {
      changeShare(owner, invitee, 'Invited');
    } else {
      if (shareOf(owner, invitee)) throw new Refusal('exist', 'This person has already been invited');
      const ids = invitation.gList.split(',');
      const shared = owner.nexora.filter(({ macaddr }) => ids.includes(macaddr));
      share(owner, invitee, 'Invited', shared);
      entryOf(invitee, owner.username).name = invitation.ownerName;
    }
    toAsker(who, 'addInvitee-res', { result: 'Succeed' });
  },

  changeInviteeStatus(change, who) {
    if ('who' in change) {
      const { userId } = entryOf(who.user, change.username);
      changeShare(
        who.world.owners.find(({ _id }) => _id === userId)!,
        who.user,
        change.status,
      );
    } else {
      changeShare(ownerIn(who), userWith(change.invitee, who), change.status);
    }
    toAsker(who, 'changeInviteeStatus-res', { result: 'Succeed' });
  },

  updateInviteeGlist({ email, gList }, who) {
    const entry = ownerIn(who).invitee?.find((one) => one.email === email);
    if (!entry) throw unknown();
    entry.gList = gList;
    toAsker(who, 'updateInviteeGlist-res', { result: 'Succeed' });
  },

  updateOwnerNote({ ownerUsername, note }, who) {
    entryOf(who.user, ownerUsername).note = note;
    toAsker(who, 'updateOwnerNote-res', { result: 'Succeed' });
  },

  changeOwnerName({ ownerUsername, ownerName }, who) {
    entryOf(who.user, ownerUsername).name = ownerName;
    toAsker(who, 'changeOwnerName-res', { result: 'Succeed' });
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
