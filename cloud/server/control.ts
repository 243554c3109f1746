import type { Command } from '../../src/protocol/commands.ts';
import type { ServerEvent, ServerEvents } from '../../src/protocol/events.ts';
import { bareId } from '../../src/protocol/ids.ts';
import type { InviteStatus, RaisedAlarm } from '../../src/protocol/records.ts';
import { answerInvitation, findOwner, findUser, isOwner } from '../accounts.ts';
import { openTestWorld, type WorldOptions } from '../demo/demo.ts';
import type { TemplateName } from '../demo/templates.ts';
import type { Manners } from '../home-network/home-answers.ts';
import { hangUp, homeGateway, putOnHomeNetwork, swapAddresses } from '../home-network/home-network.ts';
import { recordsOf, setDeviceOnline, setGatewayOnline } from '../simulation/contact.ts';
import { raiseAlarm } from '../simulation/faults.ts';
import { isValveOpen } from '../simulation/watering.ts';
import { dispatch } from './dispatch.ts';
import { phonesIn, phonesOf, push, type Caller } from './phones.ts';
import { closeSessionsOf } from './sessions.ts';

/** What browser tests can do to an account; `who` is its user. */
const accountControls = {
  /** The account's tree as the cloud keeps it. */
  tree: ({ owner }: Caller) => owner,

  received: ({ world, user }: Caller) => ({
    commands: world.traffic.received,
    handshakes: world.traffic.handshakes,
    connections: phonesOf(user).length,
  }),

  loseReply({ world }: Caller, { command }: { command: Command }) {
    world.traffic.losing.add(command);
  },

  refuse({ world }: Caller, { command, word }: { command: Command; word: string }) {
    world.traffic.refusing.set(command, word);
  },

  push({ owner }: Caller, { event, message }: { event: ServerEvent; message: ServerEvents[ServerEvent] }) {
    push(owner, event, message);
  },

  /** Another phone of the account sends a command. */
  send(who: Caller, { command, payload }: { command: Command; payload: unknown }) {
    dispatch(command, payload, who);
  },

  /** A gateway or a device, by its ID. */
  setOnline({ world, owner }: Caller, { id, online }: { id: string; online: boolean }) {
    for (const gateway of owner.nexora) {
      if (gateway.macaddr === id) setGatewayOnline({ world, owner, gateway }, online);
      const [device] = recordsOf(gateway, bareId(id));
      if (device) setDeviceOnline({ world, owner, gateway }, device, online);
    }
  },

  /** A device notices a fault. */
  raiseAlarm({ world, owner }: Caller, { id, alarm }: { id: string; alarm: RaisedAlarm }) {
    for (const gateway of owner.nexora) {
      const device = gateway.pendravel?.find(({ macaddr }) => macaddr === id);
      if (device) raiseAlarm({ world, owner, gateway, device }, alarm);
    }
  },

  /** The phones lose the link, and find it again by themselves. */
  cutLink({ user }: Caller) {
    phonesOf(user).forEach((phone) => phone.cut());
  },

  revokeToken({ user }: Caller) {
    closeSessionsOf(user);
    phonesOf(user).forEach((phone) => phone.send('invalidSocketToken'));
  },

  signInElsewhere({ user }: Caller) {
    phonesOf(user).forEach((phone) => phone.send('repeatSignin'));
  },

  /** A user who was invited to the account's gateways answers. */
  answerInvitation({ world, owner }: Caller, { email, status }: { email: string; status: InviteStatus }) {
    answerInvitation(world, owner, email, status);
  },

  setSleepTime({ world }: Caller, { ms }: { ms: number }) {
    world.sleepTime = ms;
  },

  /** The names of the devices whose valves are open. */
  openValves: ({ owner }: Caller) =>
    owner.nexora.flatMap(({ pendravel = [] }) => pendravel.filter(isValveOpen).map(({ name }) => name)),

  /** The first `count` gateways come onto the home network, in the order of the account's list. */
  async joinHomeNetwork({ world, owner }: Caller, { count }: { count?: number }) {
    for (const gateway of owner.nexora.slice(0, count)) await putOnHomeNetwork({ world, owner, gateway });
  },

  heardAtHome: (_: Caller, { id }: { id: string }) => homeGateway(id).heard,

  behaveAtHome(_: Caller, { id, manners }: { id: string; manners: Manners }) {
    homeGateway(id).manners = manners;
  },

  hangUp: (_: Caller, { id }: { id: string }) => hangUp(homeGateway(id)),

  swapAddresses: (_: Caller, { one, other }: { one: string; other: string }) =>
    swapAddresses(homeGateway(one), homeGateway(other)),

  now: ({ world }: Caller) => world.clock.now(),

  holdTime: ({ world }: Caller) => world.clock.hold(),

  /**
   * Moves the time by `ms`, or only until there is a message for a phone: `deliver` sends that. Returns how many ms
   * have passed.
   */
  advance({ world }: Caller, { ms }: { ms: number }) {
    const held = (world.traffic.held ??= []);
    return world.clock.advance(ms, () => held.length > 0);
  },

  async deliver({ world }: Caller) {
    const held = world.traffic.held ?? [];
    world.traffic.held = undefined;
    held.forEach((send) => send());
    await Promise.all(phonesIn(world).map((phone) => phone.arrived()));
  },
};

export type AccountControls = typeof accountControls;

type Fields = { account: string } & Record<string, never>;

/** POST `/control/newAccount`, and the controls of an account, which the field `account` names. */
export const controlAnswers: Record<string, (fields: never) => unknown> = {
  '/control/newAccount': ({ template, ...options }: { template: TemplateName } & WorldOptions) =>
    openTestWorld(template, options),
  ...Object.fromEntries(
    Object.entries(accountControls).map(([name, control]) => [
      `/control/${name}`,
      ({ account, ...fields }: Fields) => control(holderOf(account), fields as never),
    ]),
  ),
};

/** The user who signs in with this name; an invitee looks at the gateways of the first inviter. */
function holderOf(account: string): Caller {
  const session = findUser(account, false) ?? findUser(account, true);
  if (!session) throw new Error(`There is no account "${account}".`);
  const { user, world } = session;
  const owner = isOwner(user) ? user : findOwner(world, user.owner?.[0]?.userId);
  return { user, world, owner: owner! };
}
