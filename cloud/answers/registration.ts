import type { HttpPosts } from '../../src/protocol/http.ts';
import { bareId } from '../../src/protocol/ids.ts';
import { addOwner, findUser } from '../accounts.ts';
import { gateway } from '../records.ts';
import { openSession } from '../server/sessions.ts';
import { worlds, type Owner, type World } from '../world.ts';
import { HttpRefusal, type HttpAnswers } from './answer.ts';
import { messageIn } from './messages.ts';

export const registration = {
  '/auth/signup'(body) {
    const user = register(worlds[0], body);
    return 'message' in user ? user : { token: openSession({ user, world: worlds[0] }), credential: user };
  },

  /** This cloud sends no e-mails. */
  '/auth/forgot'({ username, email, invitee, lan }) {
    if (!findUser(email ?? username ?? '', invitee === 'true')) throw new HttpRefusal(messageIn(lan, 'noAccount'), 404);
    return { message: messageIn(lan, 'resetSent') };
  },

  '/auth/getUsername'({ macaddr, lan }) {
    const owner = ownerOf(macaddr);
    return owner ? { username: owner.username, email: owner.email } : { message: messageIn(lan, 'noAccount') };
  },
} satisfies HttpAnswers;

type NewOwner = Pick<
  HttpPosts['/auth/signup']['body'],
  'username' | 'email' | 'password' | 'macaddr' | 'lan' | 'geoLoc' | 'region' | 'country' | 'coord'
>;

/**
 * Adds an owner with a first gateway, whose time zone is set when somebody first looks at it. If that can't be, returns
 * a message that says why.
 */
export function register(
  world: World,
  { username, email, password, macaddr, lan, ...place }: NewOwner,
  name?: string,
): Owner | { message: string } {
  if (findUser(username, false)) return { message: messageIn(lan, 'nameTaken') };
  if (findUser(email, false)) return { message: messageIn(lan, 'emailTaken') };
  const id = bareId(macaddr);
  if (ownerOf(id)) return { message: messageIn(lan, 'gatewayTaken') };
  const { geoLoc, region, country, coord } = place;
  const zone = { rawOffset: null, dstOffset: undefined };
  const first = gateway({ macaddr: id, ...zone, geoLoc, region, country, coord });
  return addOwner(world, { username, name, email, lan, nexora: [first] }, password);
}

const ownerOf = (gatewayId: string) =>
  worlds.flatMap(({ owners }) => owners).find(({ nexora }) => nexora.some(({ macaddr }) => macaddr === gatewayId));
