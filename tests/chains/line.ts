import type { Command } from '@/protocol/commands';
import { join } from '../../cloud/server/phones.ts';
import { garden, newPhone } from './garden.ts';
import { arrivals, network, sayMessage } from './network.ts';
import { phone, tellApp } from './phone.ts';
import { record, say } from './record.ts';
import { noteArrival, noteSending, renewedAt } from './watched-socket.ts';

// The line from the real client to the local cloud: an imitated WebSocket, which delays, loses and dies like those of a
// phone.

export const line = {
  /** Until when messages get lost on their way, and until when the server is away. */
  lossy: { up: 0, down: 0 },
  awayUntil: 0,
  /** Until when the server refuses new connections, or takes them and never greets the phone. */
  busyUntil: 0,
  isSilent: false,
  /** By how much longer a device list takes than another message, in ms. */
  listDelay: 0,
  /** When something last changed, and until when something was late. */
  changedAt: 0,
  lateUntil: 0,
  /** When the app has connected, asked whether the link works, or asked for the device list. */
  efforts: [] as number[],
  /** When the app has asked for the device list. */
  listRequests: [] as number[],
};

export const noteChange = (until = Date.now()): void => void (line.changedAt = Math.max(line.changedAt, until));

/** Since when the line is as it is now, and loses nothing. */
export function steadySince(): number {
  const { lossy, awayUntil, busyUntil, listDelay, changedAt } = line;
  if (phone.network === 'none' || listDelay) return Infinity;
  return Math.max(phone.toldAt, changedAt, lossy.up, lossy.down, awayUntil, busyUntil);
}

/** The phone's only connection. */
export let connection: Connection | undefined;

export function renewLine(): void {
  connection?.die();
  connection = undefined;
  calmLine();
  Object.assign(line, { changedAt: 0, lateUntil: 0, efforts: [], listRequests: [] });
}

export function calmLine(): void {
  Object.assign(line, { lossy: { up: 0, down: 0 }, awayUntil: 0, busyUntil: 0, listDelay: 0 });
  noteChange();
}

/** TCP, TLS and the request itself go there and back, one after the other. */
const ROUND_TRIPS = 3;

/** A message that takes longer than the first is late. If all is well, an answer follows within the second. In ms. */
const [LATE, ANSWER] = [1000, 200];

/** How long the client waits for a connection, and the server for a sign of the phone, in ms. */
const [LONGEST_ATTEMPT, LONGEST_SILENCE] = [20_000, 30_000];

/** How long the app waits for the greeting of a server, with the pause after that, in ms. */
const LONGEST_WAIT = 32_000;

interface Parcel {
  hasCome?: boolean;
  open: () => void;
}

class Connection {
  /** The client puts its own listeners here. */
  onopen = (): void => {};
  onmessage = (_: { data: string }): void => {};
  onerror = (): void => {};
  onclose = (): void => {};

  /** The phone takes the connection for closed. */
  isClosed = false;
  /** Nothing arrives any more, and neither end knows. */
  private isDead = false;
  private isUp = false;
  /** The server has taken it, but not greeted the phone. */
  private isIgnored = false;
  private readonly begunAt = Date.now();
  private readonly underWay: Record<keyof typeof line.lossy, Parcel[]> = { up: [], down: [] };
  private session: { carryOut: ReturnType<typeof newPhone>['send']; leave: () => void } | undefined;
  private stopWaiting = (): void => {};

  connect(tripsLeft = ROUND_TRIPS): void {
    if (phone.network === 'none') return this.tellClosed();
    this.carry('up', () => {
      if (Date.now() < line.awayUntil) return this.carry('down', () => this.tellClosed());
      if (tripsLeft > 1) return this.carry('down', () => this.connect(tripsLeft - 1));
      this.isUp = true;
      this.carry('down', () => tellApp(() => this.isClosed || this.onopen()));
      this.tell('0{"sid":"1","upgrades":[],"pingInterval":25000,"pingTimeout":5000}');
      if (Date.now() >= line.busyUntil) return this.openSession();
      this.isIgnored = true;
      if (!line.isSilent) return this.tell('44"Too many connections"');
      line.lateUntil = Math.max(line.lateUntil, Date.now() + LONGEST_WAIT);
    });
  }

