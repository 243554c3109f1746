import type { HistoryRecord, NotificationRecord } from '../src/protocol/history.ts';
import type { AccountRecord, Credential, GatewayRecord } from '../src/protocol/records.ts';
import { Clock } from './simulation/clock.ts';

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
  /** By user ID. Passwords don't stand in the users' records, as these are sent to phones. */
  passwords: Map<string, string>;
  /** Waterings and skipped ones of all devices, oldest first. */
  history: HistoryRecord[];
  /** By the ID of the account's owner, newest first. */
  notifications: Map<string, NotificationRecord[]>;
  /** Notes for owners whose app is old: that there is a newer one, and that it is too old for a device. */
  appNotes: Map<string, { newAppVerFlag?: string; newAppVerMsg2?: string }>;
  /** Pictures of the maker, by user ID: for the user's country, and for everyone. */
  pictures: Map<string, { files?: string[]; worldFiles?: string[] }>;
  /** Those of the gateways that keep summer time, such as "Europe/London". */
  timeZones: Map<GatewayRecord, string>;
  /** Milliseconds until a sleeping device hears a command; if missing, as its gateway is set. */
  sleepTime?: number;
  traffic: Traffic;
}

/** What came from phones, and what a browser test wants to happen to it. */
export interface Traffic {
  received: { command: string; payload: unknown }[];
  handshakes: Record<string, string>[];
  /** Messages to phones that wait while the time is moved, until the phones' clocks have followed. */
  held?: (() => void)[];
  /** Commands whose next reply gets lost. */
  losing: Set<string>;
  /** Commands that are refused next, and the word for it. */
  refusing: Map<string, string>;
}

/** All worlds; the first one is the demo's. */
export const worlds: World[] = [];

export function createWorld({ start, sOffset = 0 }: { start?: number; sOffset?: number } = {}): World {
  const traffic: Traffic = { received: [], handshakes: [], losing: new Set(), refusing: new Map() };
  const people = { owners: [], invitees: [], passwords: new Map() };
  const timeZones = new Map<GatewayRecord, string>();
  const log = { history: [], notifications: new Map(), appNotes: new Map(), pictures: new Map() };
  const world: World = { clock: new Clock(start), sOffset, timeZones, ...people, ...log, traffic };
  worlds.push(world);
  return world;
}

/** Stops all time, so that a server that has closed leaves nothing behind. */
export function endWorlds(): void {
  for (const { clock } of worlds.splice(0)) clock.stop();
}
