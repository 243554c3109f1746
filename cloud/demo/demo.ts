import { randomUUID } from 'node:crypto';
import { isOwner, PASSWORD } from '../accounts.ts';
import { putOnHomeNetwork } from '../home-network/home-network.ts';
import { keepPlans } from '../simulation/simulation.ts';
import { createWorld, type User, type World } from '../world.ts';
import { newInBox } from './labels.ts';
import { templates, type TemplateName } from './templates.ts';

/**
 * A new world begins so many ms before the present, and this time is played at once, so that waterings can be under
 * way.
 */
const LEAD = 20 * 60_000;

/** A place for users who don't share their location: the stand-in map knows only a few. */
export const PLACE_ON_MAP = 'Guildford, England, United Kingdom';

export interface WorldOptions {
  /** Present time in ms; if missing, the true one. */
  now?: number;
  /** Time zone of the server in minutes, UTC minus local. */
  sOffset?: number;
  /** Milliseconds until a device hears a command; if missing, as its gateway is set. */
  sleepTime?: number;
}

/** Name, for an invitee the e-mail address, and password for the first screen. */
export interface SignIn {
  name: string;
  password: string;
  invitee: boolean;
}

/** Fills the first world with an account of every kind; the result tells how to sign in. */
export function openDemo(): string {
  const names = Object.keys(templates) as TemplateName[];
  const { world, users } = openWorld(names);
  for (const owner of world.owners)
    for (const gateway of owner.nexora) void putOnHomeNetwork({ world, owner, gateway });
  const rows = users.map((user, index) => {
    const { name, invitee } = signInOf(user);
    return `${name.padEnd(24)}${invitee ? 'invitee  ' : '         '}${templates[names[index]].about}`;
  });
  const boxes = Object.entries(newInBox).map(([what, id]) => `${id}  ${what}`);
  const signIns = [`Sign in with the password "${PASSWORD}" as`, ...rows];
  const place = `Where the app asks for a place, its map knows ${PLACE_ON_MAP}`;
  return ['', ...signIns, '', 'To be added by their ID are', ...boxes, '', place, ''].join('\n  ');
}

/** A world of its own for one test: who signs in, and who else is there. */
export function openTestWorld(
  template: TemplateName,
  options: WorldOptions = {},
): { signIn: SignIn; others: SignIn[] } {
  const { world, users } = openWorld([template], `-${randomUUID().slice(0, 8)}`, options);
  const others = [...world.owners, ...world.invitees].filter((user) => user !== users[0]);
  return { signIn: signInOf(users[0]), others: others.map(signInOf) };
}

function openWorld(
  names: TemplateName[],
  tag = '',
  { now = Date.now(), sOffset, sleepTime }: WorldOptions = {},
): { world: World; users: User[] } {
  const world = createWorld({ start: now - LEAD, sOffset });
  const users = names.map((name) => templates[name].fill(world, tag, now));
  keepPlans(world);
  world.clock.advance(LEAD);
  world.sleepTime = sleepTime;
  return { world, users };
}

const signInOf = (user: User): SignIn => ({
  name: isOwner(user) ? user.username : user.email,
  password: PASSWORD,
  invitee: !isOwner(user),
});
