import { randomUUID } from 'node:crypto';
import type { NotificationRecord } from '../../src/protocol/history.ts';
import { toAsker, type Caller } from '../server/phones.ts';
import type { User } from '../world.ts';
import type { Answers } from './answer.ts';

const KEPT = 14 * 86_400_000;

/** The notifications that each user has deleted; the account's other users still see them. */
const deleted = new WeakMap<User, NotificationRecord[]>();

export const notifications = {
  getNotifications(_, who) {
    const record = keptFor(who);
    toAsker(who, 'getNotifications-res', { result: record.length ? 'Succeed' : 'uNotFound', record });
  },

  deleteNotifications(_, who) {
    deleted.set(who.user, [...(deleted.get(who.user) ?? []), ...keptFor(who)]);
    toAsker(who, 'deleteNotifications-res', { result: 'Succeed' });
  },

  getHealthCheckToken(_, who) {
    toAsker(who, 'getHealthCheckToken-res', { result: 'Succeed', token: randomUUID() });
  },
} satisfies Answers;

function keptFor({ user, owner, world }: Caller): NotificationRecord[] {
  const oldest = world.clock.now() - KEPT;
  return (world.notifications.get(owner._id) ?? []).filter(
    (one) => Date.UTC(one.Y, one.X - 1, one.Z, one.H, one.M) > oldest && !deleted.get(user)?.includes(one),
  );
}