  /** Called by the client, as is `close`. */
  send(text: string): void {
    if (this.isClosed) return;
    sayPacket('->', text);
    if (text.includes('getAllDevices')) line.listRequests.push(Date.now());
    if (text === '2' || text.includes('getAllDevices')) line.efforts.push(Date.now());
    if (text.startsWith('42')) noteSending(text.slice(2));
    const works = this.session && !this.isDead && this.begunAt > steadySince();
    if (text === '41' && works && Date.now() - renewedAt > 1000)
      record.faults.push('the app cuts a connection that works');
    this.carry('up', () => this.serve(text));
  }

  close(): void {
    this.isClosed = true;
    this.carry('up', () => this.endSession());
  }

  die(): void {
    this.isDead = true;
    noteChange();
    this.noteDelay(0);
  }

  /** The phone learns that the connection is closed. */
  tellClosed(): void {
    tellApp(() => {
      if (this.isClosed) return;
      this.isClosed = true;
      this.onerror();
      this.onclose();
    });
  }

  /** The server ends the session: with a message if `isDue`, else by closing the connection. */
  hangUp(isDue = false): void {
    this.endSession();
    if (isDue) this.tell('41');
    else this.carry('down', () => this.tellClosed());
  }

  private openSession(): void {
    const own = newPhone(
      (event, message) =>
        this.tell(`42${JSON.stringify([event, message])}`, event === 'getAllDevices-res' ? line.listDelay : 0),
      () => this.hangUp(),
    );
    this.session = { carryOut: own.send, leave: join(own.phone) };
    this.waitForPhone();
    this.tell('40');
    own.phone.send('serverUTCOffset', { sOffset: garden.world.sOffset });
  }

  private serve(text: string): void {
    if (this.isIgnored && text === '2') this.tell('3');
    if (!this.session) return;
    this.waitForPhone();
    if (text === '2') return this.tell('3');
    if (text === '41') return this.endSession();
    const [command, payload] = JSON.parse(text.slice(2)) as [Command, unknown];
    this.session.carryOut(command, payload, noteArrival(text.slice(2)));
  }

  private waitForPhone(): void {
    this.stopWaiting();
    this.stopWaiting = garden.world.clock.after(LONGEST_SILENCE, () => this.hangUp());
  }

  private endSession(): void {
    this.stopWaiting();
    this.session?.leave();
    this.session = undefined;
  }

  private tell(data: string, delay?: number): void {
    const hear = () => {
      if (this.isClosed) return;
      sayPacket('<-', data);
      this.onmessage({ data });
    };
    this.carry('down', () => tellApp(hear), delay);
  }

  /** Messages arrive in their order. One that gets lost is sent again, after pauses that grow. */
  private carry(way: keyof typeof line.lossy, open: () => void, delay = 0): void {
    if (this.isDead) return;
    const { clock } = garden.world;
    const sentAt = Date.now();
    const parcel: Parcel = { open };
    const parcels = this.underWay[way];
    parcels.push(parcel);
    const attempt = (pause = 500): void => {
      const isLost = Date.now() < line.lossy[way];
      const ms = isLost ? pause : network.delay() + delay;
      if (Date.now() + ms - sentAt > LATE) this.noteDelay(ms);
      arrivals.down = Math.max(arrivals.down, Date.now() + ms + ANSWER);
      clock.after(ms, () => {
        if (isLost) return attempt(2 * pause);
        parcel.hasCome = true;
        while (!this.isDead && parcels[0]?.hasCome) parcels.shift()!.open();
      });
    };
    attempt();
  }

  /**
   * Notes until when a delay may be felt. A message that is late while the connection opens may hold that up until the
   * client gives up.
   */
  private noteDelay(ms: number): void {
    if (this.isClosed) return;
    line.lateUntil = Math.max(line.lateUntil, this.isUp ? Date.now() + ms : this.begunAt + LONGEST_ATTEMPT);
  }
}

function sayPacket(sign: string, text: string): void {
  const [, name, message] = /^42\["(.+?)",?(.*)\]$/.exec(text) ?? [];
  if (name) sayMessage(sign, name, message);
}

// The client takes this `WebSocket` when it is loaded.
globalThis.WebSocket = function () {
  if (connection && !connection.isClosed) record.faults.push('there are two connections at once');
  say('    the app connects');
  line.efforts.push(Date.now());
  connection = new Connection();
  connection.connect();
  return connection;
} as never;
