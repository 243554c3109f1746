import type { ServerEvent, ServerEvents } from '../../src/protocol/events.ts';
import { gatewaysSeenBy } from '../accounts.ts';
import type { Owner, User, World } from '../world.ts';

/** A phone on the link: who holds it, and whose gateways it shows. */
export interface Phone {
  user: User;
  world: World;
  owner: Owner;
  send: (event: string, ...message: unknown[]) => void;
  /** Cuts the connection, as a bad network does. */
  cut: () => void;
  /** Waits until everything sent has arrived. */
  arrived: () => Promise<void>;
}

/** Who sent a command. The token of the link tells it, never an ID in the command. */
export interface Caller extends Pick<Phone, 'user' | 'world' | 'owner'> {
  phone?: Phone;
  /** The reply gets lost on its way to this phone. */
  deaf?: boolean;
}

const phones = new Set<Phone>();

export const phonesOf = (user: User): Phone[] => [...phones].filter((phone) => phone.user === user);

export const phonesIn = (world: World): Phone[] => [...phones].filter((phone) => phone.world === world);

export function join(phone: Phone): () => void {
  phones.add(phone);
  return () => void phones.delete(phone);
}

/** Replies to the phone that asked. */
export function toAsker<E extends ServerEvent>(who: Caller, event: E, message: ServerEvents[E]): void {
  if (!who.deaf) who.phone?.send(event, signed(who.owner, message));
}

/** Replies to the phone that asked and tells the account's other phones, each of them once. */
export function toAll<E extends ServerEvent>(who: Caller, event: E, message: ServerEvents[E]): void {
  push(who.owner, event, message, who.deaf ? who.phone : undefined);
}

/**
 * Replies to all phones of the account. The one that asked gets only the fields `forAsker`, as it knows what it has
 * sent.
 */
export function toAllButLess<E extends ServerEvent>(
  who: Caller,
  event: E,
  message: ServerEvents[E],
  forAsker: readonly (keyof ServerEvents[E])[],
): void {
  toAsker(who, event, Object.fromEntries(forAsker.map((name) => [name, message[name]])) as never);
  push(who.owner, event, message, who.phone);
}

/** Tells all phones that show the account, except those that don't see the gateway in question. */
export function push<E extends ServerEvent>(owner: Owner, event: E, message: ServerEvents[E], except?: Phone): void {
  for (const phone of phones) {
    if (phone.owner === owner && phone !== except && concerns(phone, message)) {
      phone.send(event, signed(owner, message));
    }
  }
}

/** Phones take only what carries the ID of the account's owner. */
const signed = (owner: Owner, message: unknown): unknown =>
  message && typeof message === 'object' ? { ...message, userId: owner._id } : message;

function concerns({ user, owner }: Phone, message: unknown): boolean {
  const { gMacaddr, gId } = (message ?? {}) as { gMacaddr?: string; gId?: string };
  const gateway = owner.nexora.find(({ _id, macaddr }) => [_id, macaddr].includes(gMacaddr ?? gId ?? ''));
  return !gateway || gatewaysSeenBy(user, owner).includes(gateway);
}
