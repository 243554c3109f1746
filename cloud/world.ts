import type { AccountRecord, Credential } from '../src/protocol/records.ts';
import { Clock } from './clock.ts';

/** An owner's account in one record: the tree that phones show, and the user's own settings. */
export type Owner = AccountRecord & Credential;
/** Whoever can sign in: an owner, or an invitee (a contractor is one with `buss`). */
export type User = Owner | Credential;

/** People who know each other, with one time: those of the demo, or those of one browser test. */
export interface World {
  clock: Clock;
  /** Time zone of the server in minutes, UTC minus local. */
  sOffset: number;
  owners: Owner[];
  invitees: Credential[];
  /** By user ID; what stands in a record travels to phones. */
  passwords: Map<string, string>;
  traffic: Traffic;
}

/** What came from phones, and what a browser test wants to happen to it. */
export interface Traffic {
  received: { command: string; payload: unknown }[];
  handshakes: Record<string, string>[];
  /** Number of messages to phones. */
  sent: number;
  /** Commands whose next reply gets lost. */
  losing: Set<string>;
  /** Commands that are refused next, and the word for it. */
  refusing: Map<string, string>;
}

/** The first is the demo's. */
export const worlds: World[] = [];

export function createWorld({ start, sOffset = 0 }: { start?: number; sOffset?: number } = {}): World {
  const traffic: Traffic = { received: [], handshakes: [], sent: 0, losing: new Set(), refusing: new Map() };
  const clock = new Clock(start);
  const world: World = { clock, sOffset, owners: [], invitees: [], passwords: new Map(), traffic };
  worlds.push(world);
  return world;
}

/** Stops all time, so that a server that has closed leaves nothing behind. */
export function endWorlds(): void {
  for (const { clock } of worlds.splice(0)) clock.stop();
}
