import { expect, it } from 'vitest';
import { gateway, keepTree } from '@fixtures/garden';
import { account, owner } from '@/services/account';
import { session } from '@/services/session';
import { canOrderGateways, ownersAccountNote } from './owners-account';

it.each([
  ['the owner', false, undefined, '', true],
  ['an invitee', true, { name: 'Ann' }, 'This changes the account of Ann.', false],
  ['an invitee whose list of inviters got lost', true, undefined, 'This changes the account of meadow.', false],
])('%s changes an account', (_, isInvitee, inviter, note, canOrder) => {
  keepTree(gateway([]), gateway([], { macaddr: 'A2' }));
  account.value!.username = 'meadow';
  session.set('inviteeLogin', isInvitee);
  owner.value = inviter as never;
  expect([ownersAccountNote(), canOrderGateways()]).toEqual([note, canOrder]);
});
